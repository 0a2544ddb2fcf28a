// A server that its host starts by hand: how it tells others the way to join, where it stores the players,
// and how it lets the game on the same machine find it.
#include <gmock/gmock.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdio>

#include "ProjectFile.h"
#include "TestServer.h"
#include "server/wire/HowToJoin.h"

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct Result {
    std::string output;  // what the server has printed, including its log
    int exitCode = 0;    // -1 if a signal has ended the server
};

// Starts a server with free ports in a shell, as a host does, and stops it as soon as it is ready. `command`
// can set environment variables before the program.
Result startAndStop(const std::string& command) {
    const std::string shell =
        "echo $$; exec env " + command + " --port 0 --chat-port 0 --tables " + madeTables + " 2>&1";
    FILE* output = popen(shell.c_str(), "r");
    pid_t process = 0;
    EXPECT_EQ(std::fscanf(output, "%d\n", &process), 1);
    Result result;
    for (char line[1000]; std::fgets(line, sizeof line, output);) {
        result.output += line;
        const bool isReady = std::string_view(line).starts_with("{\"http\"");
        if (isReady) kill(process, SIGTERM);
    }
    const int status = pclose(output);
    result.exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return result;
}

std::string withData(const TestFolder& data) {
    return std::string(serverProgram) + " --data " + data.path.string();
}

// Without a parent, the server behaves as if the user had started it.
const std::vector<std::string> startedByHand = {"--with-parent", "0"};

}  // namespace

TEST(Hosting, TellsHowToJoin) {
    const OwnAddresses home{.ipv4 = "192.168.7.10", .ipv6 = "2001:db8::7"};
    const OwnAddresses onlyIPv6{.ipv4 = "", .ipv6 = "2001:db8::7"}, offline;
    struct Ports {
        int http = 1998, sockets = 9081;
    };
    const struct {
        const char* host;
        OwnAddresses own;
        Ports ports = {};
        // The values of `--server` for friends and for the host, or a hint if only this machine can join.
        std::string friends = "", self = "";
        const char* hint = "";
    } cases[] = {
        {.host = "0.0.0.0", .own = home, .friends = "192.168.7.10", .self = "localhost"},
        {.host = "::", .own = home, .friends = "192.168.7.10", .self = "localhost"},
        {.host = "0.0.0.0",
         .own = home,
         .ports = {.sockets = 82},
         .friends = "192.168.7.10:1998,82",
         .self = "localhost:1998,82"},
        {.host = "10.0.0.7", .own = home, .friends = "10.0.0.7", .self = "10.0.0.7"},
        {.host = "fd00::7",
         .own = home,
         .ports = {.http = 81},
         .friends = "'[fd00::7]:81,9081'",
         .self = "'[fd00::7]:81,9081'"},
        {.host = "::", .own = onlyIPv6, .friends = "'[2001:db8::7]'", .self = "localhost"},
        {.host = "127.0.0.1", .own = home, .hint = "Add --host 0.0.0.0 to"},
        {.host = "::1", .own = offline, .hint = "Add --host 0.0.0.0 to"},
        {.host = "127.0.0.1", .own = onlyIPv6, .hint = "Add --host :: to"},
        {.host = "0.0.0.0", .own = onlyIPv6, .hint = "Add --host :: to"},
        {.host = "0.0.0.0", .own = offline, .hint = "until this machine is connected to a network"},
    };
    for (const auto& [host, own, ports, friends, self, hint] : cases) {
        SCOPED_TRACE(host);
        const std::string text = howToJoin(host, ports.http, ports.sockets, own);
        if (friends.empty()) {
            EXPECT_THAT(text, HasSubstr(hint));
        } else {
            EXPECT_THAT(text, StartsWith("Friends on your network join with ./play --server " + friends +
                                         ". You join with ./play --server " + self + ". "));
        }
    }
}

