#pragma once

#include "engine/base/Method.h"

namespace engine {

// An object and the member function to call on it: `{this, &Handbook::UpDate}`. The function receives the
// sender. The callback does not own its target: after the target is destroyed, a call does nothing. During a
// call, the target stays alive.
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
