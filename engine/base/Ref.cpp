#include "engine/base/Ref.h"

namespace engine {
namespace {

// Neither this number nor the reference counts are atomic: only the main thread may use `Ref` objects.
int livingObjects = 0;

std::vector<Ref*>& pool() {
    static auto* objects = new std::vector<Ref*>;
    return *objects;
}

}  // namespace

Ref::Ref() {
    ++livingObjects;
}

Ref::~Ref() {
    --livingObjects;
    if (!life) return;
    life->alive = false;
    unwatch(life);
}

int Ref::living() {
    return livingObjects;
}

void Ref::release() {
    if (--references != 0) return;
    // Weak pointers must be null before the destructors run. The high count prevents a second deletion, in
    // case a destructor calls something that takes and releases a reference.
    if (life) life->alive = false;
    references = 1 << 30;
    delete this;
}

Ref* Ref::autorelease() {
    AutoreleasePool::add(this);
    return this;
}

Ref::Life* Ref::watch() {
    // The object counts as a watcher until `~Ref`. Otherwise `life` would be deleted too early if the last
    // weak pointer to the object is one of its own members.
    if (!life) life = new Life{.watchers = 1};
    ++life->watchers;
    return life;
}

void Ref::unwatch(Life* life) {
    if (--life->watchers == 0) delete life;
}

void AutoreleasePool::add(Ref* object) {
    pool().push_back(object);
}

void AutoreleasePool::drain() {
    // The destructor of an object may add others to the pool.
    while (!pool().empty()) {
        std::vector<Ref*> objects;
        objects.swap(pool());
        for (Ref* object : objects) object->release();
    }
}

}  // namespace engine