TEST(Hosting, PrintsHowToJoinOnlyForHosts) {
    const TestFolder data;
    const std::string advice = "Only this machine can join. Add --host";
    EXPECT_THAT(startAndStop(withData(data)).output, HasSubstr(advice));
    for (const char* option : {" --test", " --connections-each 0", " --with-parent 1"}) {
        const Result result = startAndStop(withData(data) + option);
        EXPECT_EQ(result.exitCode, 0) << option;
        EXPECT_THAT(result.output, Not(HasSubstr("join"))) << option;
    }

    const Result ambiguous = startAndStop(withData(data) + " --c 0");
    EXPECT_EQ(ambiguous.exitCode, 2) << "this could be --chat-port or --connections-each";
    EXPECT_THAT(ambiguous.output,
                testing::EndsWith("\nTo play with friends: build/pelmix-server --host 0.0.0.0\n"));
}

TEST(Hosting, StoresPlayersWhereTheGameDoes) {
    const TestFolder home;
    const fs::path program = home.path / "build" / "pelmix-server";
    const std::string besideProgram = "build/server-data";
    fs::create_directory(program.parent_path());
    fs::copy_file(serverProgram, program);
    const std::string homeIsSet = "-u XDG_DATA_HOME HOME=" + home.path.string() + " " + program.string();
    const struct {
        std::string command, folder;
    } cases[] = {
        {homeIsSet, ".local/share/pelmix/server"},
        {"XDG_DATA_HOME=" + (home.path / "data").string() + " " + program.string(), "data/pelmix/server"},
        {homeIsSet + " --test", besideProgram},
        {"-u XDG_DATA_HOME -u HOME " + program.string(), besideProgram},
    };
    for (const auto& [command, folder] : cases) {
        const Result result = startAndStop(command);
        EXPECT_EQ(result.exitCode, 0) << result.output;
        EXPECT_TRUE(fs::remove(home.path / folder / "players.db")) << command;
    }

    home.write(besideProgram + "/players.db", "");
    startAndStop(homeIsSet);
    EXPECT_GT(fs::file_size(home.path / besideProgram / "players.db"), 0u)
        << "older versions used this folder";
}

// If the host has had players before, this is the wrong folder.
TEST(Hosting, ReportsAFolderWithoutPlayers) {
    const std::string report = "There are no players in ";
    const TestFolder data;
    for (const char* start : {"first", "second"})
        EXPECT_THAT(startAndStop(withData(data)).output, HasSubstr(report + data.path.string())) << start;

    TestServer played;
    TestClient(played).logIn();
    const Result third = startAndStop(withData(played.data));
    EXPECT_EQ(third.exitCode, 0);
    EXPECT_THAT(third.output, Not(HasSubstr(report)));
}

TEST(Hosting, LocksItsFolderSoThatTheGameFindsTheServer) {
    ServerProcess server(startedByHand);
    const fs::path addressFile = server.data.path / "address";
    const auto expectedAddress = [&] {
        return "127.0.0.1:" + std::to_string(server.httpPort()) + "," + std::to_string(server.socketPort()) +
               "\n";
    };
    EXPECT_EQ(contentOf(addressFile), expectedAddress());

    const Result second = startAndStop(withData(server.data));
    EXPECT_EQ(second.exitCode, 1);
    EXPECT_THAT(second.output,
                HasSubstr("Another server is already running with " + server.data.path.string() + "."));
    EXPECT_EQ(contentOf(addressFile), expectedAddress());

    server.killAndRestart();
    EXPECT_EQ(contentOf(addressFile), expectedAddress()) << "the lock ends with the process";

    const TestFolder data;
    startAndStop(withData(data));
    EXPECT_EQ(contentOf(data.path / "address"), "") << "no game should join a server that is stopping";
}

// The game only looks for servers on 127.0.0.1, and does not share the server that it has started for itself.
TEST(Hosting, DoesNotLockTheFolderIfTheGameCannotJoin) {
    const ServerProcess ofGame;
    EXPECT_FALSE(fs::exists(ofGame.data.path / "address"));
    const TestFolder data;
    const Result elsewhere = startAndStop(withData(data) + " --host 127.0.0.2");
    EXPECT_EQ(elsewhere.exitCode, 0) << elsewhere.output;
    EXPECT_FALSE(fs::exists(data.path / "address"));
}
