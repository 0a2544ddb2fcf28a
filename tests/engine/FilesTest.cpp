// Searching for files by their name or by their full path.
#include "engine/io/Files.h"

#include <gtest/gtest.h>

#include "TestFolder.h"

using namespace engine;

namespace {

// The game may write to the folder "data". "game" and "tree" contain its resources. A relative search path
// like "UI" is a folder in each of them.
class FilesTest : public testing::Test {
protected:
    FilesTest() {
        files.write("data/w640/both.txt", "downloaded");
        files.write("game/UI/both.txt", "packaged");
        files.write("game/UI/deep/only.txt", "packaged");
        files.write("tree/Music/song.mp3", "song");
        files.write("secret.txt", "secret");
        Files::setWritablePath(folder / "data");
        Files::setResourceRoots({folder / "game", folder / "tree"});
        Files::setSearchPaths({folder / "data", folder / "data/w640", "UI"});
    }
    const TestFolder files;
    const std::filesystem::path& folder = files.path;
};

TEST_F(FilesTest, DownloadedFilesReplacePackagedOnes) {
    EXPECT_EQ(Files::read("both.txt"), "downloaded");
    EXPECT_EQ(Files::read("deep/only.txt"), "packaged");
    EXPECT_EQ(Files::read("none.txt"), "");
}

TEST_F(FilesTest, APathInTheWritableFolderFallsBackToAPackagedFile) {
    EXPECT_EQ(Files::read(folder / "data/Music/song.mp3"), "song") << "from tree/Music";
}

TEST_F(FilesTest, FilesOutsideTheFoldersCannotBeRead) {
    const std::string names[] = {"../secret.txt", folder / "secret.txt", folder / "data/../secret.txt"};
    for (const std::string& name : names) EXPECT_EQ(Files::read(name), "") << name;
}

TEST_F(FilesTest, NamesThatLeaveTheirFolderAreUnsafe) {
    EXPECT_FALSE(Files::isSafeName("a/../../b"));
    EXPECT_FALSE(Files::isSafeName("a\\b"));
    EXPECT_FALSE(Files::isSafeName("/a"));
    EXPECT_TRUE(Files::isSafeName("a..b/c"));
}

TEST_F(FilesTest, AFileThatIsAddedLaterIsFound) {
    EXPECT_FALSE(Files::exists("new.txt"));
    files.write("data/new.txt", "here");
    EXPECT_EQ(Files::read("new.txt"), "here");
}

}  // namespace
