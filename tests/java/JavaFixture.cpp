#include "JavaFixture.h"

#include "StartJava.h"

// The game is linked into this program, where Java finds its functions by their names. This function makes
// `System.loadLibrary("pelmix")` succeed without a library file.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad_pelmix(JavaVM*, void*) {
    return JNI_VERSION_1_8;
}

void JavaTest::SetUpTestSuite() {
    if (env) return;  // a process can start Java only once
    env = startJava();
    env->GetJavaVM(&javaVM);
    engine::setJavaVM(javaVM);
    callJava("load", "(Ljava/lang/String;)V", {"pelmix"});
}

void JavaTest::SetUp() {
    engine::setJavaVM(javaVM);
    takeRecordedCalls();
}

void JavaTest::TearDown() {
    engine::setJavaVM(nullptr);
}

void JavaTest::callJava(const char* name, const char* signature,
                        const std::vector<engine::JavaValue>& values) {
    engine::JavaMethod method;
    ASSERT_TRUE(method.find("org/vantel/cpp/Calls", name, signature)) << name;
    method.call(values);
}

std::string JavaTest::takeRecordedCalls() {
    jclass calls = env->FindClass("org/vantel/cpp/Calls");
    jmethodID take = env->GetStaticMethodID(calls, "takeHeard", "()Ljava/lang/String;");
    return engine::textFromJava(env, env->CallStaticObjectMethod(calls, take));
}
