#pragma once

#include "engine/base/Method.h"

namespace engine {

// A target and its member function that takes the sender: `{this, &Handbook::UpDate}`. The target is held
// weakly: once it is destroyed, a call does nothing. Callback targets stay alive during the call.
class Callback {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <class T, class U>
    Callback(T* target, void (U::*function)(Ref*))
        : target(target), function(static_cast<void (T::*)(Ref*)>(function)) {}

    explicit operator bool() const { return target.get() && function; }
    void operator()(Ref* sender = nullptr) const {
        RefPtr<Ref> object(target.get());
        if (object && function) function.call(object, sender);
    }
    Ref* getTarget() const { return target.get(); }

private:
    WeakPtr<Ref> target;
    Method<Ref*> function;
};

}  // namespace engine
