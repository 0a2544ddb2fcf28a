// Calls all observers of a notification. Observers are held weakly, so they can be destroyed without being
// removed first.
#include "engine/base/NotificationCenter.h"

#include <algorithm>

namespace engine {

NotificationCenter* NotificationCenter::getInstance() {
    static auto* center = new NotificationCenter;
    return center;
}

void NotificationCenter::add(Ref* target, Method<Ref*> function, const std::string& name) {
    Observers& observers = byName[name];
    const auto isDestroyed = [](const auto& observer) { return !observer->target.get(); };
    std::erase_if(observers, isDestroyed);
    observers.push_back(std::make_shared<Observer>(Observer{target, function}));
}

void NotificationCenter::removeObserver(Ref* target, const std::string& name) {
    auto found = byName.find(name);
    if (found == byName.end()) return;
    std::erase_if(found->second, [&](const auto& observer) {
        const Ref* observing = observer->target.get();
        const bool isDestroyed = !observing;
        if (!isDestroyed && observing != target) return false;
        observer->removed = true;  // `postNotification` may be looping over a copy of the list at the moment
        return true;
    });
}

void NotificationCenter::removeAllObservers(Ref* target) {
    for (auto& [name, observers] : byName) removeObserver(target, name);
}

void NotificationCenter::postNotification(const std::string& name, Ref* object) {
    auto found = byName.find(name);
    if (found == byName.end()) return;
    const Observers copy = found->second;  // an observer may add or remove others
    for (const auto& observer : copy) {
        if (observer->removed) continue;
        RefPtr<Ref> target = observer->target.get();
        if (target) observer->function.call(target, object);
    }
}

int NotificationCenter::observers() const {
    int count = 0;
    for (const auto& [name, observers] : byName) {
        count += static_cast<int>(std::count_if(observers.begin(), observers.end(),
                                                [](const auto& o) { return o->target.get() != nullptr; }));
    }
    return count;
}

}  // namespace engine
