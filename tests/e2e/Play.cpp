// Runs the game as a separate process, which tests can kill at any moment, and reads what it has stored.
#include "Play.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "ProjectFile.h"

namespace {

// Runs a statement on the game's key-value store and replaces its question marks by `values`. Returns the
// first value of the result, or "" if there is none.
std::string query(const std::filesystem::path& folder, const char* sql,
                  const std::vector<std::string>& values) {
    // Errors are not reported. If the database cannot be opened or the statement cannot be
    // prepared, `statement` stays null, the step gives no row, and the result is "". An INSERT
    // gives no row either.
    sqlite3* database = nullptr;
    sqlite3_stmt* statement = nullptr;
    std::string result;
    sqlite3_open((folder / "settings.db").c_str(), &database);
    sqlite3_prepare_v2(database, sql, -1, &statement, nullptr);
    for (size_t i = 0; i < values.size(); ++i) {
        // SQLite counts parameters from 1. SQLITE_STATIC makes no copy, so `values` must stay
        // unchanged until the statement is finalized.
        sqlite3_bind_text(statement, static_cast<int>(i) + 1, values[i].c_str(), -1, SQLITE_STATIC);
    }
    if (sqlite3_step(statement) == SQLITE_ROW) {
        // The text belongs to the statement, so it is copied before `sqlite3_finalize` frees it.
        result = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
    }
    // The statement must go first: `sqlite3_close` refuses to close a database that still has one.
    sqlite3_finalize(statement);
    sqlite3_close(database);
    return result;
}

// Tolerates files that appear or disappear during the count.
size_t countFiles(const std::filesystem::path& folder) {
    // With an error code, the iterator does not throw. After a problem the loop ends and the count
    // so far is returned; for a missing folder that is 0. Subfolders count as well as files.
    std::error_code problem;
    size_t count = 0;
    std::filesystem::recursive_directory_iterator file(folder, problem), end;
    for (; !problem && file != end; file.increment(problem)) ++count;
    return count;
}

// Once this is true, the process id is invalid.
bool hasEnded(pid_t process) {
    // With WNOHANG, the result is 0 while the process runs. Otherwise the process has been
    // collected here or cannot be waited for, so it must not be passed to `killNow` afterwards.
    return waitpid(process, nullptr, WNOHANG) != 0;
}

// SIGKILL cannot be caught, so the game gets no chance to save. Waiting for its end ensures that
// the next start does not share the data folder with a dying process.
void killNow(pid_t process) {
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
}

}  // namespace

// Only a normal exit with code 0 is a success, so a crash fails too. The message is then the whole
// log of this run.
testing::AssertionResult Play::run(const std::string& script) {
    int status = 0;
    waitpid(start(script), &status, 0);
    said = contentOf(folder.path / "log");
    if (WIFEXITED(status) && WEXITSTATUS(status) == 0) return testing::AssertionSuccess();
    return testing::AssertionFailure() << said;
}

// The driver writes the marker file once it has finished the script, and then waits for a text
// that never comes. The game is thus still alive, at a known point, when it is killed. `said`
// changes only if the process ends too early.
testing::AssertionResult Play::killAfter(const std::string& script) {
    const std::filesystem::path marker = folder.path / "marker";
    // A marker from an earlier call would end the loop at once, before the new script has run.
    std::filesystem::remove(marker);
    const std::string writeMarker = "tree " + marker.string() + "\n";
    const std::string waitForKill = "until a text that never appears\n";
    const pid_t process = start(script + writeMarker + waitForKill);
    while (!std::filesystem::exists(marker)) {
        if (hasEnded(process)) {
            said = contentOf(folder.path / "log");
            return testing::AssertionFailure() << said;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    killNow(process);
    return testing::AssertionSuccess();
}

void Play::killAtFileCount(const std::string& script, size_t files) const {
    const pid_t process = start(script);
    // Counts without a pause, so that the game cannot write many more files before it is killed.
    while (countFiles(dataFolder) < files) {
        // `hasEnded` has already collected the process, so there is nothing left to kill.
        if (hasEnded(process)) return;
    }
    killNow(process);
}

// The program lies next to the driver and runs without a script, so it does not end by itself as a
// script does. The caller has to end the process and wait for it.
pid_t Play::openWindow(const std::vector<std::string>& more) const {
    constexpr int replaceOldValue = 1;
    setenv("SDL_VIDEODRIVER", "offscreen", replaceOldValue);  // the programs of other tests open no window
    return start(std::filesystem::path(driverProgram).replace_filename("pelmix"), more);
}

pid_t Play::start(const std::string& script) const {
    const std::string scriptFile = folder.path / "script";
    std::ofstream(scriptFile) << script;
    return start(driverProgram, {"--no-picture", "--seed", "1", scriptFile});
}

// The arguments are taken by value, because standard options are put in front and `posix_spawn`
// wants pointers to changeable text. Options of the caller come last, so a repeated "--server"
// stands after the standard one.
pid_t Play::start(const std::string& program, std::vector<std::string> arguments) const {
    const std::string address = "127.0.0.1:" + std::to_string(server.httpPort()) +
                                ",127.0.0.1:" + std::to_string(server.socketPort());
    const std::string log = folder.path / "log";
    arguments.insert(arguments.begin(), {program, "--server", address, "--data", dataFolder.string()});
    // These pointers lead into the strings of `arguments`, which must not change from here on. The
    // null pointer marks the end of the list.
    std::vector<char*> words;
    words.reserve(arguments.size() + 1);
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // Each start empties the log, so it holds the error output of the latest process only.
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC,
                                     0600);
    pid_t process = 0;
    // `posix_spawn` returns the error number instead of setting errno. `environ` passes on the
    // variable that `openWindow` sets.
    const int problem = posix_spawn(&process, program.c_str(), &actions, nullptr, words.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (problem) throw std::runtime_error(program + " cannot be started.");
    return process;
}

std::string Play::stored(const std::string& key) const {
    return query(dataFolder, "SELECT value FROM store WHERE key=?", {key});
}

void Play::store(const std::string& key, const std::string& value) const {
    query(dataFolder, "INSERT OR REPLACE INTO store VALUES(?, ?)", {key, value});
}

std::string Play::file(const std::string& name) const {
    return contentOf(dataFolder / name);
}
