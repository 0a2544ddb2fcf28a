// Does what the app's activity does on a phone: loads the library, starts the game in it, twice, since a
// phone keeps the process, and calls it from Java. The game draws off the screen and plays into a file. The
// login screen has music each time.
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include "Machine.h"

namespace {

std::filesystem::path speakers;  // what they have played in this start

bool isMusicHeard() {
    std::ifstream played(speakers, std::ios::binary);
    return std::any_of(std::istreambuf_iterator<char>(played), {}, [](char sample) { return sample != 0; });
}

// The player closes the app when he hears the login screen's music, or when he has waited for it in vain.
void listen(const std::atomic<bool>& hasEnded) {
    for (int i = 0; i < 100 && !hasEnded && !isMusicHeard(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
    }
    if (!hasEnded) std::raise(SIGTERM);
}

}  // namespace

int main(int, char** words) {
    const std::filesystem::path library = words[1], pack = words[2];
    // Emptied here, not at the end: the game's own threads may write until the process is gone.
    const std::filesystem::path folder = std::filesystem::absolute("activity-data");
    std::filesystem::remove_all(folder);
    std::filesystem::create_directory(folder);
    speakers = folder / "speakers.raw";
    std::filesystem::current_path(pack / "packaged");  // here lies what a phone has inside the app
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", speakers.c_str(), 1);

    JavaVM* machine = nullptr;
    JNIEnv* env = startJava(machine);
    jclass calls = env->FindClass("org/vantel/cpp/Calls");
    env->CallStaticVoidMethod(calls, env->GetStaticMethodID(calls, "load", "(Ljava/lang/String;)V"),
                              env->NewStringUTF(library.c_str()));
    if (env->ExceptionCheck()) {
        env->ExceptionDescribe();
        return 1;
    }

    void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD);
    auto enter = reinterpret_cast<void (*)(JNIEnv*)>(dlsym(handle, "appInitEntry"));
    auto play = reinterpret_cast<int (*)(int, char**)>(dlsym(handle, "SDL_main"));
    if (!enter || !play) {
        std::fprintf(stderr, "the library does not show its entries\n");
        return 1;
    }
    jclass activity = env->FindClass("org/vantel/cpp/AppActivity");
    env->CallStaticVoidMethod(activity, env->GetStaticMethodID(activity, "loseTouches", "()V"));
    bool isWell = !env->ExceptionCheck();
    if (!isWell) env->ExceptionDescribe();
    for (const char* asked : {"everything", "nothing"}) {  // of the game, by its app
        std::filesystem::remove(speakers);
        enter(env);
        env->CallStaticVoidMethod(calls, env->GetStaticMethodID(calls, asked, "()V"));
        std::atomic<bool> hasEnded = false;
        std::thread player([&hasEnded] { listen(hasEnded); });
        const int result = play(1, words);
        hasEnded = true;
        player.join();
        const bool hasMusic = isMusicHeard();
        std::printf("asked for %s, the game ended with %d, %s music\n", asked, result,
                    hasMusic ? "with" : "without");
        isWell = isWell && result == 0 && hasMusic;
    }
    std::fflush(stdout);
    std::_Exit(isWell ? 0 : 1);  // the machine's own threads still run
}
