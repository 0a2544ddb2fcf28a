#include <execinfo.h>
#include <fcntl.h>
#include <getopt.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>

#include "host/Places.h"
#include "host/Window.h"

namespace {

// What the game, its server and the libraries tell goes to a file, which holds the newest start. That of the
// start before, which may have ended in a crash, stays beside it. Gives the terminal, for what concerns the
// player.
int keepLog(const std::filesystem::path& folder) {
    const int terminal = fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 3);
    if (folder.empty()) return terminal;
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    const std::filesystem::path file = folder / "log.txt";
    std::filesystem::rename(file, folder / "log-before.txt", problem);
    const int log = open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    if (log >= 0) {
        dup2(log, STDOUT_FILENO);
        dup2(log, STDERR_FILENO);
        close(log);
    }
    return terminal;
}

// Ends the game as it would have ended without this: the signal comes once more, and now nobody takes it.
void tellOfCrash(int signal) {
    void* places[64];
    dprintf(STDERR_FILENO, "The game has crashed. It was here:\n");
    backtrace_symbols_fd(places, backtrace(places, std::size(places)), STDERR_FILENO);
    raise(signal);
}

// The log names the places in the program. Whoever has taken a signal already, as the address checks do,
// tells more.
void watchForCrashes() {
    void* place = nullptr;
    backtrace(&place, 1);  // loads a library, which could fail after a crash
    static char room[64 * 1024];
    const stack_t spare{.ss_sp = room, .ss_flags = 0, .ss_size = sizeof room};
    sigaltstack(&spare, nullptr);  // endless recursion leaves no other
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) {
        struct sigaction action{};
        if (sigaction(signal, nullptr, &action) != 0 || action.sa_handler != SIG_DFL) continue;
        action.sa_handler = tellOfCrash;
        action.sa_flags = SA_RESETHAND | SA_ONSTACK;
        sigaction(signal, &action, nullptr);
    }
}

int explainOptions() {
    std::fprintf(stderr,
                 "pelmix [--server HOST[:PORT[,CHATPORT]]] [--data FOLDER] [--payment success|fail]\n");
    return 2;
}

}  // namespace

int main(int count, char** words) {
    Session::Options options{.data = Session::ownFolder(), .roots = {Places::pack() + "/packaged"}};
    const option known[] = {{"server", required_argument, nullptr, 's'},
                            {"data", required_argument, nullptr, 'd'},
                            {"payment", required_argument, nullptr, 'p'},
                            {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case 's': options.server = optarg; break;
            case 'd': options.data = optarg; break;
            case 'p': options.payment = optarg; break;
            default: return explainOptions();
        }
    }
    if (optind < count) {  // such as "--server" after a messenger has made one long dash of two
        std::fprintf(stderr, "'%s' is no option\n", words[optind]);
        return explainOptions();
    }
    const int terminal = keepLog(options.data);
    watchForCrashes();
    const std::string trouble = playInWindow(options);
    if (trouble.empty()) return 0;
    dprintf(terminal, "%s\n", trouble.c_str());
    return 1;
}
