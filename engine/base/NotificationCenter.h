#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Callback.h"

namespace engine {

// Messages by name, delivered at once and in order of registration, nested to any depth.
//
// Nothing is held here: a destroyed observer is forgotten, and the object that goes with a message is
// passed on as it came, never read. Some objects are no objects at all but a number or the address of a
// value on the poster's stack.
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

    // Observers alive now: what a test compares before and after.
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

// A small number carried where a message has its object. It is never dereferenced.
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
