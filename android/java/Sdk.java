package com.lanwan.leyou;

import java.nio.charset.StandardCharsets;

/** Connects the client to the phone maker's classes. It passes texts as bytes, because JNI's own texts break emoji. */
public final class Sdk {
  private Sdk() {}

  /** The phone maker's classes call this from any thread, to reply. The client's object is "qn_sdk_back". */
  public static void send(String object, String method, String text) {
    if (object.equals("qn_sdk_back"))
      receive(bytes(method), bytes(text == null ? "" : text));
  }

  private static native void receive(byte[] method, byte[] text);

  /** The client calls a static method, with a text or without an argument. Returns 0 if the method returns nothing. */
  static int call(byte[] type, byte[] method, byte[] text) throws ReflectiveOperationException {
    Class<?> named = Class.forName(string(type));
    Object result = text == null ? named.getMethod(string(method)).invoke(null)
                                 : named.getMethod(string(method), String.class).invoke(null, string(text));
    return result == null ? 0 : (Integer) result;
  }

  private static byte[] bytes(String text) {
    return text.getBytes(StandardCharsets.UTF_8);
  }

  private static String string(byte[] text) {
    return new String(text, StandardCharsets.UTF_8);
  }
}
