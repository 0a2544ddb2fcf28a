#pragma once

#include "Prelude.h"

// A reference to the object that receives the progress of a long task. Call `get` before each use: it returns
// null when the object has been deleted. This only works for reference-counted objects.
//
// Create and destroy receivers only on the main thread.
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
