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

std::mutex mutex;

std::function<void(const std::string&)>& sink() {
    static std::function<void(const std::string&)> function;
    return function;
}

void put(const std::string& line) {
    if (sink()) return sink()(line);
#ifdef __ANDROID__
    __android_log_write(ANDROID_LOG_DEBUG, "main", line.c_str());
#else
    std::fprintf(stderr, "%s\n", line.c_str());
#endif
}

}  // namespace

void log(const char* pattern, ...) {
    va_list values, again;
    va_start(values, pattern);
    va_copy(again, values);
    std::string text(static_cast<size_t>(std::max(0, std::vsnprintf(nullptr, 0, pattern, values))), '\0');
    std::vsnprintf(text.data(), text.size() + 1, pattern, again);
    va_end(again);
    va_end(values);

    std::lock_guard lock(mutex);
    size_t start = 0;
    do {
        size_t end = std::min(start + maxLineBytes, text.size());
        // Do not cut a character in half.
        while (end < text.size() && end > start + 1 && !beginsCharacter(text[end])) --end;
        put(text.substr(start, end - start));
        start = end;
    } while (start < text.size());
}

void setLogSink(std::function<void(const std::string&)> function) {
    std::lock_guard lock(mutex);
    sink() = std::move(function);
}

}  // namespace engine
