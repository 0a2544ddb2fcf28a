#pragma once

#include "engine/base/NotificationCenter.h"

// Hears one message.
struct Ear : engine::Ref {
    Ear() = default;
    explicit Ear(const char* message) {
        engine::NotificationCenter::getInstance()->addObserver(this, &Ear::hear, message);
    }
    void hear(engine::Ref*) { ++heard; }
    int heard = 0;
};
