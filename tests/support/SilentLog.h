#pragma once

#include <string>

#include "engine/base/Log.h"

// Discards all log messages while this object exists.
struct SilentLog {
    SilentLog() {
        engine::setLogSink([](const std::string&) {});
    }
    ~SilentLog() { engine::setLogSink(nullptr); }
    SilentLog(const SilentLog&) = delete;
    SilentLog& operator=(const SilentLog&) = delete;
};
