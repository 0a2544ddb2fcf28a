#include "Platform/PlatformTools.h"
#include "StateFixture.h"
#include "Updater/DownLoadNode.h"
#include "Updater/FileTools.h"
#include "WritableFolder.h"
#include "engine/base/Errand.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

void awaitErrands() {
    while (Errand::underWay() > 0) Director::getInstance()->step(0);
}

// The archive holds "first" and "second", with what the reader skips between them.
class UnpackTest : public testing::Test {
protected:
    UnpackTest() {
        Files::setSearchPaths({});
        Files::setResourceRoots({folder.path / "packaged"});
        folder.write("packaged/yy.yy", "twelve bytesfirst-thirteen by.second-thirteen by.");
    }
    ~UnpackTest() override { Files::setResourceRoots({}); }

    void index(const std::string& rows) { folder.write("packaged/aa.xml", "<files>" + rows + "</files>"); }
    std::string file(const std::string& name) { return contentOf(folder.path / name); }

    WritableFolder folder;
};

const std::string first =
    R"(<f size="5" offset="99" note="?" filepath="card/new/1.txt" filename="1.txt" id="7"/>)";
const std::string second = R"(<f filename="2.txt" filepath="/2.txt" size="6"/>)";

TEST_F(UnpackTest, WritesEveryEntryAndTellsOfIt) {
    struct Listener : IProgress {
        void updateProgress(int current, int total, std::string name) override {
            said += std::to_string(current) + "/" + std::to_string(total) + " " + name + ", ";
        }
        void success() override { said += "done"; }
        std::string said;
    } listener;
    folder.write("2.txt", "longer than the new content");
    index(first + second);
    FileTools tools;
    tools.readXML();
    tools.UnZipAsync(&listener);
    awaitErrands();
    EXPECT_EQ(listener.said, "0/2 1.txt, 1/2 2.txt, done");
    EXPECT_EQ(file("card/new/1.txt"), "first");
    EXPECT_EQ(file("2.txt"), "second");
    EXPECT_TRUE(std::filesystem::is_directory(folder.path / "localImage"));
    EXPECT_FALSE(KeyValueStore::getInstance()->getBool("unpackpending", true));
}

TEST_F(UnpackTest, ABrokenArchiveGivesWhatIsWholeAndIsTriedAgain) {
    const std::string outside = R"(<f filepath="card/../../2.txt" size="5"/>)";
    struct Case {
        const char* name;
        std::string index, first, second;
    };
    const Case cases[] = {
        {"leads out", outside + second, "", "second"},
        {"negative", R"(<f filepath="card/new/1.txt" size="-5"/>)" + second, "", ""},
        {"too long", first + R"(<f filepath="2.txt" size="2000000000"/>)", "first", ""},
        {"no index", "", "", ""},
        {"cut index", first + "<f filepath=\"2.txt\" si", "", ""},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        std::filesystem::remove(folder.path / "card/new/1.txt");
        std::filesystem::remove(folder.path / "2.txt");
        index(one.index);
        FileTools tools;
        tools.readXML();
        EXPECT_FALSE(tools.UnZip());
        EXPECT_EQ(file("card/new/1.txt"), one.first);
        EXPECT_EQ(file("2.txt"), one.second);
        EXPECT_FALSE(std::filesystem::exists(folder.path / "../2.txt"));
    }

    // A full disk: every write to this device fails.
    std::filesystem::remove(folder.path / "2.txt");
    std::filesystem::create_symlink("/dev/full", folder.path / "2.txt.new");
    index(first + second);
    FileTools tools;
    tools.readXML();
    EXPECT_FALSE(tools.UnZip());
    EXPECT_FALSE(std::filesystem::exists(folder.path / "2.txt"));
}

// The player chooses the folder, and may have chosen one that is full of other things.
TEST_F(UnpackTest, OnlyOwnRemainsAreRemoved) {
    const std::vector<std::string> others{"2024.zip", "photos/7.zip", "thesis.new", "photos/card.new"};
    const std::vector<std::string> own{"card/new/1.txt.new", "1766591912.zip", "Music/fetched.mp3.new"};
    for (const auto& names : {others, own}) {
        for (const std::string& name : names) folder.write(name, "x");
    }
    index(first + second);
    FileTools* tools = FileTools::shareInstance();
    const auto entries = std::exchange(tools->m_entries, {});
    tools->readXML();
    FileTools::noteFetched({"1766591912.zip", "Music/fetched.mp3", "../2.txt"});
    FileTools::removeRemains();
    tools->m_entries = entries;
    for (const std::string& name : others) EXPECT_EQ(file(name), "x") << name;
    for (const std::string& name : own) EXPECT_EQ(file(name), "") << name;
}

TEST_F(UnpackTest, TheChannelHasANameAndAValue) {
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

// Without a network, and after the screen that asked has gone.
TEST_F(StateTest, ADownloadThatFailsTellsWhyAndStaysWhereItIs) {
    struct Screen : Node, DownLoadDelegate {
        void onError(std::string message) override { errors.push_back(message); }
        std::vector<std::string>& errors;
        explicit Screen(std::vector<std::string>& errors) : errors(errors) {}
    };
    struct Case {
        std::string folder;
        std::vector<std::string> errors;
    };
    const Case cases[] = {{folder.string() + "/", {"网络错误", "uncompress Error!"}},
                          {folder.string() + "/absent/absent/", {"创建文件错误", "uncompress Error!"}}};
    auto* director = Director::getInstance();
    for (bool leaves : {false, true}) {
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
            download->rebuild("http://127.0.0.1:1/a.zip", screen, one.folder, false);
            if (leaves) screen->removeFromParent();
            awaitErrands();
            for (int i = 0; i < 3; ++i) director->step(0);
            EXPECT_EQ(errors, leaves ? std::vector<std::string>{} : one.errors);
            EXPECT_EQ(kept->getDownLoadState(), leaves ? DownLoadNode::Downloaded : DownLoadNode::Unpacking);
        }
    }
    director->reset();
}

}  // namespace
