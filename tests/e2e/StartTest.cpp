// The start of the game: unpacking the archive, asking the server for news, and loading the player's
// language. UpdateTest.cpp tests how updates are installed.
#include <gmock/gmock.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <fstream>

#include "SmallDisk.h"
#include "StartFixture.h"
#include "WaitFor.h"

namespace {

TEST_F(StartTest, UnpackingTheArchiveAgainDoesNotUndoUpdates) {
    // An update of a picture, and the player's language.
    const char* const icon = "ItemIcon/gachacoin_item.png";
    // The content "14" is no picture, but it is easy to recognise: if the archive overwrote the
    // file, the check at the end would find something else.
    offer("update_14", icon, "14");
    offer("language_en", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(acceptOffer + updaterEnds));

    game.store("language", "en");
    // Makes the next start behave as if a file could not be written before, so that it unpacks the
    // archive over the installed update.
    game.store(mustUnpackAgain, "1");
    ASSERT_TRUE(game.run(acceptOffer + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file(icon), "14");
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
}

TEST_F(StartTest, ANewAppDeletesOldUpdatesButKeepsTheSettings) {
    offer("update_14", "CsbUpdate/old.csb", "outdated");
    ASSERT_TRUE(game.run(unpacks + acceptOffer + updaterEnds));
    EXPECT_NE(game.file("CsbUpdate/old.csb"), "");
    // The edition is remembered because the second start must restore exactly this value.
    const std::string edition = game.stored("edition");
    EXPECT_NE(edition, "");

    // Any edition other than the app's own makes the next start look like the first one of a new
    // app. The extra setting is unknown to the app and must survive.
    game.store("edition", "of the previous app");
    game.store("a setting", "7");
    std::filesystem::remove_all(packages.path / "update_14");  // the new app already contains it
    // Without an offer in the script, `unpacks` has to appear again and the updater has to end by
    // itself.
    ASSERT_TRUE(game.run(unpacks + updaterEnds));
    EXPECT_EQ(game.stored("edition"), edition);
    EXPECT_EQ(game.file("CsbUpdate/old.csb"), "");
    EXPECT_EQ(game.stored("a setting"), "7");
}

TEST_F(StartTest, AnOutdatedAppStopsAndAsksForAnUpdate) {
    // An ordinary update is on offer too. The game must not install it while it asks for a new
    // app.
    offer("update_14", "CsbUpdate/fourteen.csb", "14");
    spoilNext("notice", R"({"do":"merge","patch":{"new_version_path":"http://127.0.0.1/app"}})");
    const char* openPageOfApp = "btn_GM";  // this button opens the browser
    constexpr double longEnoughToContinue = 2;
    // After the tap and two more seconds, the box and the text behind it must still be there:
    // opening the page does not let the player continue.
    ASSERT_TRUE(game.run(script::until("A new version awaits") +
                         script::expect("Your game needs an update.") + script::tap(openPageOfApp) +
                         script::wait(longEnoughToContinue) + script::expect("A new version awaits") +
                         script::expect("Listening for news from the coast...")));
    EXPECT_FALSE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("CsbUpdate/fourteen.csb"), "");
}

TEST_F(StartTest, ThePlayerCanTryAgainIfTheServerFails) {
    // Each call spoils the next reply that has no fault yet, so these four apply to four requests
    // in a row: refused, cut after 20 bytes, not JSON, and 2.5 seconds late. Only the first three
    // count as failures, which is why the script tries again three times.
    spoilNext("notice", R"({"do":"refuse"})");
    spoilNext("notice", R"({"do":"cut","bytes":20})");
    spoilNext("notice", R"({"do":"text","text":"<html>"})");
    spoilNext("notice", R"({"do":"late","seconds":2.5})");  // late, but soon enough
    const std::string failAndTryAgain = serverFails + tryAgain;
    // The pause between two rounds lets the old box close. Otherwise `until` could find the text
    // of the box that was just answered.
    ASSERT_TRUE(game.run(failAndTryAgain + boxOpensOrCloses + failAndTryAgain + boxOpensOrCloses +
                         failAndTryAgain + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
}

// Languages

TEST_F(StartTest, MissingTextsAreDownloaded) {
    offer("language_cn", "languages.xml", "<languages/>");  // the default language
    ASSERT_TRUE(game.run(updaterEnds));
    // The app's own texts differ from the offered ones, so the same comparison after the next run
    // proves a download.
    EXPECT_NE(game.file("languages.xml"), "<languages/>");
    game.store(hasLanguageTexts, "0");
    ASSERT_TRUE(game.run(script::until("Checking the texts...") + textsAreDownloaded + nextScreenOpens));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
    EXPECT_EQ(game.stored(hasLanguageTexts), "1");
}

// Update packages contain English texts, so the game has to download the player's texts again.
TEST_F(StartTest, UpdatesKeepThePlayersLanguage) {
    offer("language_de", "languages.xml", "<languages/>");
    ASSERT_TRUE(game.run(updaterEnds));
    game.store("language", "de");
    // The flag says that the texts are present. The download in the next run must therefore be
    // caused by the update and not by the flag.
    game.store(hasLanguageTexts, "1");
    // Offered only after the first run, which would otherwise meet an offer that its script does
    // not accept.
    offer("update_14", "languages.xml", "<languages>English</languages>");
    ASSERT_TRUE(game.run(acceptOffer + textsAreDownloaded + nextScreenOpens));
    EXPECT_TRUE(hasLeftTheUpdater());
    // The update's English file has the same name, so this also checks the order: the player's
    // texts must be written last.
    EXPECT_EQ(game.file("languages.xml"), "<languages/>");
    EXPECT_EQ(game.stored(hasLanguageTexts), "1");
}

TEST_F(StartTest, TheGameStartsEvenIfTheServerHasNoTextsInThePlayersLanguage) {
    ASSERT_TRUE(game.run(updaterEnds));
    // No package exists for this language, so the download that the flag demands cannot succeed.
    game.store("language", "xx");
    game.store(hasLanguageTexts, "0");
    ASSERT_TRUE(game.run(updaterEnds + nextScreenOpens));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_NE(game.file("languages.xml"), "") << "the game keeps its old texts";
}

TEST_F(StartTest, AnEmptyFileOfTextsIsUnpackedAgain) {
    ASSERT_TRUE(game.run(updaterEnds));
    // Opening the file for writing cuts it to zero bytes. It still exists, so the game has to look
    // at more than its presence.
    std::ofstream(game.dataFolder / "languages.xml").close();
    ASSERT_TRUE(game.run(unpacks + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater());
    EXPECT_NE(game.file("languages.xml"), "");
}

// Disk errors. `run` fails if the game reports an error, so these tests ignore its result.

const std::string closeWarning = boxOpensOrCloses + script::tap(cancelButton);

TEST_F(StartTest, WithoutItsDataFolderTheGameWarnsAndWritesNoFiles) {
    // A plain file takes the place of the folder, so the game can neither create the folder nor
    // write into it.
    std::ofstream(game.dataFolder) << "a file, not a folder";
    const std::filesystem::path previousFolder = std::filesystem::current_path();
    // The game inherits the working directory, so files with a relative path would land here. The
    // folder is empty because this test offers no packages.
    std::filesystem::current_path(packages.path);
    static_cast<void>(
        game.run(script::until("The game cannot save on this device.") + closeWarning + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    EXPECT_TRUE(std::filesystem::is_empty(packages.path)) << "nothing is written to the working directory";
    EXPECT_EQ(contentOf(game.dataFolder), "a file, not a folder");
    // Later tests in this process rely on the old directory, and `packages` is deleted when this
    // test ends.
    std::filesystem::current_path(previousFolder);
}

TEST_F(StartTest, TheTextsAreUnpackedEvenIfTheDiskIsFull) {
    const SmallDisk disk(game.dataFolder, "12m");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    static_cast<void>(game.run(diskIsFull + closeWarning + updaterEnds));
    EXPECT_TRUE(hasLeftTheUpdater()) << game.said;
    // The texts must be there although other files found no room. The flag makes the next start
    // unpack the archive again.
    EXPECT_NE(game.file("languages.xml"), "");
    EXPECT_EQ(game.stored(mustUnpackAgain), "1");
}

// The program with a window

class WindowStartTest : public StartTest {
protected:
    // No script controls the program with a window, so its first request to the server is the sign
    // that it is running.
    void startAndCrash() { crashAfterRequestTo(server, game.openWindow()); }
    // Waits until the game sends a request to this server, and makes it crash.
    static void crashAfterRequestTo(TestServer& used, pid_t process) {
        const auto hasSentRequest = [&used] {
            // Each call returns only what is new, so a second start in the same test is not
            // mistaken for the first.
            const Json newRequests = used.control("seen");  // since the last call
            return newRequests.size() > 0;
        };
        // This is no ASSERT, so the process is ended even if no request arrives within two
        // minutes.
        EXPECT_TRUE(waitFor(hasSentRequest, std::chrono::minutes(2)));
        // Unlike SIGKILL, SIGABRT can be handled, which gives the game the chance to log its
        // crash.
        kill(process, SIGABRT);
        waitpid(process, nullptr, 0);
    }
};

TEST_F(WindowStartTest, TheWindowUsesTheGivenServerAndFolder) {
    // The request that this waits for proves the right server; the check below proves the right
    // folder.
    startAndCrash();
    EXPECT_FALSE(std::filesystem::is_empty(game.dataFolder));
}

TEST_F(WindowStartTest, TheWindowJoinsARunningServerWithItsFolder) {
    const std::vector<std::string> startedByHand = {"--with-parent", "0"}, withoutAddress = {"--server", ""};
    // A second server besides that of the fixture. The game gets an empty address and can find
    // this one only through the link in its data folder, so a request to `hosted` shows that it
    // has joined.
    TestServer hosted(startedByHand);
    std::filesystem::create_directories(game.dataFolder);
    std::filesystem::create_directory_symlink(hosted.data.path, game.dataFolder / "server");
    crashAfterRequestTo(hosted, game.openWindow(withoutAddress));
}

TEST_F(WindowStartTest, TheNextStartKeepsTheLogOfACrash) {
    // The first crash writes the message, and the second start has to move it to the older log
    // instead of overwriting it.
    startAndCrash();
    startAndCrash();
    EXPECT_THAT(game.file("log-before.txt"), testing::HasSubstr("The game has crashed."));
}

}  // namespace
