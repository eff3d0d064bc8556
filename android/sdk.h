#pragma once
#include <jni.h>

// Makes `qnsdk::backend` call the phone maker's Java classes. Does nothing if the APK was built without them. `java`
// must belong to the calling thread, and only this thread may call the backend.
void ConnectPhoneSdkIfPresent(JNIEnv* java);
