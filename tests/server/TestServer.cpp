/*
 * Runs the server program as a child process and talks to it over HTTP. Starting it means spawning
 * it, reading the line of JSON in which it names its ports, and setting its clock; after that,
 * requests can be sent. Both kinds of request are performed and freed in one shared function. The
 * client signs and encodes its JSON before posting it, while control wishes go out as plain JSON.
 * What the client learns at login, its uid and the date of its tables, goes into its later
 * requests.
 */
#include "TestServer.h"

#include <curl/curl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "server/Form.h"

namespace {

// mkdtemp replaces the six X in `name` itself, so afterwards `name` is the path of the new folder.
std::filesystem::path newFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "pelmix-server-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("No folder for the test.");
    return name;
}

// Encodes a form value: "a b&c" becomes "a+b%26c". Left as it is, an "&" inside the JSON would end
// the field.
std::string encode(const std::string& text) {
    std::string result;
    // Unsigned, because std::isalnum is undefined for negative values, which the bytes of UTF-8
    // letters can be as plain char.
    for (const unsigned char byte : text) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", byte);
        const bool isPlain = std::isalnum(byte) ||
                             std::string_view("-_.~").find(static_cast<char>(byte)) != std::string_view::npos;
        result += byte == ' ' ? "+" : isPlain ? std::string(1, static_cast<char>(byte)) : std::string(code);
    }
    return result;
}

// curl may call this several times for one reply, so it appends. A return value other than the
// number of bytes received would make curl abort the transfer.
std::size_t append(char* bytes, std::size_t size, std::size_t count, void* target) {
    static_cast<std::string*>(target)->append(bytes, size * count);
    return size * count;
}

// Performs the request and frees it, so callers must not use `request` afterwards. `isBroken`
// covers every curl error, including the timeout of 30 seconds, but not an HTTP status such as
// 404.
std::string fetch(CURL* request, const std::string& address, bool& isBroken, long* status) {
    std::string text;
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &text);
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_TIMEOUT, 30L);
    isBroken = curl_easy_perform(request) != CURLE_OK;
    // Has to come before the cleanup, which frees the handle that holds the status.
    if (status) curl_easy_getinfo(request, CURLINFO_RESPONSE_CODE, status);
    curl_easy_cleanup(request);
    return text;
}

}  // namespace

TestFolder::TestFolder() : path(newFolder()) {}

TestFolder::~TestFolder() {
    std::filesystem::remove_all(path);
}

// The options are kept because a restart passes them to the new process again.
TestServer::TestServer(std::vector<std::string> more) : options(std::move(more)) {
    start();
}

TestServer::~TestServer() {
    // After terminate() there is no child left, and kill() with pid 0 would hit the test's own
    // process group.
    if (pid == 0) return;
    kill(pid, SIGKILL);
    waitpid(pid, nullptr, 0);
}

void TestServer::start() {
    setenv("TZ", "UTC", 1);  // the tests name days
    // Port 0 lets the system pick a free port, so the real numbers are only known from the
    // server's output.
    std::vector<std::string> words = {SERVER_PROGRAM,    "--test", "--with-parent", "--port",      "0",
                                      "--chat-port",     "0",      "--tables",      SERVER_TABLES, "--data",
                                      data.path.string()};
    words.insert(words.end(), options.begin(), options.end());
    // These pointers lead into `words`, which must stay unchanged until the process is spawned.
    // The null pointer marks the end of the list.
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    int output[2];
    ASSERT_EQ(pipe(output), 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, output[0]);
    ASSERT_EQ(posix_spawn(&pid, SERVER_PROGRAM, &actions, nullptr, arguments.data(), environ), 0);
    posix_spawn_file_actions_destroy(&actions);
    // While the test held this end open, the loop below would never see the end of the output if
    // the server died without writing a line.
    close(output[1]);
    std::string line;
    // Blocks until the server has written its line, which also makes the test wait for the start.
    // Reading stops at the line break or when the output ends.
    for (char letter; read(output[0], &letter, 1) == 1 && letter != '\n';) line += letter;
    close(output[0]);
    ports = Json::parse(line);
    ASSERT_GT(ports["http"].integer(), 0) << "The server did not start.";
    // This happens at each start, so time that a test has added is gone after killAndRestart().
    control("clock", Json::object({{"set", testNoon}}));
}

