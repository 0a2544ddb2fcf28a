#include <filesystem>

#include "Bench.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

int main() {
    // What the game keeps goes to a folder that is gone afterwards.
    std::string folder = (std::filesystem::temp_directory_path() / "pelmix-bench-XXXXXX").string();
    if (!mkdtemp(folder.data())) return 1;
    engine::Files::setWritablePath(folder);
    for (auto run : Bench::all()) run();
    engine::KeyValueStore::getInstance()->close();
    std::filesystem::remove_all(folder);
}
