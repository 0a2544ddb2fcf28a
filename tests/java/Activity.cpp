// Does what the app's activity does on a phone: loads the library, starts the game in it and calls it from
// Java. The game draws off the screen.
#include <dlfcn.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <string>
#include <thread>

#include "Machine.h"

namespace {

// Hands the game's log on. The player closes the app when the login screen has come.
void closeAtLogin(int log) {
    FILE* lines = fdopen(log, "r");
    for (char line[4096]; std::fgets(line, sizeof line, lines);) {
        std::fputs(line, stdout);
        if (std::string_view(line) == "gotoScene___________________2\n") std::raise(SIGTERM);
    }
}

}  // namespace

int main(int, char** words) {
    const std::filesystem::path library = words[1], pack = words[2];
    // Emptied here, not at the end: the game's own threads may write until the process is gone.
    const std::filesystem::path folder = std::filesystem::absolute("activity-data");
    std::filesystem::remove_all(folder);
    std::filesystem::current_path(pack / "packaged");  // here lies what a phone has inside the app
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);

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
    enter(env);
    env->CallStaticVoidMethod(calls, env->GetStaticMethodID(calls, "everything", "()V"));
    int log[2];
    if (pipe(log) != 0 || dup2(log[1], STDERR_FILENO) < 0) return 1;
    std::thread(closeAtLogin, log[0]).detach();
    int result = play(1, words);
    std::printf("the game ended with %d\n", result);
    std::fflush(stdout);
    std::_Exit(result);  // the machine's own threads still run
}
