#pragma once

#include "Prelude.h"

// Whoever is told how a long job goes on: asked for before each call, and null once it is gone.
// Made and given up on the main thread only.
template <class T>
class Receiver {
public:
    Receiver(T* object = nullptr)
        : object(object), counted(dynamic_cast<Ref*>(object)), isCounted(counted.get()) {}

    T* get() const { return isCounted && !counted.get() ? nullptr : object; }

private:
    T* object;
    WeakPtr<Ref> counted;
    bool isCounted;
};
