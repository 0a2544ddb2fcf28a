#include <minizip/zip.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <random>

#include "Play.h"
#include "ProjectFile.h"
#include "SmallDisk.h"

namespace {

const std::string offerComes = "until New adventures are ready. Download them now?\n";
const std::string takeOffer = offerComes + "tap btn_QD\n";
const std::string lost = "until The server does not answer. Try again? Cancel ends the game.\n";
const std::string updaterEnds = "until Checking the texts...\nstep 0.5\n";

// The bytes of a package whose files are stored as they are.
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

// From the first frame to the screen after the updater.
class StartTest : public testing::Test {
protected:
    void offer(const std::string& package, const std::string& name, const std::string& content) const {
        packages.write(package + "/" + name, content);
    }
    void spoil(const std::string& path, const std::string& fault) {
        Json wish = Json::parse(fault);
        server.control("fault", wish.set("on", path));
    }
    bool hasLeftTheUpdater() const {
        return game.said.find("gotoScene", game.said.find("gotoScene___________________32") + 1) !=
               std::string::npos;
    }

    const TestFolder packages;
    TestServer server{{"--files", packages.path}};
    Play game{server};
};

TEST_F(StartTest, UnpacksFetchesWhatIsNewAndGoesOn) {
    offer("update_13", "CsbUpdate/thirteen.csb", "the app brings its content");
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

TEST_F(StartTest, AnArchiveThatIsUnpackedAnewLeavesNothingOutdated) {
    const char* const icon = "ItemIcon/gachacoin_item.png";
    offer("update_14", icon, "14");
    offer("language_en", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(takeOffer + updaterEnds));
    game.store("language", "en");
    game.store("unpackpending", "1");  // something could not be written
    ASSERT_TRUE(game.run(takeOffer + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file(icon), "14");
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
}

TEST_F(StartTest, AnAppWithNewWordsAndPicturesUnpacksThem) {
    const std::string unpacks = "until Lighting the lamps. This happens only once...\n";
    offer("update_14", "CsbUpdate/old.csb", "covers what the new app has inside");
    ASSERT_TRUE(game.run(unpacks + takeOffer + updaterEnds));
    EXPECT_NE(game.file("CsbUpdate/old.csb"), "");
    const std::string edition = game.stored("edition");
    game.store("edition", "of the app before");
    game.store("a setting", "7");
    std::filesystem::remove_all(packages.path / "update_14");  // the new app has its content
    ASSERT_TRUE(game.run(unpacks + updaterEnds));
    EXPECT_EQ(game.stored("edition"), edition);
    EXPECT_NE(edition, "");
    EXPECT_EQ(game.file("CsbUpdate/old.csb"), "");
    EXPECT_EQ(game.stored("a setting"), "7");
}

TEST_F(StartTest, AnOutdatedAppGoesNoFurther) {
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

TEST_F(StartTest, AnotherLanguageIsFetchedOnce) {
    offer("language_cn", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(updaterEnds));
    EXPECT_NE(game.file("languages.xml"), "<languages/>");
    game.store("isdown", "0");
    ASSERT_TRUE(game.run("until Checking the texts...\nuntil The texts are in.\nstep 0.5\n"));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
    EXPECT_EQ(game.stored("isdown"), "1");
}

// An update brings all words in English.
TEST_F(StartTest, AnUpdateLeavesThePlayerHisLanguage) {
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

TEST_F(StartTest, ASlowOrAbsentServerIsAskedAgain) {
    spoil("notice", R"({"do":"refuse"})");
    spoil("notice", R"({"do":"cut","bytes":20})");
    spoil("notice", R"({"do":"text","text":"<html>"})");
    spoil("notice", R"({"do":"late","seconds":2.5})");
    const std::string again = lost + "tap btn_QD\n";
    ASSERT_TRUE(game.run(again + "step 1\n" + again + "step 1\n" + again + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
}

// The game stays where it is, keeps what it had, and gets everything at its next start.
TEST_F(StartTest, ABrokenPackageChangesNothing) {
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

TEST_F(StartTest, WordsThatTheServerLacksAreDoneWithout) {
    ASSERT_TRUE(game.run(updaterEnds));
    game.store("language", "xx");
    game.store("isdown", "0");
    std::ofstream(game.folder.path / "game/languages.xml").close();
    ASSERT_TRUE(game.run("until Lighting the lamps. This happens only once...\n" + updaterEnds + "step 1\n"));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_NE(game.file("languages.xml"), "") << "emptied ones come out of the archive again";
}

TEST_F(StartTest, AnAppThatMayNotWriteSaysSoAndWritesNowhere) {
    std::ofstream(game.folder.path / "game") << "no folder";
    std::filesystem::current_path(packages.path);
    static_cast<void>(
        game.run("until The game cannot save on this device.\nstep 1\ntap btn_QX\n" + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    EXPECT_TRUE(std::filesystem::is_empty(packages.path));
    EXPECT_EQ(contentOf(game.folder.path / "game"), "no folder");
}

TEST_F(StartTest, ADeviceWithoutRoomKeepsTheWords) {
    const SmallDisk disk(game.folder.path / "game", "12m");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    static_cast<void>(
        game.run("until There is not enough room on this device.\nstep 1\ntap btn_QX\n" + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    EXPECT_NE(game.file("languages.xml"), "");
    EXPECT_EQ(game.stored("unpackpending"), "1");
}

TEST_F(StartTest, WhoMakesRoomForAPackageGetsIt) {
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

TEST_F(StartTest, APackageIsUnpackedWholeAndInItsFolder) {
    using Entries = std::vector<std::pair<std::string, std::string>>;
    struct Case {
        const char* name;
        Entries package;
        const char* damaged;
        Entries expected;
    };
    const Case cases[] = {
        {"a name that leads out",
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

TEST_F(StartTest, WhoWasKilledOnTheWayIsRepairedAtTheNextStart) {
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
    // In the archive, and in the package.
    std::vector<size_t> moments{random() % packed, random() % packed};
    for (int i = 0; i < 3; ++i) moments.push_back(packed + 20 + random() % 300);
    std::ranges::sort(moments);
    for (size_t files : moments) game.runAndKill(takeOffer + updaterEnds, files);
    const bool wasFaster = game.stored("versionres") == "14";
    ASSERT_TRUE(game.run(wasFaster ? updaterEnds : takeOffer + updaterEnds));
    for (const auto& [name, content] : wanted) EXPECT_TRUE(game.file(name) == content) << name;
}

}  // namespace
