// The key-value store saves the player's settings in a small database. These tests restart it, damage its
// file, fill the disk, and kill a program that is writing to it.
#include "engine/io/KeyValueStore.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

#include "SmallDisk.h"
#include "TestFolder.h"
#include "engine/io/Files.h"

using namespace engine;

namespace {

class KeyValueStoreTest : public testing::Test {
protected:
    KeyValueStoreTest() {
        store->close();
        Files::setWritablePath(folder.path);
    }
    ~KeyValueStoreTest() override { store->close(); }

    void restart() { store->close(); }  // the next access reads the file again

    const TestFolder folder;
    KeyValueStore* store = KeyValueStore::getInstance();
};

TEST_F(KeyValueStoreTest, KeepsValuesAfterARestart) {
    const std::string longText = std::string(2 << 20, 'x') + '\0' + "end";
    EXPECT_TRUE(store->getBool("sound", true));
    store->setBool("sound", false);
    store->setInt("level", -3);
    store->setString("table", longText);
    restart();
    EXPECT_FALSE(store->getBool("sound", true));
    EXPECT_EQ(store->getInt("level"), -3);
    EXPECT_TRUE(store->getString("table") == longText);
    store->remove("level");
    EXPECT_EQ(store->getInt("level", 8), 8);
}

TEST_F(KeyValueStoreTest, CreatesNoFileWithoutAFolder) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder.path);
    Files::setWritablePath("");
    store->setString("name", "Ann");
    EXPECT_EQ(store->getString("name"), "Ann");
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
    std::filesystem::current_path(before);
}

// Damaged files

TEST_F(KeyValueStoreTest, ReplacesAFileThatIsNotADatabase) {
    folder.write("settings.db", std::string(5000, 'x'));
    store->setInt("level", 3);
    restart();
    EXPECT_EQ(store->getInt("level"), 3);
    EXPECT_TRUE(std::filesystem::exists(folder.path / "settings.db.broken"));
}

TEST_F(KeyValueStoreTest, ReplacesADatabaseWithCorruptPages) {
    constexpr int firstPage = 4096;  // bytes; this page stays intact, so the database can be opened
    for (int i = 0; i < 40; ++i) store->setString("text" + std::to_string(i), std::string(3000, 'x'));
    restart();
    std::string bytes = contentOf(folder.path / "settings.db");
    std::fill(bytes.begin() + firstPage, bytes.end(), '\xff');
    folder.write("settings.db", bytes);
    EXPECT_EQ(store->getString("text7"), "");
    EXPECT_TRUE(store->setInt("level", 3));
    restart();
    EXPECT_EQ(store->getInt("level"), 3);
}

// Disks that cannot be written to. New values are kept in memory until the program ends. After a restart, the
// values that were last written can still be read.

class SmallDiskTest : public KeyValueStoreTest {
protected:
    void SetUp() override {
        if (!disk) GTEST_SKIP() << "needs root to mount a small disk";
        Files::setWritablePath(disk.folder);
        EXPECT_TRUE(store->setString("name", "Ann"));
        restart();
    }

    void expectValuesInMemoryOnly() {
        EXPECT_EQ(store->getString("name"), "Ann");
        EXPECT_FALSE(store->setString("name", "Bo"));
        EXPECT_FALSE(store->setInt("level", 5));
        EXPECT_EQ(store->getString("name"), "Bo");
        EXPECT_EQ(store->getInt("level"), 5);
    }

    // The folder's name contains characters that must be escaped in the URI of a database.
    const SmallDisk disk{folder.path / "d#1?%20", "200k"};
};

TEST_F(SmallDiskTest, NewValuesAreSavedWhenAFullDiskHasSpaceAgain) {
    disk.fill();
    expectValuesInMemoryOnly();
    disk.empty();
    EXPECT_TRUE(store->setInt("level", 6));
    restart();
    EXPECT_EQ(store->getString("name"), "Ann") << "the name from the time without space is lost";
    EXPECT_EQ(store->getInt("level"), 6);
}

TEST_F(SmallDiskTest, ValuesCanBeReadFromAReadOnlyDisk) {
    disk.allowOnlyReading();
    expectValuesInMemoryOnly();
    EXPECT_FALSE(store->setInt("level", 6));
    restart();
    EXPECT_EQ(store->getString("name"), "Ann");
    EXPECT_EQ(store->getInt("level"), 0);
}

// A killed program

class KilledProgramTest : public KeyValueStoreTest {
protected:
    // Starts a second process that writes to the store, and kills it after some time. Returns the last number
    // that it has stored.
    int writeUntilKilled(std::chrono::microseconds time) {
        std::array<int, 2> reports;  // the two ends of a pipe
        EXPECT_EQ(pipe(reports.data()), 0);
        const pid_t writer = fork();
        if (writer == 0) writeForever(reports[1]);
        close(reports[1]);
        int number = 0;
        const auto readNumber = [&] { return read(reports[0], &number, sizeof number) > 0; };
        EXPECT_TRUE(readNumber()) << "the writer has stored its first number";
        std::this_thread::sleep_for(time);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        while (readNumber()) {
        }
        close(reports[0]);
        return number;
    }

    static constexpr size_t tableBytes = 300000;

private:
    // Stores increasing numbers, each with a large text. Reports each number after it was stored.
    [[noreturn]] void writeForever(int reports) {
        for (int number = store->getInt("number") + 1;; ++number) {
            store->setString("table", std::string(tableBytes, static_cast<char>('a' + number % 26)));
            store->setInt("number", number);
            if (write(reports, &number, sizeof number) < 0) _exit(1);
        }
    }
};

TEST_F(KilledProgramTest, NoStoredValueIsLost) {
    using std::chrono::microseconds;
    // Each round kills the writer at a different moment.
    for (const int delay : {0, 500, 1000, 1500, 2000, 2500, 3000, 3500}) {
        const int lastNumber = writeUntilKilled(microseconds(delay));
        EXPECT_GE(store->getInt("number"), lastNumber);
        const std::string table = store->getString("table");
        ASSERT_EQ(table.size(), tableBytes);
        EXPECT_EQ(std::ranges::count(table, table[0]), tableBytes) << "texts are stored completely";
        restart();  // before the next `fork`, because two processes must not share an open database
    }
}

}  // namespace
