#include <gmock/gmock.h>
#include <minizip/zip.h>
#include <signal.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <map>
#include <random>
#include <thread>

#include "Play.h"
#include "ProjectFile.h"
#include "SmallDisk.h"

namespace {

const std::string offerComes = "until New adventures are ready. Download them now?\n";
const std::string takeOffer = offerComes + "tap btn_QD\n";
const std::string lost = "until The server does not answer. Try again? Cancel ends the game.\n";
const std::string updaterEnds = "until Checking the texts...\nstep 0.5\n";

// An update package in which the files are not compressed.
std::string zipped(const std::vector<std::pair<std::string, std::string>>& entries) {
    const TestFolder folder;
    const std::string path = folder.path / "zip";
    const zipFile zip = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, content] : entries) {
        zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, 0, 0);
        zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
    return contentOf(path);
}

// From the start of the game to the screen after the updater.
class StartTest : public testing::Test {
protected:
    void offer(const std::string& package, const std::string& name, const std::string& content) const {
        packages.write(package + "/" + name, content);
    }
    void spoil(const std::string& path, const std::string& fault) {
        Json request = Json::parse(fault);
        server.control("fault", request.set("on", path));
    }
    // The game logs every change of screen. Stage 32 is the updater.
    bool hasLeftTheUpdater() const {
        return game.said.find("gotoScene", game.said.find("gotoScene___________________32") + 1) !=
               std::string::npos;
    }

    const TestFolder packages;
    TestServer server{{"--files", packages.path}};
    Play game{server};
};

