// The functions that the app's Java part calls. They may run on a Java thread, so they copy their arguments
// and pass the work to the main thread.
#ifdef PELMIX_JAVA

#include <jni.h>

#include "Platform/JavaSide.h"
#include "Platform/PlatformTools.h"
#include "Platform/ThirdSdkMgr.h"

namespace {

using TextMember = std::string PlatformTools::*;

void storeAccountText(JNIEnv* env, jstring text, TextMember member) {
    java::runOnMainThread(
        [member, copy = engine::textFromJava(env, text)] { PlatformTools::getInstance()->*member = copy; });
}

void loggedIn(JNIEnv* env, jstring token, jstring openid) {
    java::runOnMainThread(
        [token = engine::textFromJava(env, token), openid = engine::textFromJava(env, openid)] {
            ThirdSdkMgr::getInstance()->LoginSuccess(token, openid);
        });
}

void paymentEnded(JNIEnv* env, jstring result, const char* channel, jstring order) {
    java::runOnMainThread(
        [result = engine::textFromJava(env, result), channel, order = engine::textFromJava(env, order)] {
            ThirdSdkMgr::getInstance()->PayBack(result, channel, order);
        });
}

}  // namespace

#define EXPORTED(name) JNIEXPORT void JNICALL Java_##name

extern "C" {

// Despite their names, the first three functions receive the account from Java.
EXPORTED(org_vantel_cpp_JavaToCClass_getPlayId)(JNIEnv* env, jclass, jstring id) {
    storeAccountText(env, id, &PlatformTools::openid);
}
EXPORTED(org_vantel_cpp_JavaToCClass_getPlayToken)(JNIEnv* env, jclass, jstring token) {
    storeAccountText(env, token, &PlatformTools::token);
}
EXPORTED(org_vantel_cpp_JavaToCClass_getPlatform)(JNIEnv* env, jclass, jstring name) {
    storeAccountText(env, name, &PlatformTools::platform);
}
EXPORTED(org_vantel_cpp_JavaToCClass_stopToReLogin)(JNIEnv*, jclass) {
    java::runOnMainThread([] { PlatformTools::getInstance()->compelToLoad(); });
}

EXPORTED(org_vantel_cpp_AppActivity_SdkLoginSuccess)(JNIEnv* env, jclass, jstring token, jstring id) {
    loggedIn(env, token, id);
}
EXPORTED(com_android_login_FacebookLogin_SdkLoginSuccess)(JNIEnv* env, jclass, jstring token, jstring id) {
    loggedIn(env, token, id);
}
EXPORTED(org_vantel_cpp_sdkBack_SdkLoginSuccess)(JNIEnv* env, jclass, jstring token, jstring id) {
    loggedIn(env, token, id);
}

// The app store "360" uses two Java classes, `sdk360` and `sdkBack`.
EXPORTED(org_vantel_cpp_sdk360_PayBack)(JNIEnv* env, jclass, jstring result, jstring order) {
    paymentEnded(env, result, "360", order);
}
EXPORTED(org_vantel_cpp_sdkBack_PayBack)(JNIEnv* env, jclass, jstring result, jstring order) {
    paymentEnded(env, result, "360", order);
}
EXPORTED(org_vantel_cpp_sdkXIAOMI_PayBack)(JNIEnv* env, jclass, jstring result, jstring order) {
    paymentEnded(env, result, "xiaomi", order);
}
EXPORTED(org_vantel_cpp_AppActivity_PayBack)(JNIEnv* env, jclass, jstring result, jstring order) {
    paymentEnded(env, result, "google", order);
}
EXPORTED(com_android_pay_PayGoogle_PayBack)(JNIEnv* env, jclass, jstring result, jstring order) {
    paymentEnded(env, result, "google", order);
}

// Java also calls these functions, but the game does not use their values.
EXPORTED(org_vantel_cpp_sdk360_SdkLoginSuccess)(JNIEnv*, jclass, jstring, jstring) {}
EXPORTED(org_vantel_cpp_sdkXIAOMI_SdkLoginSuccess)(JNIEnv*, jclass, jstring, jstring) {}
EXPORTED(org_vantel_cpp_sdk360_sdkBack)(JNIEnv*, jclass, jstring) {}
EXPORTED(org_vantel_cpp_sdkXIAOMI_sdkBack)(JNIEnv*, jclass, jstring) {}

}  // extern "C"

#endif
