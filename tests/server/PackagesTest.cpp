// Updates of the game's files. Each update is a folder, such as "update_14", or a finished zip file. The
// server packs the folders into zip files, offers the updates in the reply to "notice" and sends them to the
// clients.
#include <gtest/gtest.h>
#include <minizip/unzip.h>
#include <unistd.h>

#include <chrono>

#include "JsonContains.h"
#include "TestServer.h"
#include "server/store/Packages.h"

namespace {

namespace fs = std::filesystem;

struct UpdateFolders : TestFolder {
    UpdateFolders() {
        fs::create_directories(path / "update_13");  // the clients of these tests already have it
        write("update_14/hello.txt", std::string(5000, 'x'));
        write("language_en/languages.xml", "<languages/>");
    }
};

class UpdatePackage : public testing::Test {
protected:
    // Asks for updates as a client that has the files of `version`.
    Json askForUpdates(const char* version) {
        return client.ask("notice", Json::object({{"platform", "android"},
                                                  {"version", "1.0.11"},
                                                  {"channel", ""},
                                                  {"resource_version", version},
                                                  {"arena", "iOS_Asia"}}));
    }
    std::string download(const char* name, const char* range = "") {
        return server.get(std::string("packages/") + name, range, &status);
    }

    const UpdateFolders files;
    TestServer server{{"--files", files.path.string()}};
    TestClient client{server};
    long status = 0;  // the HTTP status of the last download
};

// Returns the names of the entries in a zip file.
std::string namesIn(const fs::path& zip) {
    const unzFile archive = unzOpen(zip.c_str());
    if (!archive) return "no zip file";
    std::string names;
    for (int entry = unzGoToFirstFile(archive); entry == UNZ_OK; entry = unzGoToNextFile(archive)) {
        unz_file_info info;
        char name[64];
        unzGetCurrentFileInfo(archive, &info, name, sizeof name, nullptr, 0, nullptr, 0);
        names += std::string(name) + " ";
    }
    unzClose(archive);
    return names;
}

}  // namespace

TEST_F(UpdatePackage, IsOfferedToClientsWithOlderFiles) {
    const Json reply = askForUpdates("13");
    EXPECT_TRUE(
        contains(reply, Json::parse(R"({"update_files":["update_14.zip"],"latest_resource_version":"14"})")))
        << reply.write();
    EXPECT_TRUE(reply["downloadurlhead"].text().ends_with("/packages/"));
    EXPECT_FALSE(askForUpdates("14").has("update_files"));
}

TEST_F(UpdatePackage, ContainsTheFolderOfTheUpdate) {
    const TestFolder downloads;
    downloads.write("update_14.zip", download("update_14.zip"));
    EXPECT_EQ(namesIn(downloads.path / "update_14.zip"), "update_14/ update_14/hello.txt ");
}

TEST_F(UpdatePackage, CanBeDownloadedInParts) {
    const std::string zip = download("update_14.zip");
    EXPECT_EQ(download("update_14.zip", "10-"), zip.substr(10));
    EXPECT_EQ(status, 206);
    EXPECT_EQ(download("update_14.zip", "2-5"), zip.substr(2, 4));
    EXPECT_EQ(download("language_en.zip", "0-1"), "PK") << "every zip file starts with these letters";
}

TEST_F(UpdatePackage, IsTheOnlyKindOfFileThatTheServerSends) {
    for (const char* path : {"packages/none.zip", "packages/..%2fplayers.db", "packages/", "api/pvp/info"}) {
        server.get(path, "", &status);
        EXPECT_EQ(status, 404) << path;
    }
}

// The corrected file may have the old modification time, for example if it was copied.
TEST_F(UpdatePackage, IsRepackedAfterACorrection) {
    const fs::path file = files.path / "update_14" / "hello.txt";
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::hours(1000);
    const auto correct = [&](const std::string& content) {
        files.write("update_14/hello.txt", content);
        fs::last_write_time(file, longAgo);
    };
    correct("x");
    const std::string first = download("update_14.zip");
    correct("longer");
    const std::string second = download("update_14.zip");
    EXPECT_NE(second, first);
    server.killAndRestart([&] { correct("longer still"); });
    EXPECT_NE(download("update_14.zip"), second);
}

TEST_F(UpdatePackage, IsNotRepackedWithoutAChange) {
    download("update_14.zip");
    const fs::path zip = server.data.path / "packages" / "update_14.zip";
    const auto packedAt = fs::last_write_time(zip);
    server.killAndRestart();
    download("update_14.zip");
    EXPECT_EQ(fs::last_write_time(zip), packedAt);
}

// A client with update 15 would never ask for update 14 again, so the server must offer neither of them. It
// must still reply to "notice", because the game cannot start without this reply.
TEST_F(UpdatePackage, IsNotOfferedIfAnEarlierUpdateCannotBePacked) {
    files.write("update_15/hello.txt", "x");
    // The server writes to this file before it renames it. A folder of the same name makes that fail.
    const fs::path obstacle = server.data.path / "packages" / "update_14.zip.half";
    fs::create_directories(obstacle);
    const Json reply = askForUpdates("13");
    EXPECT_TRUE(reply.has("notice"));
    EXPECT_FALSE(reply.has("update_files"));

    fs::remove(obstacle);
    EXPECT_EQ(askForUpdates("13")["update_files"].size(), 2u);
}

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

TEST_F(UnreadableFiles, HoldBackTheirUpdateAndAllLaterOnes) {
    const Packages packages(files.path, zips.path);
    // Returns the newest version and the files that update version 8 to it.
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
    } cases[] = {{"update_10/a", "9: update_9.zip"},
                 {"update_10/b", "9: update_9.zip"},
                 {"update_11.zip", "10: update_9.zip update_10.zip"},
                 {"update_13_draft", all},
                 {"lost+found", all}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.locked);
        lock(test.locked);
        EXPECT_EQ(offered(), test.offered);
        unlock(test.locked);
        EXPECT_EQ(offered(), all);
    }
}

// A `FolderWatch` finds out whether any file has changed since the last call. Only then does the server read
// the files again, which takes some time.
TEST_F(UnreadableFiles, AreNoticedOnceByAFolderWatch) {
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
