// How the game finds a server that the user has started. Such a server locks the file "address".
#include "host/GameServer.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <thread>

#include "TestFolder.h"

TEST(GameServerTest, OnlyRunningServersAreFound) {
    const TestFolder folder;
    const auto find = [&folder] { return GameServer::findRunning(folder.path); };
    EXPECT_EQ(find(), "");
    folder.write("address", "127.0.0.1:1998,9081\n");
    EXPECT_EQ(find(), "") << "the server that wrote this address has ended";

    const int file = open((folder.path / "address").c_str(), O_RDWR);
    ASSERT_EQ(flock(file, LOCK_EX | LOCK_NB), 0) << "`findRunning` must not keep the lock";
    EXPECT_EQ(find(), "127.0.0.1:1998,9081");

    // The file of a server that is still starting is empty.
    folder.write("address", "");
    std::thread server([&folder] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        folder.write("address", "127.0.0.1:81,82\n");
    });
    EXPECT_EQ(find(), "127.0.0.1:81,82");
    server.join();
    close(file);
}
