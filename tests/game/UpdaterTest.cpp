#include "Platform/PlatformTools.h"
#include "StateFixture.h"
#include "Updater/DownLoadNode.h"
#include "Updater/DownloadedFiles.h"
#include "Updater/FileTools.h"
#include "Updater/ZipPackage.h"
#include "WritableFolder.h"
#include "Zip.h"
#include "engine/base/Errand.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

// Waits for all background work.
void awaitErrands() {
    while (Errand::underWay() > 0) Director::getInstance()->step(0);
}

// Installing the files that are packed into the app. The archive "yy.yy" contains the two files "first" and
// "second". The index "aa.xml" lists their names and sizes; the archive has 12 bytes before the first file
// and 13 after each.
class UnpackTest : public testing::Test {
protected:
    UnpackTest() {
        Files::setSearchPaths({});
        Files::setResourceRoots({folder.path / "packaged"});
        folder.write("packaged/yy.yy", "twelve bytesfirst-thirteen by.second-thirteen by.");
    }
    ~UnpackTest() override { Files::setResourceRoots({}); }

    void writeIndex(const std::string& rows) {
        folder.write("packaged/aa.xml", "<files>" + rows + "</files>");
    }
    std::string file(const std::string& name) { return contentOf(folder.path / name); }

    WritableFolder folder;
};

const std::string first =
    R"(<f size="5" offset="99" note="?" filepath="card/new/1.txt" filename="1.txt" id="7"/>)";
const std::string second = R"(<f filename="2.txt" filepath="/2.txt" size="6"/>)";

TEST_F(UnpackTest, UnpackingWritesAllFilesAndReportsItsProgress) {
    struct Listener : IProgress {
        void updateProgress(int current, int total, std::string name) override {
            reports += std::to_string(current) + "/" + std::to_string(total) + " " + name + ", ";
        }
        void success() override { reports += "done"; }
        std::string reports;
    } listener;
    folder.write("2.txt", "longer than the new content");
    writeIndex(first + second);
    FileTools tools;
    tools.readXML();
    tools.UnZipAsync(&listener);
    awaitErrands();
    EXPECT_EQ(listener.reports, "0/2 1.txt, 1/2 2.txt, done");
    EXPECT_EQ(file("card/new/1.txt"), "first");
    EXPECT_EQ(file("2.txt"), "second");
    EXPECT_TRUE(std::filesystem::is_directory(folder.path / "localImage"));
    EXPECT_FALSE(KeyValueStore::getInstance()->getBool("unpackpending", true));
}

