#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "engine/base/Log.h"
#include "engine/net/LittleServer.h"
#include "engine/scene/Director.h"

// Runs the engine, which handles its requests and connections between two frames.
class NetTest : public testing::Test {
protected:
    NetTest() {
        // The game must ignore the proxy that many companies set for all programs. This proxy does not exist,
        // so using it would fail.
        setenv("http_proxy", "http://127.0.0.1:9", 1);
        engine::setLogSink([](const std::string&) {});
    }
    ~NetTest() override {
        engine::Director::getInstance()->reset();
        engine::setLogSink(nullptr);
    }

    // Runs frames until the condition is true. Returns false if that takes longer than a minute.
    template <class Condition>
    static bool until(Condition isTrue) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!isTrue()) {
            if (std::chrono::steady_clock::now() > end) return false;
            engine::Director::getInstance()->step(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
};
