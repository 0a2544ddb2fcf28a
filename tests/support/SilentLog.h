#pragma once

#include <string>

#include "engine/base/Log.h"

// As long as this object exists, nothing is written to the log.
struct SilentLog {
    SilentLog() {
        engine::setLogSink([](const std::string&) {});
    }
    ~SilentLog() { engine::setLogSink(nullptr); }
    SilentLog(const SilentLog&) = delete;
    SilentLog& operator=(const SilentLog&) = delete;
};
