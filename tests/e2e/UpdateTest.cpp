// The updater downloads packages from the server and installs them. These tests offer good, damaged and
// malicious packages, fill the disk, and kill the game during an update.
#include <algorithm>
#include <fstream>
#include <map>
#include <random>

#include "ProjectFile.h"
#include "SmallDisk.h"
#include "StartFixture.h"
#include "Zip.h"

namespace {

class UpdateTest : public StartTest {
protected:
    // Long enough, because game time stops during an installation.
    const std::string installationEnds = script::wait(1);

    // The first start unpacks the game's own archive.
    testing::AssertionResult startFirstTime() { return game.run(updaterEnds); }

    // Installs a package as update 14. Can be called again for another package.
    void installAndExpect(const std::string& package, const ZipEntries& expectedFiles) {
        std::ofstream(packages.path / "update_14.zip", std::ios::binary) << package;
        ASSERT_TRUE(game.run(acceptOffer + installationEnds));
        for (const auto& [name, content] : expectedFiles) EXPECT_EQ(game.file(name), content) << name;
        game.store(resourceVersion, "13");
    }

    // Returns random bytes, because a damaged file of zeros could look like an intact one.
    std::string randomBytes(size_t count) {
        std::string content(count, 0);
        for (char& byte : content) byte = static_cast<char>(random());
        return content;
    }

