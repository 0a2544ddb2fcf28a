#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Callback.h"

namespace engine {

// Sends named messages to their observers: synchronously, in order of registration, nested to any depth.
//
// Observers are not kept alive, and destroyed observers are skipped. The object of a message is never
// dereferenced, because some messages pass a number or the address of a local variable instead (see
// `numberAsObject`).
class NotificationCenter {
public:
    static NotificationCenter* getInstance();

    template <class T, class U>
    void addObserver(T* target, void (U::*function)(Ref*), const std::string& name) {
        add(target, static_cast<void (T::*)(Ref*)>(function), name);
    }
    void removeObserver(Ref* target, const std::string& name);
    void removeAllObservers(Ref* target);
    void postNotification(const std::string& name, Ref* object = nullptr);

    // The number of living observers. Tests use it to find leaks.
    int observers() const;

private:
    struct Observer {
        WeakPtr<Ref> target;
        Method<Ref*> function;
        bool removed = false;
    };
    using Observers = std::vector<std::shared_ptr<Observer>>;

    void add(Ref* target, Method<Ref*>, const std::string& name);

    std::unordered_map<std::string, Observers> byName;
};

// Passes a small number as the object of a message. Never dereference the result.
inline Ref* numberAsObject(int number) {
    return reinterpret_cast<Ref*>(static_cast<intptr_t>(number));
}
inline int objectAsNumber(Ref* object) {
    return static_cast<int>(reinterpret_cast<intptr_t>(object));
}

inline void post(const std::string& name, Ref* object = nullptr) {
    NotificationCenter::getInstance()->postNotification(name, object);
}

}  // namespace engine
