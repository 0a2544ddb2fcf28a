// Updates of the game's files. Each update is a folder, such as "update_14", or a finished zip file. The
// server packs the folders into zip files, offers the updates in the reply to "notice" and sends them to the
// clients.
#include <gtest/gtest.h>
#include <minizip/unzip.h>

#include <chrono>

#include "JsonContains.h"
#include "TestServer.h"
#include "server/store/Packages.h"

namespace {

namespace fs = std::filesystem;

struct UpdateFolders : TestFolder {
    UpdateFolders() {
        write("update_13/old.txt", "x");  // the clients of these tests already have this update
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
    constexpr long partialContent = 206;
    const std::string zip = download("update_14.zip");
    EXPECT_EQ(download("update_14.zip", "10-"), zip.substr(10));
    EXPECT_EQ(status, partialContent);
    EXPECT_EQ(download("update_14.zip", "2-5"), zip.substr(2, 4));
    EXPECT_EQ(download("language_en.zip", "0-1"), "PK") << "every zip file starts with these letters";
}

TEST_F(UpdatePackage, IsTheOnlyKindOfFileThatTheServerSends) {
    constexpr long notFound = 404;
    const char *missingFile = "packages/none.zip", *otherFolder = "packages/..%2fplayers.db",
               *noFile = "packages/", *request = "api/pvp/info";
    for (const char* path : {missingFile, otherFolder, noFile, request}) {
        server.get(path, "", &status);
        EXPECT_EQ(status, notFound) << path;
    }
}

// The corrected file may have the old modification time, for example if it was copied. Only its size then
// shows the change.
TEST_F(UpdatePackage, IsRepackedWhenAFileIsCorrected) {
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

// If update 14 cannot be packed, the server must not offer update 15 either, because a client with update 15
// never asks for update 14. The server must still reply to "notice", because the game cannot start without
// this reply.
TEST_F(UpdatePackage, IsNotOfferedIfAnEarlierUpdateCannotBePacked) {
    files.write("update_15/hello.txt", "x");
    // The server first writes the zip file under this name. A folder with the same name makes this fail.
    const fs::path obstacle = server.data.path / "packages" / "update_14.zip.half";
    fs::create_directories(obstacle);
    const Json reply = askForUpdates("13");
    EXPECT_TRUE(reply.has("notice"));
    EXPECT_FALSE(reply.has("update_files"));

    fs::remove(obstacle);
    EXPECT_EQ(askForUpdates("13")["update_files"].size(), 2u);
}
