#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/java/JavaMethod.h"

// The classes of the app's Java part that the game calls.
namespace java {

constexpr const char* activity = "org/vantel/cpp/AppActivity";
constexpr const char* mainActivity = "org/vantel/cpp/MainActivity";
constexpr const char* facebook = "com/android/login/FacebookLogin";
constexpr const char* notices = "org/vantel/lib/VantelActivity";

// Calls a static method that takes these values and returns nothing. If there is no such method, logs its
// name and returns false.
bool call(const std::string& classPath, const std::string& method,
          const std::vector<engine::JavaValue>& values = {});
// Like `call`, but writes another name to the log.
bool callAs(const std::string& logged, const std::string& classPath, const std::string& method,
            const std::vector<engine::JavaValue>& values);

// Checks whether there is a static method that takes this many strings and returns nothing.
bool hasMethod(const std::string& classPath, const std::string& method, size_t stringCount);

// Runs a function on the main thread: at once if this is the main thread, otherwise in the next frame.
void runOnMainThread(std::function<void()> work);

}  // namespace java
