// Where a server that its host starts by hand stores the players.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdio>

#include "ProjectFile.h"
#include "TestFolder.h"

namespace fs = std::filesystem;

namespace {

struct Result {
    std::string output;  // what the server has printed, including its log
    int exitCode = 0;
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
    result.exitCode = WEXITSTATUS(pclose(output));
    return result;
}

}  // namespace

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
