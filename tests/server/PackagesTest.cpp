#include <gtest/gtest.h>
#include <minizip/unzip.h>
#include <unistd.h>

#include <chrono>
#include <fstream>

#include "TestServer.h"
#include "server/store/Packages.h"

namespace {

// Continues as the user "nobody", because root can read files regardless of their permissions.
class Nobody {
public:
    Nobody() : before(geteuid()) {
        constexpr uid_t nobody = 65534;
        isClosedOut = before != 0 || seteuid(nobody) == 0;
    }
    ~Nobody() { EXPECT_EQ(seteuid(before), 0); }
    explicit operator bool() const { return isClosedOut; }

private:
    const uid_t before;
    bool isClosedOut;
};

}  // namespace

TEST(Packages, OffersAndSendsUpdates) {
    const TestFolder files;
    for (const char* folder : {"update_13", "update_14", "language_en"})
        std::filesystem::create_directories(files.path / folder);
    std::ofstream(files.path / "update_14" / "hello.txt") << std::string(5000, 'x');
    std::ofstream(files.path / "language_en" / "languages.xml") << "<languages/>";
    TestServer server({"--files", files.path.string()});
    TestClient client(server);
    const char* notice =
        R"({"platform":"android","version":"1.0.11","channel":"","resource_version":"13","arena":"iOS_Asia"})";
    const Json reply = client.ask("notice", notice);
    EXPECT_TRUE(
        contains(reply, Json::parse(R"({"update_files":["update_14.zip"],"latest_resource_version":"14"})")))
        << reply.write();
    EXPECT_TRUE(reply["downloadurlhead"].text().ends_with("/packages/"));
    EXPECT_EQ(reply["notice"][0].size(), 5u);
    EXPECT_FALSE(client.ask("notice", R"({"resource_version":"14"})").has("update_files"))
        << "the client already has this update";

    const std::string zip = server.get("packages/update_14.zip");
    const std::filesystem::path file = files.path / "got.zip";
    std::ofstream(file, std::ios::binary) << zip;
    const unzFile archive = unzOpen(file.c_str());
    ASSERT_TRUE(archive);
    unz_file_info info;
    char name[64];
    std::string names;
    for (int entry = unzGoToFirstFile(archive); entry == UNZ_OK; entry = unzGoToNextFile(archive)) {
        unzGetCurrentFileInfo(archive, &info, name, sizeof name, nullptr, 0, nullptr, 0);
        names += std::string(name) + " ";
    }
    unzClose(archive);
    EXPECT_EQ(names, "update_14/ update_14/hello.txt ");

    long status = 0;
    EXPECT_EQ(server.get("packages/update_14.zip", "10-", &status), zip.substr(10));
    EXPECT_EQ(status, 206);
    EXPECT_EQ(server.get("packages/update_14.zip", "2-5"), zip.substr(2, 4));
    EXPECT_EQ(server.get("packages/language_en.zip", "0-1"), "PK");
    for (const char* name : {"packages/none.zip", "packages/..%2fplayers.db", "packages/", "api/pvp/info"}) {
        server.get(name, "", &status);
        EXPECT_EQ(status, 404) << name;
    }
}

// The corrected file may keep its old time, for example when it is copied.
TEST(Packages, RepacksACorrectedUpdate) {
    const TestFolder files;
    const std::filesystem::path file = files.path / "update_14" / "CardBigIcon" / "1.jpg";
    const auto longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1000);
    const auto put = [&](const std::string& content) {
        files.write("update_14/CardBigIcon/1.jpg", content);
        std::filesystem::last_write_time(file, longAgo);
    };
    put("x");
    TestServer server({"--files", files.path.string()});
    const auto packed = [&] { return server.get("packages/update_14.zip"); };
    const std::string first = packed();
    put("longer");
    const std::string second = packed();
    EXPECT_NE(second, first);
    server.killAndRestart([&] { put("longer still"); });
    EXPECT_NE(packed(), second);

    const std::filesystem::path zip = server.data.path / "packages" / "update_14.zip";
    const auto made = std::filesystem::last_write_time(zip);
    server.killAndRestart();
    packed();
    EXPECT_EQ(std::filesystem::last_write_time(zip), made) << "nothing has changed";
}

// Without a reply to "notice", players could not start the game. Later updates are not offered either,
// because players who install one never ask for this one again.
TEST(Packages, DoesNotOfferAnUpdateThatCannotBePacked) {
    const TestFolder files;
    for (const char* update : {"update_14", "update_15"})
        std::filesystem::create_directories(files.path / update);
    TestServer server({"--files", files.path.string()});
    const std::filesystem::path inTheWay = server.data.path / "packages" / "update_14.zip.half";
    std::filesystem::create_directories(inTheWay);
    TestClient client(server);
    const auto isOffered = [&] {
        const Json reply = client.ask("notice", R"({"resource_version":"13"})");
        EXPECT_TRUE(reply.has("notice"));
        return reply.has("update_files");
    };
    EXPECT_FALSE(isOffered());
    std::filesystem::remove(inTheWay);
    EXPECT_TRUE(isOffered());
}

TEST(Packages, OffersNothingAfterAnUnreadableUpdate) {
    namespace fs = std::filesystem;
    const TestFolder files, made;
    for (const TestFolder* folder : {&files, &made}) fs::permissions(folder->path, fs::perms::all);
    const Nobody nobody;
    if (!nobody) GTEST_SKIP() << "root cannot switch to another user here";
    for (const char* file : {"update_9/a", "update_10/a", "update_10/b/a", "update_11.zip", "update_12/a",
                             "update_13_draft/a", "update_14.txt", "lost+found/a"})
        files.write(file, "x");
    const Packages packages(files.path, made.path);
    const auto offered = [&] {
        Json reply = Json::object();
        packages.describeUpdates("8", reply);
        std::string names = reply["latest_resource_version"].text() + ":";
        for (const Json& name : reply["update_files"].items()) names += " " + name.text();
        return names;
    };
    const std::string all = "12: update_9.zip update_10.zip update_11.zip update_12.zip";
    FolderWatch watch(files.path);
    const struct {
        const char* closed;
        std::string offered;
    } cases[] = {{"update_10/a", "9: update_9.zip"},
                 {"update_10/b", "9: update_9.zip"},
                 {"update_11.zip", "10: update_9.zip update_10.zip"},
                 {"update_13_draft", all},
                 {"lost+found", all}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.closed);
        fs::permissions(files.path / one.closed, fs::perms::none);
        EXPECT_EQ(offered(), one.offered);
        EXPECT_TRUE(watch.hasChanged());
        EXPECT_FALSE(watch.hasChanged()) << "otherwise, each login would compare all files";
        fs::permissions(files.path / one.closed, fs::perms::owner_all);
        EXPECT_EQ(offered(), all);
    }
}
