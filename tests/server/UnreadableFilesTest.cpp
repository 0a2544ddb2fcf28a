// Updates of the game's files that the server has no permission to read, for example because the owner of the
// server has copied them as another user.
#include <gtest/gtest.h>
#include <unistd.h>

#include "TestFolder.h"
#include "server/store/Packages.h"

namespace fs = std::filesystem;

namespace {

// Continues as the user "nobody", because root can read files regardless of their permissions.
class Nobody {
public:
    Nobody() : userBefore(geteuid()) {
        constexpr uid_t nobody = 65534;
        isStillRoot = userBefore == 0 && seteuid(nobody) != 0;
    }
    ~Nobody() { EXPECT_EQ(seteuid(userBefore), 0); }

    bool isStillRoot;  // some systems do not allow root to switch to another user

private:
    const uid_t userBefore;
};

struct FolderForEverybody : TestFolder {
    FolderForEverybody() { fs::permissions(path, fs::perms::all); }
};

// A folder with the updates 9 to 12 and other files, some of which the server's user may not read.
class UnreadableFiles : public testing::Test {
protected:
    void SetUp() override {
        if (nobody.isStillRoot) GTEST_SKIP() << "root can read all files";
        for (const char* update :
             {"update_9/a", "update_10/a", "update_10/b/a", "update_11.zip", "update_12/a"})
            files.write(update, "x");
        for (const char* other : {"update_13_draft/a", "update_14.txt", "lost+found/a"})
            files.write(other, "x");
    }

    void lock(const char* name) { fs::permissions(files.path / name, fs::perms::none); }
    void unlock(const char* name) { fs::permissions(files.path / name, fs::perms::owner_all); }

    const FolderForEverybody files, zips;
    const Nobody nobody;  // comes last, because root has to create and delete the folders
};

}  // namespace

TEST_F(UnreadableFiles, DelayTheirUpdateAndAllLaterUpdates) {
    const Packages packages(files.path, zips.path);
    // Returns the newest version and the updates that lead to it from version 8.
    const auto offered = [&] {
        Json reply = Json::object();
        packages.describeUpdates("8", reply);
        std::string names = reply["latest_resource_version"].text() + ":";
        for (const Json& name : reply["update_files"].items()) names += " " + name.text();
        return names;
    };
    const std::string all = "12: update_9.zip update_10.zip update_11.zip update_12.zip";
    const struct {
        const char* locked;
        std::string offered;
    } cases[] = {{.locked = "update_10/a", .offered = "9: update_9.zip"},
                 {.locked = "update_10/b", .offered = "9: update_9.zip"},
                 {.locked = "update_11.zip", .offered = "10: update_9.zip update_10.zip"},
                 // These files are not updates, so all updates are still offered.
                 {.locked = "update_13_draft", .offered = all},
                 {.locked = "lost+found", .offered = all}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.locked);
        lock(test.locked);
        EXPECT_EQ(offered(), test.offered);
        unlock(test.locked);
        EXPECT_EQ(offered(), all);
    }
}

// Reading the files takes some time, so the server only reads them again when a `FolderWatch` reports a
// change.
TEST_F(UnreadableFiles, AreReportedAsOneChangeByFolderWatch) {
    FolderWatch watch(files.path);
    watch.hasChanged();  // remembers the files as they are now
    for (const char* name :
         {"update_10/a", "update_10/b", "update_11.zip", "update_13_draft", "lost+found"}) {
        SCOPED_TRACE(name);
        lock(name);
        EXPECT_TRUE(watch.hasChanged());
        EXPECT_FALSE(watch.hasChanged());
        unlock(name);
        EXPECT_TRUE(watch.hasChanged());
    }
}
