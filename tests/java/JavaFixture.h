#pragma once

#include <gtest/gtest.h>
#include <jni.h>

#include <string>
#include <vector>

#include "Platform/PlatformTools.h"
#include "engine/java/JavaMethod.h"

// Starts Java once for all tests. The Java classes in this folder record the game's calls and call the game's
// native functions.
class JavaTest : public testing::Test {
protected:
    static void SetUpTestSuite();
    void SetUp() override;
    void TearDown() override;

    // Calls a method of `Calls`, the Java side of these tests.
    static void callJava(const char* name, const char* signature,
                         const std::vector<engine::JavaValue>& values = {});
    // Returns the calls that Java has received since the last time: "class.method[values]".
    static std::string takeRecordedCalls();

    static inline JNIEnv* env = nullptr;
    static inline const std::string oddText = "Zoë 大地图 🐉 \"%s\"";  // tests the encoding
    PlatformTools* platform = PlatformTools::getInstance();

private:
    static inline JavaVM* javaVM = nullptr;
};
