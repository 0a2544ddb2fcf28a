// Counts the references to objects, deletes objects that have none left, and resets the weak pointers to
// them.
#include "engine/base/Ref.h"

namespace engine {
namespace {

// Neither this number nor the reference counts are atomic: only the main thread may use `Ref` objects.
int livingObjects = 0;

constexpr int duringDestruction = 1 << 30;  // the reference count of an object whose destructors are running

// Never deleted, because global objects may still release others when the program ends.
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
    if (life) life->alive = false;  // weak pointers are null before the destructors run
    // Destructors may call functions that retain and release this object. That must not delete it again.
    references = duringDestruction;
    delete this;
}

Ref* Ref::autorelease() {
    AutoreleasePool::add(this);
    return this;
}

Ref::Life* Ref::watch() {
    // The object itself counts as a watcher until `~Ref`. Otherwise, `life` would be deleted too early if the
    // last weak pointer to the object is one of its own members.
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