std::string TestServer::post(const std::string& path, const std::string& body, bool* isBroken) {
    CURL* request = curl_easy_init();
    // The size must be set before COPYPOSTFIELDS, which copies that many bytes; without it, curl
    // would stop at the first zero byte.
    curl_easy_setopt(request, CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
    curl_easy_setopt(request, CURLOPT_COPYPOSTFIELDS, body.c_str());
    bool broke = false;
    std::string text = fetch(
        request, "http://127.0.0.1:" + std::to_string(ports["http"].integer()) + "/" + path, broke, nullptr);
    if (isBroken) *isBroken = broke;
    return text;
}

std::string TestServer::get(const std::string& path, const std::string& range, long* status) {
    CURL* request = curl_easy_init();
    if (!range.empty()) curl_easy_setopt(request, CURLOPT_RANGE, range.c_str());
    bool isBroken = false;
    return fetch(request, "http://127.0.0.1:" + std::to_string(ports["http"].integer()) + "/" + path,
                 isBroken, status);
}

// An "error" member fails the test but does not stop it; the caller still gets the reply.
Json TestServer::control(const std::string& what, const Json& request) {
    const Json result = Json::parse(post("test/" + what, request.write()));
    EXPECT_FALSE(result.has("error")) << what << ": " << result.write();
    return result;
}

void TestServer::killAndRestart() {
    kill(pid, SIGKILL);
    // The old process must be gone before a new one opens the same data folder.
    waitpid(pid, nullptr, 0);
    start();
}

// Clears `pid`, so the destructor has nothing left to kill. killAndRestart() must not follow,
// since it signals `pid` without checking it.
int TestServer::terminate() {
    int status = 0;
    kill(pid, SIGTERM);
    waitpid(pid, &status, 0);
    pid = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

Json TestClient::ask(const std::string& path, const char* members) {
    return ask(path, Json::parse(members));
}

Json TestClient::ask(const std::string& path, const Json& members) {
    // Two equal wishes of one second would be one text.
    Json request = Json::object({{"uid", uid}, {"timestamp", ++timestamp}});
    for (const auto& [name, value] : members.members()) request.set(name, value);
    return send(path, request.write());
}

// Leaves the counter alone, so timestamp and signature are the same as before. It needs an earlier
// ask().
Json TestClient::askAgain() {
    return send(lastPath, lastText);
}

Json TestClient::send(const std::string& path, const std::string& text) {
    lastPath = path;
    lastText = text;
    return Json::parse(
        server.post(path, "data=" + encode(text) + "&captcha=" + signature(text, "lantern-salt"), &isBroken));
}

Json TestClient::logIn() {
    const Json reply = ask("api/login/login", Json::object({{"last_update_time", tablesFrom},
                                                            {"openid", ""},
                                                            {"token", ""},
                                                            {"platform", ""},
                                                            {"client_version", "1.0.11"},
                                                            {"arena", "iOS_Asia"}}));
    // Later requests carry this uid. It is still empty at the first login, which is how a new
    // guest is made.
    uid = reply["data"]["user_info"]["uid"].text();
    tablesFrom = reply["data"]["last_update_time"].whole();
    return reply;
}

void TestClient::logInAs(const std::string& patch) {
    // With the old uid, logIn() would return the same player.
    uid.clear();
    logIn();
    // Comes before `patch`, so that a test can still set another step.
    change(R"({"newbie_step":8})");
    change(patch);
}

void TestClient::change(const std::string& patch) {
    bool isNoJson = false;
    const Json set = Json::parse(patch, &isNoJson);
    // Stops here, so a mistyped patch is never sent to the server.
    ASSERT_FALSE(isNoJson) << patch;
    server.control("player", Json::object({{"uid", uid}, {"set", set}}));
}

// Compares recursively: {"a":1} is contained in {"a":1,"b":2}, but [1] is not contained in [1,2],
// and list elements must be in the same order.
bool contains(const Json& actual, const Json& expected) {
    if (expected.isObject()) {
        for (const auto& [name, value] : expected.members()) {
            if (!contains(actual[name], value)) return false;
        }
        // Needed for an expected {}, whose loop checks nothing and would otherwise match a number
        // or a list.
        return actual.isObject();
    }
    if (expected.isList()) {
        for (std::size_t i = 0; i < expected.size(); ++i) {
            if (!contains(actual[i], expected[i])) return false;
        }
        return actual.isList() && actual.size() == expected.size();
    }
    return actual == expected;
}
