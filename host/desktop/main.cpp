// pelmix: runs the game in a window, writes its output to a log file, and logs a stack trace if it crashes.

#include <execinfo.h>
#include <fcntl.h>
#include <getopt.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string_view>

#include "host/Places.h"
#include "host/Window.h"

namespace {

// Redirects all output of the game, its server and the libraries to a log file. The log of the previous run
// is kept as well, because it may end with a crash. Returns a file descriptor for messages to the player,
// which still go to the terminal.
int redirectOutputToLog(const std::filesystem::path& folder) {
    constexpr int lowestDescriptor = 3;  // 0 to 2 are the standard streams
    const int terminal = fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, lowestDescriptor);
    if (folder.empty()) return terminal;
    std::error_code ignored;  // without a log, the game still runs
    std::filesystem::create_directories(folder, ignored);
    const std::filesystem::path file = folder / "log.txt";
    std::filesystem::rename(file, folder / "log-before.txt", ignored);
    const int log = open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    if (log >= 0) {
        dup2(log, STDOUT_FILENO);
        dup2(log, STDERR_FILENO);
        close(log);
    }
    return terminal;
}

// Writes a stack trace to the log. `SA_RESETHAND` has removed this handler, so raising the signal again ends
// the program.
void logCrash(int signal) {
    void* addresses[64];
    constexpr std::string_view message = "The game has crashed. Stack trace:\n";
    [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, message.data(), message.size());
    backtrace_symbols_fd(addresses, backtrace(addresses, std::size(addresses)), STDERR_FILENO);
    raise(signal);
}

// Makes crashes log a stack trace. Signals that already have a handler are skipped, because the handlers of
// the sanitizers write better reports.
void installCrashHandler() {
    void* address = nullptr;
    backtrace(&address, 1);  // loads a library now, because this might fail after a crash
    // After an endless recursion, the normal stack is full, so the handler needs its own.
    static char stackMemory[64 * 1024];
    const stack_t handlerStack{.ss_sp = stackMemory, .ss_flags = 0, .ss_size = sizeof stackMemory};
    sigaltstack(&handlerStack, nullptr);
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) {
        struct sigaction present{}, action{};
        const bool isUnhandled = sigaction(signal, nullptr, &present) == 0 && present.sa_handler == SIG_DFL;
        if (!isUnhandled) continue;
        action.sa_handler = logCrash;
        action.sa_flags = SA_RESETHAND | SA_ONSTACK;
        sigaction(signal, &action, nullptr);
    }
}

int showUsage() {
    std::fprintf(stderr,
                 "Usage: pelmix [--server HOST[:PORT[,CHATPORT]]] [--data FOLDER] [--payment success|fail]\n"
                 "To play with friends: build/pelmix-server --host 0.0.0.0\n");
    return 2;
}

}  // namespace

int main(int count, char** words) {
    Session::Options options{.data = Session::userFolder(), .roots = {Places::pack() + "/packaged"}};
    const option known[] = {{"server", required_argument, nullptr, 's'},
                            {"data", required_argument, nullptr, 'd'},
                            {"payment", required_argument, nullptr, 'p'},
                            {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case 's': options.server = optarg; break;
            case 'd': options.data = optarg; break;
            case 'p': options.payment = optarg; break;
            default: return showUsage();
        }
    }
    // Rejects words that are not options. They are often typing errors: chat apps, for example, replace the
    // two hyphens of "--server" with a long dash.
    if (optind < count) {
        std::fprintf(stderr, "Unknown option: '%s'\n", words[optind]);
        return showUsage();
    }
    const int terminal = redirectOutputToLog(options.data);
    installCrashHandler();
    const std::string problem = playInWindow(options);
    if (problem.empty()) return 0;
    dprintf(terminal, "%s\n", problem.c_str());
    return 1;
}
