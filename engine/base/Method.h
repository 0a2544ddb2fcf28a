#pragma once

#include "engine/base/Ref.h"

namespace engine {

// A pointer to a member function of any class derived from `Ref`. The class is not part of the type. `call`
// casts the object back to its class, so `Ref` does not have to be the first base class.
template <class... Values>
class Method {
public:
    Method() = default;
    Method(std::nullptr_t) {}
    template <class T>
    Method(void (T::*method)(Values...)) : function(reinterpret_cast<Plain>(method)), caller(&callAs<T>) {}

    explicit operator bool() const { return function != nullptr; }
    bool operator==(const Method&) const = default;
    void call(Ref* object, Values... values) const { caller(object, function, values...); }

private:
    using Plain = void (Ref::*)(Values...);  // for storage only; never called with this type

    template <class T>
    static void callAs(Ref* object, Plain function, Values... values) {
        (static_cast<T*>(object)->*reinterpret_cast<void (T::*)(Values...)>(function))(values...);
    }

    Plain function = nullptr;
    void (*caller)(Ref*, Plain, Values...) = nullptr;
};

}  // namespace engine
