// Starts the server program as a child process and sends it HTTP requests.
#include "ServerProcess.h"

#include <curl/curl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "ProjectFile.h"

namespace {

constexpr std::int64_t secondsBetweenStarts = 10;  // on the test's clock

struct Reply {
    std::string text;
    long status = 0;
    bool isBroken = false;  // the connection ended before the reply was complete
};

std::size_t append(char* bytes, std::size_t size, std::size_t count, void* text) {
    static_cast<std::string*>(text)->append(bytes, size * count);
    return size * count;
}

// Sends a request and frees its handle.
Reply send(CURL* request, int port, const std::string& path) {
    const std::string address = "http://127.0.0.1:" + std::to_string(port) + "/" + path;
    Reply reply;
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &reply.text);
    curl_easy_setopt(request, CURLOPT_PROXY, "");
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_TIMEOUT, 30L);
    reply.isBroken = curl_easy_perform(request) != CURLE_OK;
    curl_easy_getinfo(request, CURLINFO_RESPONSE_CODE, &reply.status);
    curl_easy_cleanup(request);
    return reply;
}

// Starts a program. Returns its process id and a stream with its standard output.
std::pair<pid_t, FILE*> startProgram(std::vector<std::string> words) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    int output[2];
    if (pipe(output) != 0) return {};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, output[0]);
    pid_t pid = 0;
    if (posix_spawn(&pid, arguments[0], &actions, nullptr, arguments.data(), environ) != 0) pid = 0;
    posix_spawn_file_actions_destroy(&actions);
    close(output[1]);
    return {pid, fdopen(output[0], "r")};
}

}  // namespace

ServerProcess::ServerProcess(std::vector<std::string> more, bool isTest)
    : options(std::move(more)), isTest(isTest) {
    start();
}

ServerProcess::~ServerProcess() {
    if (pid != 0) killNow();
}

void ServerProcess::start() {
    setenv("TZ", "UTC", 1);  // the server inherits this time zone, in which the tests expect dates
    FILE* output = nullptr;
    std::tie(pid, output) = startProgram(commandLine());
    ASSERT_TRUE(pid && output) << "The server could not be started.";
    // When the server is ready, it prints its two ports (`http` and `sockets`), and nothing else after that.
    const int ports = std::fscanf(output, "{\"http\":%d,\"ws\":%d}", &http, &sockets);
    std::fclose(output);
    ASSERT_EQ(ports, 2) << "The server did not start.";
    clock += secondsBetweenStarts;
}

std::vector<std::string> ServerProcess::commandLine() const {
    std::vector<std::string> words = {serverProgram, "--port", "0", "--chat-port", "0"};  // any free ports
    words.insert(words.end(), {"--tables", madeTables, "--data", data.path.string()});
    words.insert(words.end(), {"--with-parent", std::to_string(getpid())});
    if (isTest) words.insert(words.end(), {"--test", "--now", std::to_string(clock)});
    words.insert(words.end(), options.begin(), options.end());
    return words;
}

// --- Requests

std::string ServerProcess::post(const std::string& path, const std::string& body, bool* isBroken) {
    CURL* request = curl_easy_init();
    curl_easy_setopt(request, CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
    curl_easy_setopt(request, CURLOPT_COPYPOSTFIELDS, body.c_str());
    const Reply reply = send(request, http, path);
    if (isBroken) *isBroken = reply.isBroken;
    return reply.text;
}

std::string ServerProcess::get(const std::string& path, const std::string& range, long* status) {
    CURL* request = curl_easy_init();
    if (!range.empty()) curl_easy_setopt(request, CURLOPT_RANGE, range.c_str());
    const Reply reply = send(request, http, path);
    if (status) *status = reply.status;
    return reply.text;
}

// --- Signals and restarts

void ServerProcess::killAndRestart(const std::function<void()>& meanwhile) {
    killNow();
    meanwhile();
    start();
}

void ServerProcess::halt() {
    signal(SIGSTOP);
}

void ServerProcess::wake() {
    signal(SIGCONT);
}

void ServerProcess::interrupt() {
    signal(SIGINT);
}

int ServerProcess::terminate() {
    signal(SIGTERM);
    const int status = waitForEnd();
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void ServerProcess::killNow() {
    signal(SIGKILL);
    waitForEnd();
}

void ServerProcess::signal(int number) const {
    // `kill` with process 0 would also reach the test itself.
    ASSERT_GT(pid, 0) << "The server is not running.";
    kill(pid, number);
}

int ServerProcess::waitForEnd() {
    if (pid <= 0) return 0;  // `waitpid` would wait for any child process
    int status = 0;
    waitpid(pid, &status, 0);
    pid = 0;
    return status;
}
