#pragma once

#include "engine/base/Ref.h"

namespace engine {

// Who hears of a widget's events or feeds it. Most are screens, which may be gone before the widget is:
// one that counts its references is asked whether it still lives.
template <class T>
class Delegate {
public:
    Delegate() = default;
    Delegate(T* who) : who(who), alive(dynamic_cast<Ref*>(who)), counted(alive.get() != nullptr) {}

    T* get() const { return counted && !alive ? nullptr : who; }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return get(); }

private:
    T* who = nullptr;
    WeakPtr<Ref> alive;
    bool counted = false;
};

}  // namespace engine
