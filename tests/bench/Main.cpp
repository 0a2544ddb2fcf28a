#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

#include "Bench.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Physics.h"
#include "host/OwnFolder.h"

namespace {

// The physics library greets on the standard output when its first world is made. Only figures belong there.
void hearTheGreeting() {
    const int figures = dup(STDOUT_FILENO), nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    dup2(nowhere, STDOUT_FILENO);
    engine::PhysicsWorld({});
    std::fflush(stdout);
    dup2(figures, STDOUT_FILENO);
    close(figures);
    close(nowhere);
}

}  // namespace

int main(int count, char** words) {
    hearTheGreeting();
    // What the game keeps goes to a folder that is gone afterwards.
    const OwnFolder folder;
    engine::Files::setWritablePath(folder.path);
    for (const Bench& bench : Bench::all()) {
        if (count < 2 || bench.name.find(words[1]) != std::string::npos) bench.run();
    }
    engine::KeyValueStore::getInstance()->close();
}