TEST_F(StartTest, UnpacksTheArchiveAndInstallsUpdates) {
    offer("update_13", "CsbUpdate/thirteen.csb", "already in the app");
    offer("update_14", "CsbUpdate/fourteen.csb", "14");
    offer("update_14", "CsbUpdate/both.csb", "from 14");
    offer("update_15", "CsbUpdate/both.csb", "from 15");
    ASSERT_TRUE(
        game.run("until Lighting the lamps. This happens only once...\n"
                 "until Listening for news from the coast...\n" +
                 takeOffer +
                 "until One part is in. On to the next...\n"
                 "until Everything is up to date.\n" +
                 updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("CsbUpdate/thirteen.csb"), "");
    EXPECT_EQ(game.file("CsbUpdate/fourteen.csb"), "14");
    EXPECT_EQ(game.file("CsbUpdate/both.csb"), "from 15");
    EXPECT_EQ(game.stored("versionres"), "15");

    // The next start has nothing to do.
    ASSERT_TRUE(game.run(updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
}

TEST_F(StartTest, UnpackingTheArchiveAgainDoesNotUndoUpdates) {
    const char* const icon = "ItemIcon/gachacoin_item.png";
    offer("update_14", icon, "14");
    offer("language_en", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(takeOffer + updaterEnds));
    game.store("language", "en");
    game.store("unpackpending", "1");  // a file could not be written
    ASSERT_TRUE(game.run(takeOffer + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file(icon), "14");
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
}

TEST_F(StartTest, ANewAppUnpacksItsOwnArchive) {
    const std::string unpacks = "until Lighting the lamps. This happens only once...\n";
    offer("update_14", "CsbUpdate/old.csb", "hides the new app's file");
    ASSERT_TRUE(game.run(unpacks + takeOffer + updaterEnds));
    EXPECT_NE(game.file("CsbUpdate/old.csb"), "");
    const std::string edition = game.stored("edition");
    game.store("edition", "of the previous app");
    game.store("a setting", "7");
    std::filesystem::remove_all(packages.path / "update_14");  // the new app already contains it
    ASSERT_TRUE(game.run(unpacks + updaterEnds));
    EXPECT_EQ(game.stored("edition"), edition);
    EXPECT_NE(edition, "");
    EXPECT_EQ(game.file("CsbUpdate/old.csb"), "");
    EXPECT_EQ(game.stored("a setting"), "7");
}

TEST_F(StartTest, AnOutdatedAppStopsAndAsksForAnUpdate) {
    offer("update_14", "CsbUpdate/fourteen.csb", "14");
    spoil("notice", R"({"do":"merge","patch":{"new_version_path":"http://127.0.0.1/app"}})");
    ASSERT_TRUE(
        game.run("until A new version awaits\n"
                 "expect Your game needs an update.\n"
                 "tap btn_GM\n"
                 "step 2\n"
                 "expect A new version awaits\n"
                 "expect Listening for news from the coast...\n"));
    EXPECT_FALSE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("CsbUpdate/fourteen.csb"), "");
}

TEST_F(StartTest, ANewLanguageIsDownloadedOnce) {
    offer("language_cn", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(updaterEnds));
    EXPECT_NE(game.file("languages.xml"), "<languages/>");
    game.store("isdown", "0");
    ASSERT_TRUE(game.run("until Checking the texts...\nuntil The texts are in.\nstep 0.5\n"));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
    EXPECT_EQ(game.stored("isdown"), "1");
}

// Update packages contain English texts.
TEST_F(StartTest, UpdatesKeepThePlayersLanguage) {
    offer("language_de", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(updaterEnds));
    game.store("language", "de");
    game.store("isdown", "1");
    offer("update_14", "languages.xml", "<languages>English</languages>");
    ASSERT_TRUE(game.run(takeOffer + "until The texts are in.\nstep 0.5\n"));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
    EXPECT_EQ(game.stored("isdown"), "1");
}

TEST_F(StartTest, ThePlayerCanTryAgainIfTheServerFails) {
    spoil("notice", R"({"do":"refuse"})");
    spoil("notice", R"({"do":"cut","bytes":20})");
    spoil("notice", R"({"do":"text","text":"<html>"})");
    spoil("notice", R"({"do":"late","seconds":2.5})");
    const std::string again = lost + "tap btn_QD\n";
    ASSERT_TRUE(game.run(again + "step 1\n" + again + "step 1\n" + again + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
}

// The player stays on the update screen, and the next start downloads the package again.
TEST_F(StartTest, ADamagedPackageChangesNothing) {
    const char* const faults[] = {R"({"do":"refuse"})", R"({"do":"cut","bytes":3000})",
                                  R"({"do":"text","text":"PK no package"})"};
    std::mt19937 random(1);
    std::string content(20000, 0);
    for (char& byte : content) byte = static_cast<char>(random());
    offer("update_14", "CsbUpdate/new.csb", content);
    for (const char* fault : faults) {
        SCOPED_TRACE(fault);
        spoil("packages/update_14.zip", fault);
        ASSERT_TRUE(game.run(takeOffer + lost));
        EXPECT_FALSE(hasLeftTheUpdater());
        EXPECT_EQ(game.stored("versionres"), "");
        EXPECT_EQ(game.file("CsbUpdate/new.csb"), "");
    }
    spoil("packages/update_14.zip", faults[1]);
    ASSERT_TRUE(game.run(takeOffer + lost + "step 1\ntap btn_QD\n" + updaterEnds));
    EXPECT_EQ(game.file("CsbUpdate/new.csb"), content);
    for (const auto& entry : std::filesystem::directory_iterator(game.folder.path / "game")) {
        EXPECT_NE(entry.path().extension(), ".zip");
    }
}

TEST_F(StartTest, TheGameStartsIfTheServerLacksItsLanguage) {
    ASSERT_TRUE(game.run(updaterEnds));
    game.store("language", "xx");
    game.store("isdown", "0");
    std::ofstream(game.folder.path / "game/languages.xml").close();
    ASSERT_TRUE(game.run("until Lighting the lamps. This happens only once...\n" + updaterEnds + "step 1\n"));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_NE(game.file("languages.xml"), "") << "an empty file is unpacked again";
}

TEST_F(StartTest, WithoutAFolderTheGameWarnsAndWritesNowhere) {
    std::ofstream(game.folder.path / "game") << "a file, not a folder";
    std::filesystem::current_path(packages.path);
    static_cast<void>(
        game.run("until The game cannot save on this device.\nstep 1\ntap btn_QX\n" + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    EXPECT_TRUE(std::filesystem::is_empty(packages.path));
    EXPECT_EQ(contentOf(game.folder.path / "game"), "a file, not a folder");
}

TEST_F(StartTest, AFullDiskStillGetsTheTexts) {
    const SmallDisk disk(game.folder.path / "game", "12m");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    static_cast<void>(
        game.run("until There is not enough room on this device.\nstep 1\ntap btn_QX\n" + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    EXPECT_NE(game.file("languages.xml"), "");
    EXPECT_EQ(game.stored("unpackpending"), "1");
}

TEST_F(StartTest, UpdatesContinueOnceThereIsRoom) {
    const SmallDisk disk(game.folder.path / "game", "60m");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    ASSERT_TRUE(game.run(updaterEnds));
    const std::string content(3 << 20, 'x');
    offer("update_14", "CsbUpdate/new.csb", content);
    const std::string full = "until There is not enough room on this device.\nstep 0.5\n";
    disk.fill(200 << 10);
    ASSERT_TRUE(game.run(takeOffer + full + "tap btn_QD\n" + full));
    disk.empty();
    ASSERT_TRUE(game.run(takeOffer + updaterEnds));
    EXPECT_EQ(game.file("CsbUpdate/new.csb"), content);
}

TEST_F(StartTest, PackagesWriteOnlyValidFilesInsideTheFolder) {
    using Entries = std::vector<std::pair<std::string, std::string>>;
    struct Case {
        const char* name;
        Entries package;
        const char* damaged;
        Entries expected;
    };
    const Case cases[] = {
        {"a name outside the folder",
         {{"a.txt", "1"}, {"b/../../c.txt", "1"}},
         "",
         {{"a.txt", ""}, {"../c.txt", ""}}},
        {"a damaged file",
         {{"a.txt", "2"}, {"languages.xml", "damaged soon"}},
         "damaged",
         {{"a.txt", "2"}, {"languages.xml", "before"}}},
        {"a plain file first", {{"a.txt", "3"}, {"b/a.txt", "3"}}, "", {{"a.txt", "3"}, {"b/a.txt", "3"}}},
        {"a leading slash", {{"/a.txt", "4"}}, "", {{"a.txt", "4"}}},
        {"a folder first",
         {{"top/", ""}, {"top/a.txt", "5"}, {"top/b/top/", ""}, {"top/b/top/c.txt", "5"}},
         "",
         {{"a.txt", "5"}, {"b/top/c.txt", "5"}}},
    };
    ASSERT_TRUE(game.run(updaterEnds));
    std::ofstream(game.folder.path / "game/languages.xml") << "before";
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        std::string package = zipped(one.package);
        if (const size_t at = package.find(one.damaged); *one.damaged) package[at] = 'D';
        std::ofstream(packages.path / "update_14.zip", std::ios::binary) << package;
        ASSERT_TRUE(game.run(takeOffer + "step 1\n"));
        for (const auto& [name, content] : one.expected) EXPECT_EQ(game.file(name), content) << name;
        game.store("versionres", "13");
    }
}

TEST_F(StartTest, TheWindowUsesTheGivenServerAndFolderAndKeepsTheLogOfACrash) {
    const auto hasRequests = [&] {
        for (int i = 0; i < 6000; ++i) {
            if (server.control("seen").size() > 0) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        return false;
    };
    for (int start = 0; start < 2; ++start) {
        const pid_t process = game.openWindow();
        EXPECT_TRUE(hasRequests());
        kill(process, SIGABRT);
        waitpid(process, nullptr, 0);
    }
    EXPECT_THAT(game.file("log-before.txt"), testing::HasSubstr("The game has crashed."));
}

TEST_F(StartTest, TheNextStartRepairsAnInterruptedUpdate) {
    std::mt19937 random(1);
    std::map<std::string, std::string> wanted;
    const std::filesystem::path pack = projectFile("build/pack/unpacked");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(pack)) {
        if (entry.is_regular_file()) wanted[entry.path().lexically_relative(pack)] = contentOf(entry.path());
    }
    const size_t packed = wanted.size();
    for (int i = 0; i < 300; ++i) {
        std::string name = "fresh/" + std::to_string(i), content(random() % 20000, 0);
        for (char& byte : content) byte = static_cast<char>(random());
        offer("update_14", name, content);
        wanted[name] = content;
    }
    // While the archive is unpacked, and while the package is installed.
    std::vector<size_t> moments{random() % packed, random() % packed};
    for (int i = 0; i < 3; ++i) moments.push_back(packed + 20 + random() % 300);
    std::ranges::sort(moments);
    for (size_t files : moments) game.runAndKill(takeOffer + updaterEnds, files);
    const bool isInstalled = game.stored("versionres") == "14";
    ASSERT_TRUE(game.run(isInstalled ? updaterEnds : takeOffer + updaterEnds));
    for (const auto& [name, content] : wanted) EXPECT_TRUE(game.file(name) == content) << name;
}

}  // namespace
