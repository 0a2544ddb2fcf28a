#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <filesystem>

#include "SmallDisk.h"
#include "TestFolder.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

using namespace engine;

namespace {

class FilesTest : public testing::Test {
protected:
    void SetUp() override {
        write("data/w640/both.txt", "downloaded");
        write("game/UI/both.txt", "packaged");
        write("game/UI/deep/only.txt", "packaged");
        write("tree/Music/song.mp3", "song");
        write("secret.txt", "secret");
        Files::setWritablePath(folder / "data");
        Files::setResourceRoots({folder / "game", folder / "tree"});
        Files::setSearchPaths({folder / "data", folder / "data/w640", "UI"});
    }
    void TearDown() override { KeyValueStore::getInstance()->close(); }
    void write(const std::string& name, const std::string& text) const { files.write(name, text); }
    const TestFolder files;
    const std::filesystem::path& folder = files.path;
};

TEST_F(FilesTest, SearchesFoldersInOrderAndNothingOutsideThem) {
    struct Case {
        std::string name, text;
    };
    const Case cases[] = {
        {"both.txt", "downloaded"},
        {"deep/only.txt", "packaged"},
        {folder / "data/Music/song.mp3", "song"},  // exists only in a resource root
        {"../secret.txt", ""},
        {folder / "secret.txt", ""},
        {folder / "data/../secret.txt", ""},
        {"none.txt", ""},
    };
    for (const Case& c : cases) EXPECT_EQ(Files::read(c.name), c.text) << c.name;
    EXPECT_FALSE(Files::isSafeName("a/../../b"));
    EXPECT_FALSE(Files::isSafeName("a\\b"));
    EXPECT_FALSE(Files::isSafeName("/a"));
    EXPECT_TRUE(Files::isSafeName("a..b/c"));
}

TEST_F(FilesTest, AFileThatIsAddedLaterIsFound) {
    EXPECT_FALSE(Files::exists("new.txt"));
    write("data/new.txt", "here");
    EXPECT_EQ(Files::read("new.txt"), "here");
}

TEST_F(FilesTest, TheStoreKeepsValuesAfterARestart) {
    auto* store = KeyValueStore::getInstance();
    EXPECT_TRUE(store->getBool("sound", true));
    store->setBool("sound", false);
    store->setInt("level", -3);
    store->setString("table", std::string(2 << 20, 'x') + '\0' + "end");
    store->close();
    EXPECT_FALSE(store->getBool("sound", true));
    EXPECT_EQ(store->getInt("level"), -3);
    EXPECT_EQ(store->getString("table").size(), (2u << 20) + 4);
    store->remove("level");
    EXPECT_EQ(store->getInt("level", 8), 8);
}

TEST_F(FilesTest, AStoreWithoutAFolderCreatesNoFile) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder);
    Files::setWritablePath("");
    auto* store = KeyValueStore::getInstance();
    store->setString("name", "Ann");
    EXPECT_EQ(store->getString("name"), "Ann");
    EXPECT_FALSE(std::filesystem::exists("settings.db"));
    std::filesystem::current_path(before);
}

TEST_F(FilesTest, ACorruptStoreIsReplaced) {
    auto* store = KeyValueStore::getInstance();
    write("data/settings.db", std::string(5000, 'x'));
    store->setInt("level", 3);
    store->close();
    EXPECT_EQ(store->getInt("level"), 3);
    EXPECT_TRUE(Files::exists(folder / "data/settings.db.broken"));
}

// Values that cannot be written are kept until the program ends. Older values can still be read after a
// restart.
TEST_F(FilesTest, ValuesCanStillBeReadFromAFullOrReadOnlyDisk) {
    auto* store = KeyValueStore::getInstance();
    for (bool isReadOnly : {false, true}) {
        SCOPED_TRACE(isReadOnly ? "read-only" : "full");
        const SmallDisk disk(folder / "d#1?%20", "200k");
        if (!disk) GTEST_SKIP() << "needs root to mount a small disk";
        Files::setWritablePath(disk.folder);
        store->close();
        EXPECT_TRUE(store->setString("name", "Ann"));
        store->close();
        if (isReadOnly) {
            disk.allowOnlyReading();
        } else {
            disk.fill();
        }
        EXPECT_EQ(store->getString("name"), "Ann");
        EXPECT_FALSE(store->setString("name", "Bo"));
        EXPECT_FALSE(store->setInt("level", 5));
        EXPECT_EQ(store->getString("name"), "Bo");
        EXPECT_EQ(store->getInt("level"), 5);
        if (!isReadOnly) disk.empty();
        EXPECT_EQ(store->setInt("level", 6), !isReadOnly);
        store->close();
        EXPECT_EQ(store->getString("name"), "Ann");
        EXPECT_EQ(store->getInt("level"), isReadOnly ? 0 : 6);
        store->close();
    }
}

TEST_F(FilesTest, AStoreWithACorruptPageIsReplaced) {
    auto* store = KeyValueStore::getInstance();
    for (int i = 0; i < 40; ++i) store->setString("text" + std::to_string(i), std::string(3000, 'x'));
    store->close();
    const std::string file = folder / "data/settings.db";
    std::string bytes = contentOf(file);
    std::fill(bytes.begin() + 4096, bytes.end(), '\xff');
    write("data/settings.db", bytes);
    EXPECT_EQ(store->getString("text7"), "");
    EXPECT_TRUE(store->setInt("level", 3));
    store->close();
    EXPECT_EQ(store->getInt("level"), 3);
}

// Another process stores increasing numbers and reports each of them after it was stored. It is killed
// several times while it writes.
TEST_F(FilesTest, AKilledProgramLosesNoStoredValue) {
    auto* store = KeyValueStore::getInstance();
    for (int round = 0; round < 8; ++round) {
        std::array<int, 2> reports;  // the two ends of a pipe
        ASSERT_EQ(pipe(reports.data()), 0);
        const pid_t writer = fork();
        if (writer == 0) {
            for (int number = store->getInt("number") + 1;; ++number) {
                store->setString("table", std::string(300000, static_cast<char>('a' + number % 26)));
                store->setInt("number", number);
                if (::write(reports[1], &number, sizeof number) < 0) _exit(1);
            }
        }
        close(reports[1]);
        int lastReported = 0, number = 0;
        auto readReport = [&] { return read(reports[0], &number, sizeof number) > 0; };
        while (lastReported < 3 * round + 3 && readReport()) lastReported = number;
        usleep(500 * static_cast<unsigned>(round));  // so that each round ends at a different moment
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        while (readReport()) lastReported = number;
        close(reports[0]);

        EXPECT_GE(store->getInt("number"), lastReported);
        const std::string table = store->getString("table");
        EXPECT_EQ(std::count(table.begin(), table.end(), table[0]), 300000) << "texts are stored completely";
        store->close();
    }
}

}  // namespace
