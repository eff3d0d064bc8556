package com.lanwan.leyou;

import java.io.File;
import java.io.FileOutputStream;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.Collections;
import java.util.zip.ZipEntry;
import java.util.zip.ZipFile;

/** The client reads its assets as ordinary files. So they are unpacked when a newly installed APK is first started. */
final class Assets {
  private Assets() {}

  /** The folder "assets" appears only when it is complete. It contains an empty file that identifies its APK. */
  static void unpack(File apk, File folder) throws IOException {
    File assets = new File(folder, "assets"), partial = new File(folder, "assets.new");
    String origin = "unpacked." + apk.lastModified();
    if (new File(assets, origin).exists())
      return;
    delete(assets);
    delete(partial);
    byte[] buffer = new byte[1 << 16];
    try (ZipFile zip = new ZipFile(apk)) {
      for (ZipEntry entry : Collections.list(zip.entries())) {
        if (!entry.getName().startsWith("assets/") || entry.isDirectory())
          continue;
        File file = new File(partial, entry.getName().substring("assets/".length()));
        file.getParentFile().mkdirs();
        try (InputStream from = zip.getInputStream(entry); OutputStream to = new FileOutputStream(file)) {
          for (int size; (size = from.read(buffer)) > 0;) to.write(buffer, 0, size);
        }
      }
    } catch (IOException error) {
      delete(partial); // frees the storage, which may be full
      throw error;
    }
    new File(partial, origin).createNewFile();
    if (!partial.renameTo(assets))
      throw new IOException("cannot rename " + partial);
  }

  private static void delete(File file) {
    File[] inside = file.listFiles();
    if (inside != null)
      for (File each : inside) delete(each);
    file.delete();
  }
}
