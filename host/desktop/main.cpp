#include <fcntl.h>
#include <getopt.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "host/Places.h"
#include "host/Window.h"

namespace {

// What the game, its server and the libraries tell goes to a file, which holds the newest start. Gives the
// terminal, for what concerns the player.
int keepLog(const std::string& folder) {
    const int terminal = fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 3);
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    const std::filesystem::path file = std::filesystem::path(folder) / "log.txt";
    const int log = folder.empty() ? -1 : open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    if (log >= 0) {
        dup2(log, STDOUT_FILENO);
        dup2(log, STDERR_FILENO);
        close(log);
    }
    return terminal;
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
            default:
                std::fprintf(
                    stderr,
                    "pelmix [--server HOST[:PORT[,CHATPORT]]] [--data FOLDER] [--payment success|fail]\n");
                return 2;
        }
    }
    const int terminal = keepLog(options.data);
    const std::string trouble = playInWindow(options);
    if (trouble.empty()) return 0;
    dprintf(terminal, "%s\n", trouble.c_str());
    return 1;
}