// The archive has no names, so the sizes in the index are needed to find the files. After an invalid size, no
// more files are unpacked. A file outside the folder is only skipped. An incomplete index contains no files.
TEST_F(UnpackTest, ACorruptIndexUnpacksOnlyTheFilesThatCanBeFound) {
    const std::string outsideTheFolder = R"(<f filepath="card/../../2.txt" size="5"/>)";
    struct Case {
        const char* what;
        std::string index, firstFile, secondFile;
    };
    const Case cases[] = {
        {"a path outside the folder", outsideTheFolder + second, "", "second"},
        {"a negative size", R"(<f filepath="card/new/1.txt" size="-5"/>)" + second, "", ""},
        {"a size past the end", first + R"(<f filepath="2.txt" size="2000000000"/>)", "first", ""},
        {"an empty index", "", "", ""},
        {"an incomplete index", first + "<f filepath=\"2.txt\" si", "", ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        std::filesystem::remove(folder.path / "card/new/1.txt");
        std::filesystem::remove(folder.path / "2.txt");
        writeIndex(c.index);
        FileTools tools;
        tools.readXML();
        EXPECT_FALSE(tools.UnZip());
        EXPECT_EQ(file("card/new/1.txt"), c.firstFile);
        EXPECT_EQ(file("2.txt"), c.secondFile);
        EXPECT_FALSE(std::filesystem::exists(folder.path / "../2.txt"));
    }
}

TEST_F(UnpackTest, AFullDiskLeavesNoIncompleteFile) {
    // The game writes a file under a name with ".new" and then renames it. Every write to this device fails.
    std::filesystem::create_symlink("/dev/full", folder.path / "2.txt.new");
    writeIndex(first + second);
    FileTools tools;
    tools.readXML();
    EXPECT_FALSE(tools.UnZip());
    EXPECT_FALSE(std::filesystem::exists(folder.path / "2.txt"));
}

// Players choose the folder, so it can contain other files. The game's own temporary files are the archives
// in its list of downloads, and names from that list or from the index with ".new" at the end.
TEST_F(UnpackTest, CleaningUpRemovesOnlyTheGamesTemporaryFiles) {
    const std::string outsideTheFolder = "../" + folder.path.filename().string();
    const std::vector<std::string> otherFiles{"2024.zip", "photos/7.zip", "thesis.new", "photos/card.new",
                                              outsideTheFolder + ".new"};
    const std::vector<std::string> temporaryFiles{"card/new/1.txt.new", "1766591912.zip",
                                                  "Music/fetched.mp3.new"};
    for (const auto& names : {otherFiles, temporaryFiles}) {
        for (const std::string& name : names) folder.write(name, "x");
    }
    writeIndex(first + second);
    FileTools* tools = FileTools::shareInstance();  // `removeUnfinished` uses its list of files
    const auto entries = tools->m_entries;
    tools->m_entries.clear();
    tools->readXML();
    DownloadedFiles::add({"1766591912.zip", "Music/fetched.mp3", outsideTheFolder});
    DownloadedFiles::removeUnfinished();
    tools->m_entries = entries;
    for (const std::string& name : otherFiles) EXPECT_EQ(file(name), "x") << name;
    for (const std::string& name : temporaryFiles) EXPECT_EQ(file(name), "") << name;
    std::filesystem::remove(folder.path / (outsideTheFolder + ".new"));
}

// Packages come from the server, which may belong to somebody else.
TEST_F(UnpackTest, APackageCannotReplaceProgressOrFillTheDisk) {
    const auto isUnpacked = [&](const std::string& package) {
        folder.write("package.zip", package);
        return ZipPackage(folder.path / "package.zip")
            .unpackTo(folder.path.string() + "/", /*keepRoot=*/false);
    };
    EXPECT_TRUE(
        isUnpacked(zipped({{"server/", ""}, {"server/serverless.txt", "the top folder is removed"}})));
    for (const std::string name :
         {"server/players.db", "joined/guest.key", "guest.key", "/guest.key", "./guest.key", "fetched.txt",
          "log.txt", "log-before.txt", "settings.db", "settings.db-journal"}) {
        EXPECT_FALSE(isUnpacked(zipped({{"top/", ""}, {"top/first.txt", "x"}, {"top/" + name, "x"}})))
            << name;
    }
    std::string large = zipped({{"first.txt", "x"}});
    constexpr size_t placeOfSize = 24;  // in the file's entry in the list at the end of the package
    large.replace(large.find("PK\1\2") + placeOfSize, 4, "\x01\xca\x9a\x3b");  // 1,000,000,001 bytes
    EXPECT_FALSE(isUnpacked(large));
    EXPECT_EQ(file("first.txt"), "") << "unpacked before all names and sizes have been checked";
}

// With a line break in the name of a file, a server can add any name to the list of downloaded files.
TEST_F(UnpackTest, DeletingDownloadsKeepsTheProgress) {
    folder.write("guest.key", "key");
    folder.write("server/players.db", "players");
    DownloadedFiles::add({"picture\nguest.key", "server/players.db"});
    DownloadedFiles::removeAll();
    EXPECT_EQ(file("guest.key"), "key");
    EXPECT_EQ(file("server/players.db"), "players");
}

TEST_F(UnpackTest, TheStoreChannelIsReadFromItsFile) {
    auto* platform = PlatformTools::getInstance();
    folder.write("packaged/channel.xml", "<a><b>facebook</b><c>12</c></a>");
    FileTools tools;
    tools.readChannelXMl();
    EXPECT_EQ(platform->platform + platform->channelValue, "facebook12");
    folder.write("packaged/channel.xml", "<a><b>lantern</b></a>");
    tools.readChannelXMl();
    EXPECT_EQ(platform->platform + platform->channelValue, "lantern");
    folder.write("packaged/channel.xml", "<a");
    tools.readChannelXMl();
    EXPECT_EQ(platform->platform, "lantern");
}

// The screen that has started the download can be gone when it fails.
TEST_F(StateTest, AFailedDownloadNotifiesTheScreenThatStartedIt) {
    struct Screen : Node, DownLoadDelegate {
        void onError(std::string message) override { errors.push_back(message); }
        std::vector<std::string>& errors;
        explicit Screen(std::vector<std::string>& errors) : errors(errors) {}
    };
    struct Case {
        std::string folder;
        std::vector<std::string> errors;
    };
    constexpr const char *networkError = "网络错误", *fileError = "创建文件错误",
                         *archiveError = "uncompress Error!";
    // After a failed download, the game still tries to unpack the package. Apps expect both errors.
    const Case cases[] = {{folder.string() + "/", {networkError, archiveError}},
                          {folder.string() + "/missing/missing/", {fileError, archiveError}}};
    auto* director = Director::getInstance();
    for (bool isScreenGone : {false, true}) {
        for (const Case& one : cases) {
            std::vector<std::string> errors;
            director->reset();
            auto* scene = Scene::create();
            auto* screen = new Screen(errors);
            auto* download = DownLoadNode::create();
            EXPECT_EQ(download->getDownLoadState(), DownLoadNode::Ready);
            scene->addChild(screen);
            screen->release();
            screen->addChild(download);
            director->runScene(scene);
            director->step(0);
            RefPtr<DownLoadNode> kept = download;
            const char* const unreachable = "http://127.0.0.1:1/a.zip";
            download->rebuild(unreachable, screen, one.folder, false);
            if (isScreenGone) screen->removeFromParent();
            awaitErrands();
            for (int i = 0; i < 3; ++i) director->step(0);
            EXPECT_EQ(errors, isScreenGone ? std::vector<std::string>{} : one.errors);
            // Without its screen, the download gets no more updates, so it does not start to unpack.
            EXPECT_EQ(kept->getDownLoadState(),
                      isScreenGone ? DownLoadNode::Downloaded : DownLoadNode::Unpacking);
        }
    }
    director->reset();
}

}  // namespace
