#include "Play.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "ProjectFile.h"

namespace {

// One question to the game's key-value store.
std::string ask(const std::filesystem::path& folder, const char* question, const std::string& key,
                const std::string& value = "") {
    sqlite3* database = nullptr;
    sqlite3_stmt* statement = nullptr;
    std::string answer;
    sqlite3_open((folder / "settings.db").c_str(), &database);
    sqlite3_prepare_v2(database, question, -1, &statement, nullptr);
    sqlite3_bind_text(statement, 1, key.c_str(), -1, SQLITE_STATIC);
    sqlite3_bind_text(statement, 2, value.c_str(), -1, SQLITE_STATIC);
    if (sqlite3_step(statement) == SQLITE_ROW) {
        answer = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
    }
    sqlite3_finalize(statement);
    sqlite3_close(database);
    return answer;
}

// They come and go meanwhile.
size_t filesIn(const std::filesystem::path& folder) {
    std::error_code problem;
    size_t count = 0;
    std::filesystem::recursive_directory_iterator file(folder, problem), end;
    for (; !problem && file != end; file.increment(problem)) ++count;
    return count;
}

}  // namespace

pid_t Play::start(const std::string& script) const {
    const std::string scriptFile = folder.path / "script", log = folder.path / "log";
    std::ofstream(scriptFile) << script;
    const std::string address = "127.0.0.1:" + std::to_string(server.httpPort()) +
                                ",127.0.0.1:" + std::to_string(server.socketPort());
    std::string words[] = {driverProgram, "--no-picture",       "--seed",  "1", "--server", address,
                           "--data",      folder.path / "game", scriptFile};
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC,
                                     0600);
    pid_t process = -1;
    posix_spawn(&process, driverProgram, &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    return process;
}

testing::AssertionResult Play::run(const std::string& script) {
    int status = 0;
    waitpid(start(script), &status, 0);
    said = contentOf(folder.path / "log");
    if (WIFEXITED(status) && WEXITSTATUS(status) == 0) return testing::AssertionSuccess();
    return testing::AssertionFailure() << said;
}

void Play::runAndKill(const std::string& script, size_t files) const {
    const pid_t process = start(script);
    while (filesIn(folder.path / "game") < files) {
        if (waitpid(process, nullptr, WNOHANG) != 0) return;  // it was faster
    }
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
}

testing::AssertionResult Play::runAndKill(const std::string& script) {
    const std::filesystem::path through = folder.path / "through";
    std::filesystem::remove(through);
    const pid_t process = start(script + "tree " + through.string() + "\nuntil the end of days\n");
    while (!std::filesystem::exists(through)) {
        if (waitpid(process, nullptr, WNOHANG) != 0) {
            said = contentOf(folder.path / "log");
            return testing::AssertionFailure() << said;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    return testing::AssertionSuccess();
}

std::string Play::stored(const std::string& key) const {
    return ask(folder.path / "game", "SELECT value FROM store WHERE key=?", key);
}

void Play::store(const std::string& key, const std::string& value) const {
    ask(folder.path / "game", "INSERT OR REPLACE INTO store VALUES(?, ?)", key, value);
}

std::string Play::file(const std::string& name) const {
    return contentOf(folder.path / "game" / name);
}
