#pragma once
#include <jni.h>

// From now on, `qnsdk::backend` calls the phone maker's Java classes. If the APK was built without them, nothing
// changes. `java` must belong to the calling thread, and only this thread may call the backend.
void InstallPhoneSdk(JNIEnv* java);
