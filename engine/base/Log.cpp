// Writes log messages: to Android's system log, to the standard error output or to a function.
#include "engine/base/Log.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>

#include "engine/base/Utf8.h"

#ifdef __ANDROID__
#include <android/log.h>
#endif

namespace engine {
namespace {

constexpr size_t maxLineBytes = 1000;  // longer lines are split

std::mutex mutex;  // protects the sink, and keeps the parts of a long message together

// This is a function, not a global variable, because other global objects may log before the variables of
// this file exist.
std::function<void(const std::string&)>& sink() {
    static std::function<void(const std::string&)> function;
    return function;
}

void put(const std::string& line) {
    if (const auto& write = sink()) {
        write(line);
        return;
    }
#ifdef __ANDROID__
    __android_log_write(ANDROID_LOG_DEBUG, "main", line.c_str());
#else
    std::fprintf(stderr, "%s\n", line.c_str());
#endif
}

void putInParts(const std::string& message) {
    size_t start = 0;
    do {
        size_t end = std::min(start + maxLineBytes, message.size());
        // Do not split a character, but always advance, even if the text is invalid and no character starts
        // here.
        while (end < message.size() && end > start + 1 && !beginsCharacter(message[end])) --end;
        put(message.substr(start, end - start));
        start = end;
    } while (start < message.size());
}

}  // namespace

void log(const char* pattern, ...) {
    va_list values, again;
    va_start(values, pattern);
    va_copy(again, values);
    const int length = std::max(0, std::vsnprintf(nullptr, 0, pattern, values));  // negative after an error
    std::string message(static_cast<size_t>(length), '\0');
    std::vsnprintf(message.data(), message.size() + 1, pattern, again);
    va_end(again);
    va_end(values);

    std::lock_guard lock(mutex);
    putInParts(message);
}

// The function must not log anything itself, because the mutex is locked while it runs.
void setLogSink(std::function<void(const std::string&)> function) {
    std::lock_guard lock(mutex);
    sink() = std::move(function);
}

}  // namespace engine
