#include "engine/base/Ref.h"

namespace engine {
namespace {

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
    if (!life) life = new Life{.watchers = 1};  // the object itself, because its own members may watch it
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
