// Checks that the game can run twice in one Android process, because a phone keeps the process after the game
// has ended. Like the app's activity on a phone, this program loads the game's library through Java and
// starts the game. The game draws into an off-screen buffer and writes its sound to a file, in which the
// music of the login screen must be heard each time.
//
// Usage: android-activity LIBRARY PACK
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include "StartJava.h"

namespace {

const std::filesystem::path dataFolder = std::filesystem::absolute("activity-data");
const std::filesystem::path soundFile = dataFolder / "sound.raw";  // the samples of the current run

// Gives the game an empty data folder, and the resource files that the app contains on a phone.
void prepareFolders(const std::filesystem::path& pack) {
    // The folder is emptied before the test and not after it, because the game's threads may write until the
    // process ends.
    std::filesystem::remove_all(dataFolder);
    std::filesystem::create_directory(dataFolder);
    setenv("XDG_DATA_HOME", dataFolder.c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", soundFile.c_str(), 1);
    std::filesystem::current_path(pack / "packaged");
}

// Calls a static Java method without a result. False if it has thrown an exception, which is printed.
template <class... Values>
bool callJava(JNIEnv* env, const char* type, const char* method, const char* signature, Values... values) {
    const jclass owner = env->FindClass(type);
    const jmethodID id = owner ? env->GetStaticMethodID(owner, method, signature) : nullptr;
    if (id) env->CallStaticVoidMethod(owner, id, values...);
    if (!env->ExceptionCheck()) return true;
    env->ExceptionDescribe();
    env->ExceptionClear();
    return false;
}

// The functions of the library that the app's activity calls.
struct Game {
    void (*prepare)(JNIEnv*) = nullptr;
    int (*run)(int, char**) = nullptr;
};

Game findGame(const std::filesystem::path& library) {
    void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD);  // Java has already loaded the library
    if (!handle) return {};
    return {.prepare = reinterpret_cast<void (*)(JNIEnv*)>(dlsym(handle, "appInitEntry")),
            .run = reinterpret_cast<int (*)(int, char**)>(dlsym(handle, "SDL_main"))};
}

bool isMusicHeard() {
    std::ifstream played(soundFile, std::ios::binary);
    return std::any_of(std::istreambuf_iterator<char>(played), {}, [](char sample) { return sample != 0; });
}

// Closes the game as a player would, as soon as the music of the login screen is heard, or after 50 seconds
// without music.
void closeWhenMusicPlays(const std::atomic<bool>& hasEnded) {
    constexpr auto pause = std::chrono::milliseconds(500);
    for (auto waited = 0 * pause; waited < std::chrono::seconds(50); waited += pause) {
        if (hasEnded || isMusicHeard()) break;
        std::this_thread::sleep_for(pause);
    }
    if (!hasEnded) std::raise(SIGTERM);  // SDL turns this signal into a request to close the window
}

// Runs the game until its login screen plays music. False if it has no music or ends with an error.
bool runGame(const Game& game, char** arguments) {
    std::atomic<bool> hasEnded = false;
    std::thread player([&hasEnded] { closeWhenMusicPlays(hasEnded); });
    const int result = game.run(1, arguments);
    hasEnded = true;
    player.join();
    const bool hasMusic = isMusicHeard();
    std::printf("The game ended with %d, %s music.\n", result, hasMusic ? "with" : "without");
    return result == 0 && hasMusic;
}

bool testActivity(const std::filesystem::path& library, char** arguments) {
    constexpr const char *calls = "org/vantel/cpp/Calls", *activity = "org/vantel/cpp/AppActivity";
    JNIEnv* env = startJava();
    const jstring path = env->NewStringUTF(library.c_str());
    if (!callJava(env, calls, "load", "(Ljava/lang/String;)V", path)) return false;
    const Game game = findGame(library);
    if (!game.prepare || !game.run) {
        std::fprintf(stderr, "The library does not export its functions.\n");
        return false;
    }
    // The phone may cancel touches before the game has started.
    const bool mayLoseTouches = callJava(env, activity, "loseTouches", "()V");

    const auto runAfter = [&](const char* javaMethod) {
        std::filesystem::remove(soundFile);
        game.prepare(env);
        const bool isCalled = callJava(env, calls, javaMethod, "()V");
        return runGame(game, arguments) && isCalled;
    };
    // During the first run, another Java thread keeps calling all native methods.
    const bool isFirstRunGood = runAfter("startCalling");
    const bool isSecondRunGood = runAfter("stopCalling");
    return mayLoseTouches && isFirstRunGood && isSecondRunGood;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) return 2;
    const std::filesystem::path library = std::filesystem::absolute(arguments[1]);
    prepareFolders(arguments[2]);
    const bool hasPassed = testActivity(library, arguments);
    std::fflush(stdout);
    std::_Exit(hasPassed ? 0 : 1);  // does not wait for the threads of Java, which still run
}