    std::mt19937 random{1};
};

TEST_F(UpdateTest, AllNewerPackagesAreInstalledInOrder) {
    offer("update_13", "CsbUpdate/thirteen.csb", "already in the app");
    offer("update_14", "CsbUpdate/fourteen.csb", "14");
    offer("update_14", "CsbUpdate/both.csb", "from 14");
    offer("update_15", "CsbUpdate/both.csb", "from 15");
    ASSERT_TRUE(game.run(unpacks + script::until("Listening for news from the coast...") + acceptOffer +
                         script::until("One part is in. On to the next...") +
                         script::until("Everything is up to date.") + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("CsbUpdate/thirteen.csb"), "");
    EXPECT_EQ(game.file("CsbUpdate/fourteen.csb"), "14");
    EXPECT_EQ(game.file("CsbUpdate/both.csb"), "from 15");
    EXPECT_EQ(game.stored(resourceVersion), "15");

    ASSERT_TRUE(game.run(updaterEnds)) << "the next start has nothing left to install";
    EXPECT_TRUE(hasLeftTheUpdater());
}

TEST_F(UpdateTest, UnpackingStripsTheTopFolder) {
    ASSERT_TRUE(startFirstTime());
    installAndExpect(zipped({{"top/", ""}, {"top/a.txt", "1"}, {"top/b/top/", ""}, {"top/b/top/c.txt", "1"}}),
                     {{"a.txt", "1"}, {"b/top/c.txt", "1"}});
    // A package that begins with a file has no outer folder.
    installAndExpect(zipped({{"a.txt", "2"}, {"b/a.txt", "2"}}), {{"a.txt", "2"}, {"b/a.txt", "2"}});
}

TEST_F(UpdateTest, APackageCannotWriteOutsideTheGamesFolder) {
    ASSERT_TRUE(startFirstTime());
    const std::string missing;  // `file` returns an empty text if there is no such file
    // A name that leads out of the folder makes the whole package invalid.
    installAndExpect(zipped({{"a.txt", "1"}, {"b/../../c.txt", "1"}}),
                     {{"a.txt", missing}, {"../c.txt", missing}});
    // A slash at the start of a name is ignored.
    installAndExpect(zipped({{"/a.txt", "2"}}), {{"a.txt", "2"}});
}

TEST_F(UpdateTest, ADamagedFileInAPackageDoesNotReplaceTheOldOne) {
    ASSERT_TRUE(startFirstTime());
    std::ofstream(game.dataFolder / "languages.xml") << "before";
    std::string package = zipped({{"a.txt", "new"}, {"languages.xml", "with a checksum"}});
    package[package.find("with a checksum")] = 'W';
    installAndExpect(package, {{"a.txt", "new"}, {"languages.xml", "before"}});
}

// The player stays on the update screen, and the next start downloads the package again.
TEST_F(UpdateTest, ADamagedDownloadChangesNothing) {
    const char* const isCut = R"({"do":"cut","bytes":3000})";
    const char* const faults[] = {R"({"do":"refuse"})", isCut, R"({"do":"text","text":"PK no package"})"};
    const std::string content = randomBytes(20000);
    offer("update_14", "CsbUpdate/new.csb", content);
    for (const char* fault : faults) {
        SCOPED_TRACE(fault);
        spoilNext("packages/update_14.zip", fault);
        ASSERT_TRUE(game.run(acceptOffer + serverFails));
        EXPECT_FALSE(hasLeftTheUpdater());
        EXPECT_EQ(game.stored(resourceVersion), "");
        EXPECT_EQ(game.file("CsbUpdate/new.csb"), "");
    }
    spoilNext("packages/update_14.zip", isCut);
    ASSERT_TRUE(game.run(acceptOffer + serverFails + tryAgain + updaterEnds));
    EXPECT_EQ(game.file("CsbUpdate/new.csb"), content);
    for (const auto& entry : std::filesystem::directory_iterator(game.dataFolder)) {
        EXPECT_NE(entry.path().extension(), ".zip") << "the package is deleted after the installation";
    }
}

TEST_F(UpdateTest, UpdatesContinueWhenTheDiskHasSpaceAgain) {
    const SmallDisk disk(game.dataFolder, "60m");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    ASSERT_TRUE(startFirstTime());
    constexpr size_t kilobyte = 1024, megabyte = 1024 * kilobyte;
    const std::string content(3 * megabyte, 'x');
    offer("update_14", "CsbUpdate/new.csb", content);
    disk.fillExcept(200 * kilobyte);
    ASSERT_TRUE(game.run(acceptOffer + diskIsFull + tryAgain + diskIsFull + boxOpensOrCloses));
    disk.empty();
    ASSERT_TRUE(game.run(acceptOffer + updaterEnds));
    EXPECT_EQ(game.file("CsbUpdate/new.csb"), content);
}

// Returns the names and contents of the files that the first start unpacks.
std::map<std::string, std::string> filesInArchive() {
    std::map<std::string, std::string> files;
    const std::filesystem::path pack = projectFile("build/pack/unpacked");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(pack)) {
        if (!entry.is_regular_file()) continue;
        files[entry.path().lexically_relative(pack)] = contentOf(entry.path());
    }
    return files;
}

TEST_F(UpdateTest, TheNextStartRepairsAnInterruptedUpdate) {
    std::map<std::string, std::string> expectedFiles = filesInArchive();
    const size_t packed = expectedFiles.size();
    constexpr size_t updated = 300;
    for (size_t i = 0; i < updated; ++i) {
        const std::string name = "fresh/" + std::to_string(i);
        expectedFiles[name] = randomBytes(random() % 20000);
        offer("update_14", name, expectedFiles[name]);
    }

    // The game is killed twice while it unpacks its archive, and three times while it installs the package.
    constexpr size_t foldersAndOtherFiles = 20;
    std::vector<size_t> fileCounts{random() % packed, random() % packed};
    for (int i = 0; i < 3; ++i) fileCounts.push_back(packed + foldersAndOtherFiles + random() % updated);
    std::ranges::sort(fileCounts);
    for (size_t files : fileCounts) game.killAtFileCount(acceptOffer + updaterEnds, files);

    const bool isInstalled = game.stored(resourceVersion) == "14";
    ASSERT_TRUE(game.run(isInstalled ? updaterEnds : acceptOffer + updaterEnds));
    for (const auto& [name, content] : expectedFiles) EXPECT_TRUE(game.file(name) == content) << name;
}

}  // namespace
