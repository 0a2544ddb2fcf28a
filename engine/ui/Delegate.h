#pragma once

#include "engine/base/Ref.h"

namespace engine {

// A weak pointer to the delegate or data source of a widget. The interface T does not derive from `Ref`, but
// most classes that implement it do, for example screens. If such an object is destroyed before the widget,
// this pointer becomes null.
template <class T>
class Delegate {
public:
    Delegate() = default;
    Delegate(T* object) : object(object), ref(dynamic_cast<Ref*>(object)), isRef(ref.get() != nullptr) {}

    T* get() const {
        const bool isDestroyed = isRef && !ref;
        return isDestroyed ? nullptr : object;
    }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return get(); }

private:
    T* object = nullptr;
    WeakPtr<Ref> ref;  // `object` as a `Ref`; null if it is not one or has been destroyed
    bool isRef = false;
};

}  // namespace engine
