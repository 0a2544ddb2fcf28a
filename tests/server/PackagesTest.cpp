#include <gtest/gtest.h>
#include <unzip.h>

#include <chrono>
#include <fstream>

#include "TestServer.h"

TEST(Packages, ServesPackages) {
    const TestFolder files;
    std::filesystem::create_directories(files.path / "update_14");
    std::filesystem::create_directories(files.path / "language_en");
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

// A file keeps its time when it is copied from where it was made.
TEST(Packages, PacksACorrectedUpdateAnew) {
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
    EXPECT_EQ(std::filesystem::last_write_time(zip), made) << "nothing is new";
}

// Else nobody could start the game: the notice is its first question.
TEST(Packages, OffersNoUpdateThatItHasNoRoomToPack) {
    const TestFolder files;
    std::filesystem::create_directories(files.path / "update_14");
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
