#include <getopt.h>

#include <cstdio>

#include "host/Places.h"
#include "host/Window.h"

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
                    stderr, "pelmix [--server ADDRESS[,SOCKETS]] [--data FOLDER] [--payment success|fail]\n");
                return 2;
        }
    }
    return playInWindow(options);
}
