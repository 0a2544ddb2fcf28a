#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

#include "Bench.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Physics.h"
#include "host/TemporaryFolder.h"

namespace {

// Creates a physics world while the output is turned off. The library prints a message when it creates its
// first world, but the output must contain nothing but results.
void suppressPhysicsMessage() {
    const int output = dup(STDOUT_FILENO), nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    dup2(nowhere, STDOUT_FILENO);
    engine::PhysicsWorld({});
    std::fflush(stdout);
    dup2(output, STDOUT_FILENO);
    close(output);
    close(nowhere);
}

}  // namespace

int main(int count, char** words) {
    suppressPhysicsMessage();
    const TemporaryFolder folder;
    engine::Files::setWritablePath(folder.path);
    const std::string word = count > 1 ? words[1] : "";
    for (const Bench& bench : Bench::all()) {
        if (bench.name.find(word) != std::string::npos) bench.run();
    }
    engine::KeyValueStore::getInstance()->close();
}
