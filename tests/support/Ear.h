#pragma once

#include "engine/base/NotificationCenter.h"

// Counts how often a message is posted.
struct Ear : engine::Ref {
    Ear() = default;
    explicit Ear(const char* message) {
        engine::NotificationCenter::getInstance()->addObserver(this, &Ear::hear, message);
    }
    void hear(engine::Ref*) { ++heard; }
    int heard = 0;
};
