#include <gtest/gtest.h>

#include "Machine.h"
#include "Platform/PlatformTools.h"
#include "engine/java/JavaMethod.h"
#include "engine/scene/Director.h"

extern "C" void Java_org_vantel_cpp_JavaToCClass_getPlayId(JNIEnv*, jclass, jstring);

namespace {

constexpr const char* activity = "org/vantel/cpp/AppActivity";
constexpr const char* way = "org/vantel/cpp/JavaToCClass";
const std::string oddText = "Zoë 大地图 🐉 \"%s\"";

class JavaTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        JNIEnv* env = startJava(machine);
        JNINativeMethod entry{const_cast<char*>("getPlayId"), const_cast<char*>("(Ljava/lang/String;)V"),
                              reinterpret_cast<void*>(Java_org_vantel_cpp_JavaToCClass_getPlayId)};
        ASSERT_EQ(env->RegisterNatives(env->FindClass(way), &entry, 1), JNI_OK);
    }
    void SetUp() override { engine::setJavaVM(machine); }
    void TearDown() override { engine::setJavaVM(nullptr); }

    static void call(const char* type, const char* name, const char* signature,
                     const std::vector<engine::JavaValue>& values = {}) {
        engine::JavaMethod method;
        ASSERT_TRUE(method.find(type, name, signature)) << name;
        method.call(values);
    }
    static std::string heard() {
        engine::JavaMethod method;
        EXPECT_TRUE(method.find(activity, "takeHeard", "()Ljava/lang/String;"));
        return method.callForText();
    }

    static inline JavaVM* machine = nullptr;
};

TEST_F(JavaTest, ValuesReachTheirMethod) {
    for (int i = 0; i < 1000; ++i) {  // more than a machine holds references for one call
        call(activity, "TDMixed", "(Ljava/lang/String;IDLjava/lang/String;)V", {oddText, 7, 0.25, ""});
        ASSERT_EQ(heard(), oddText + "|7|0.25|");
    }
}

TEST_F(JavaTest, WhatIsMissingOrFailsLeavesTheMachineWell) {
    engine::JavaMethod method;
    EXPECT_FALSE(method.find("org/vantel/cpp/Absent", "TDMixed", "()V"));
    EXPECT_FALSE(method.find(activity, "absent", "()V"));
    EXPECT_FALSE(method.find(activity, "TDMixed", "()V"));
    call(activity, "TDFails", "()V");
    EXPECT_EQ(heard(), "");
}

TEST_F(JavaTest, WorkFromAnotherThreadWaitsForTheGames) {
    auto* platform = PlatformTools::getInstance();
    engine::Director::getInstance()->step(0);
    platform->openid = "before";
    call(way, "sendIdFromAnotherThread", "(Ljava/lang/String;)V", {oddText});
    EXPECT_EQ(platform->openid, "before");
    engine::Director::getInstance()->step(0);
    EXPECT_EQ(platform->openid, oddText);
}

}  // namespace
