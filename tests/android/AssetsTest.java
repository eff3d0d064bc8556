package com.lanwan.leyou;

import java.io.File;
import java.io.FileOutputStream;
import java.io.IOException;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.util.Arrays;
import java.util.zip.ZipEntry;
import java.util.zip.ZipOutputStream;

/** Installs one APK after the other, and compares the names of the unpacked files. */
final class AssetsTest {
  private static File folder, apk;

  static void run() throws IOException {
    folder = Files.createTempDirectory("assets").toFile();
    apk = new File(folder, "base.apk");

    install(1000, "old", "both");
    expect("both old unpacked.1000");
    new File(folder, "assets/old").delete();
    expect("both unpacked.1000"); // a second start unpacks nothing

    install(2000, "both", "both/new"); // the second file can't be written, as if the storage were full
    try {
      Assets.unpack(apk, folder);
      throw new AssertionError("no exception");
    } catch (IOException expected) {
    }
    if (new File(folder, "assets").exists() || new File(folder, "assets.new").exists())
      throw new AssertionError("files of the old or the new APK remain");

    install(2000, "both", "new");
    new File(folder, "assets.new").mkdir();
    new File(folder, "assets.new/rest").createNewFile(); // Android ended the app while it unpacked the files
    expect("both new unpacked.2000");
  }

  private static void install(long time, String... names) throws IOException {
    try (ZipOutputStream zip = new ZipOutputStream(new FileOutputStream(apk))) {
      zip.putNextEntry(new ZipEntry("classes.dex"));
      for (String name : names) {
        zip.putNextEntry(new ZipEntry("assets/" + name));
        zip.write(name.getBytes(StandardCharsets.UTF_8));
      }
    }
    apk.setLastModified(time);
  }

  private static void expect(String names) throws IOException {
    Assets.unpack(apk, folder);
    String[] found = new File(folder, "assets").list();
    Arrays.sort(found);
    if (!String.join(" ", found).equals(names))
      throw new AssertionError(String.join(" ", found));
  }
}
