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

// Calls a static method; false, and a line in the log that names it, when it does not exist.
bool call(const char* classPath, const char* method, const char* signature,
          const std::vector<engine::JavaValue>& values = {});
// The same with another name in the log.
bool callAs(const std::string& logged, const char* classPath, const char* method, const char* signature,
            const std::vector<engine::JavaValue>& values = {});

// The signature of a method that takes so many texts and gives nothing.
std::string takesTexts(int count);

// Work that Java asks for: at once on the game's own thread, else in the next frame, in order.
void answer(std::function<void()> work);

}  // namespace java
