#pragma once

#include "engine/base/Ref.h"

namespace engine {

// A member function of any object: remembered without its class, and called through that class again,
// wherever the object part stands in it. (A class may have `Node` as its second base.)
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
    using Plain = void (Ref::*)(Values...);  // only kept so, never called so

    template <class T>
    static void callAs(Ref* object, Plain function, Values... values) {
        (static_cast<T*>(object)->*reinterpret_cast<void (T::*)(Values...)>(function))(values...);
    }

    Plain function = nullptr;
    void (*caller)(Ref*, Plain, Values...) = nullptr;
};

}  // namespace engine
