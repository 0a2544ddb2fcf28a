#include "ServerProcess.h"

#include <curl/curl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "ProjectFile.h"

namespace {

std::size_t append(char* bytes, std::size_t size, std::size_t count, void* target) {
    static_cast<std::string*>(target)->append(bytes, size * count);
    return size * count;
}

std::string fetch(CURL* request, int port, const std::string& path, bool& isBroken, long* status) {
    const std::string address = "http://127.0.0.1:" + std::to_string(port) + "/" + path;
    std::string text;
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &text);
    curl_easy_setopt(request, CURLOPT_PROXY, "");
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_TIMEOUT, 30L);
    isBroken = curl_easy_perform(request) != CURLE_OK;
    if (status) curl_easy_getinfo(request, CURLINFO_RESPONSE_CODE, status);
    curl_easy_cleanup(request);
    return text;
}

}  // namespace

ServerProcess::ServerProcess(std::vector<std::string> more, bool isTest)
    : options(std::move(more)), isTest(isTest) {
    start();
}

ServerProcess::~ServerProcess() {
    if (pid == 0) return;
    kill(pid, SIGKILL);
    waitpid(pid, nullptr, 0);
}

void ServerProcess::start() {
    setenv("TZ", "UTC", 1);  // the tests expect dates in this time zone
    std::vector<std::string> words = {serverProgram, "--port", "0", "--chat-port", "0"};
    words.insert(words.end(), {"--tables", madeTables, "--data", data.path.string()});
    words.insert(words.end(), {"--with-parent", std::to_string(getpid())});
    if (isTest) words.insert(words.end(), {"--test", "--now", std::to_string(clock)});
    words.insert(words.end(), options.begin(), options.end());
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    int output[2];
    ASSERT_EQ(pipe(output), 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, output[0]);
    ASSERT_EQ(posix_spawn(&pid, serverProgram, &actions, nullptr, arguments.data(), environ), 0);
    posix_spawn_file_actions_destroy(&actions);
    close(output[1]);
    FILE* line = fdopen(output[0], "r");
    const int ports = std::fscanf(line, "{\"http\":%d,\"ws\":%d}", &http, &sockets);
    std::fclose(line);
    ASSERT_EQ(ports, 2) << "The server did not start.";
    clock += 10;
}

std::string ServerProcess::post(const std::string& path, const std::string& body, bool* isBroken) {
    CURL* request = curl_easy_init();
    curl_easy_setopt(request, CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
    curl_easy_setopt(request, CURLOPT_COPYPOSTFIELDS, body.c_str());
    bool broke = false;
    std::string text = fetch(request, http, path, broke, nullptr);
    if (isBroken) *isBroken = broke;
    return text;
}

std::string ServerProcess::get(const std::string& path, const std::string& range, long* status) {
    CURL* request = curl_easy_init();
    if (!range.empty()) curl_easy_setopt(request, CURLOPT_RANGE, range.c_str());
    bool isBroken = false;
    return fetch(request, http, path, isBroken, status);
}

void ServerProcess::killAndRestart(const std::function<void()>& meanwhile) {
    kill(pid, SIGKILL);
    waitpid(pid, nullptr, 0);
    meanwhile();
    start();
}

void ServerProcess::halt() {
    kill(pid, SIGSTOP);
}

void ServerProcess::wake() {
    kill(pid, SIGCONT);
}

void ServerProcess::interrupt() {
    kill(pid, SIGINT);
}

int ServerProcess::terminate() {
    int status = 0;
    kill(pid, SIGTERM);
    waitpid(pid, &status, 0);
    pid = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
