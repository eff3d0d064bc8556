package com.dudoz.script;

import com.lanwan.leyou.Sdk;

/** Replaces the phone maker's class of this name, whose methods the client calls. */
public final class QNCall {
  public static void VestaLogin(String text) throws InterruptedException {
    Thread thread = new Thread(() -> {
      Sdk.send("another object", "ULoginResult", "");
      Sdk.send("qn_sdk_back", "ULoginResult", text + "😀");
    });
    thread.start();
    thread.join();
  }

  public static int VestaInitResult() {
    return 0;
  }

  public static void VestaInit(String text) {
    throw new IllegalStateException("simulated");
  }
}
