#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// A reference-counted object. It starts with one reference, which belongs to its creator. `autorelease` gives
// up that reference at the end of the frame, so a function can create an object and return it without owning
// it. Only the main thread may use these objects.
//
// Use a `WeakPtr`, never a plain pointer, to remember a node, card or screen that you do not own.
class Ref {
public:
    Ref();
    Ref(const Ref&) : Ref() {}  // a copy has its own reference count
    Ref& operator=(const Ref&) { return *this; }
    virtual ~Ref();

    void retain() { ++references; }
    void release();
    Ref* autorelease();
    int getReferenceCount() const { return references; }  // for log lines only

    // The number of existing objects. Tests use it to find leaks.
    static int living();

private:
    template <class T>
    friend class WeakPtr;

    // Shared by an object and the weak pointers to it. It is freed after the last of them.
    struct Life {
        bool alive = true;
        int watchers = 0;
    };
    Life* watch();
    static void unwatch(Life*);

    int references = 1;
    Life* life = nullptr;
};

// A smart pointer that owns one reference.
template <class T>
class RefPtr {
public:
    RefPtr() = default;
    RefPtr(T* object) : object(object) {
        if (object) object->retain();
    }
    RefPtr(const RefPtr& other) : RefPtr(other.object) {}
    RefPtr(RefPtr&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    ~RefPtr() {
        if (object) object->release();
    }
    RefPtr& operator=(RefPtr other) noexcept {
        std::swap(object, other.object);
        return *this;
    }

    T* get() const { return object; }
    operator T*() const { return object; }
    T* operator->() const { return object; }

private:
    T* object = nullptr;
};

// Takes over the reference that a new object starts with.
template <class T>
RefPtr<T> owned(T* fresh) {
    RefPtr<T> holder = fresh;
    if (fresh) fresh->release();
    return holder;
}

// A weak pointer: it keeps nothing alive and becomes null when its object is destroyed.
template <class T>
class WeakPtr {
public:
    WeakPtr() = default;
    WeakPtr(std::nullptr_t) {}
    WeakPtr(T* object) : object(object), life(object ? static_cast<Ref*>(object)->watch() : nullptr) {}
    WeakPtr(const WeakPtr& other) : object(other.object), life(other.life) {
        if (life) ++life->watchers;
    }
    WeakPtr(WeakPtr&& other) noexcept
        : object(std::exchange(other.object, nullptr)), life(std::exchange(other.life, nullptr)) {}
    ~WeakPtr() {
        if (life) Ref::unwatch(life);
    }
    WeakPtr& operator=(WeakPtr other) noexcept {
        std::swap(object, other.object);
        std::swap(life, other.life);
        return *this;
    }

    T* get() const { return life && life->alive ? object : nullptr; }
    operator T*() const { return get(); }
    T* operator->() const { return get(); }

private:
    T* object = nullptr;
    Ref::Life* life = nullptr;
};

// A list that owns one reference to each of its objects. If the body of a loop can change the list, iterate
// over a copy.
template <class T>
class RefVector {
public:
    using iterator = typename std::vector<T*>::iterator;
    using const_iterator = typename std::vector<T*>::const_iterator;

    RefVector() = default;
    RefVector(const RefVector& other) : items(other.items) { retainAll(); }
    RefVector(RefVector&& other) noexcept : items(std::move(other.items)) { other.items.clear(); }
    ~RefVector() { clear(); }
    RefVector& operator=(RefVector other) noexcept {
        items.swap(other.items);
        return *this;
    }

    bool empty() const { return items.empty(); }
    size_t size() const { return items.size(); }
    T* operator[](size_t i) const { return items[i]; }
    T* at(size_t i) const { return i < items.size() ? items[i] : nullptr; }
    T* front() const { return items.front(); }
    T* back() const { return items.back(); }
    iterator begin() { return items.begin(); }
    iterator end() { return items.end(); }
    const_iterator begin() const { return items.begin(); }
    const_iterator end() const { return items.end(); }
    const std::vector<T*>& plain() const { return items; }

    void pushBack(T* item) {
        item->retain();
        items.push_back(item);
    }
    void insert(size_t at, T* item) {
        item->retain();
        items.insert(items.begin() + static_cast<std::ptrdiff_t>(std::min(at, items.size())), item);
    }
    bool contains(const T* item) const { return std::find(items.begin(), items.end(), item) != items.end(); }
    int indexOf(const T* item) const {
        auto found = std::find(items.begin(), items.end(), item);
        return found == items.end() ? -1 : static_cast<int>(found - items.begin());
    }
    // Removes the first occurrence of the object. Returns false if there is none.
    bool eraseObject(const T* item) {
        int i = indexOf(item);
        if (i >= 0) erase(static_cast<size_t>(i));
        return i >= 0;
    }
    void erase(size_t i) {
        T* item = items[i];
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
        item->release();
    }
    void clear() {
        std::vector<T*> old;
        old.swap(items);
        for (T* item : old) item->release();
    }

private:
    void retainAll() {
        for (T* item : items) item->retain();
    }
    std::vector<T*> items;
};

// Returns a new object that is destroyed at the end of the frame unless something owns it by then.
template <class T>
T* autoreleased(T* object) {
    object->autorelease();
    return object;
}

// Constructs and initialises an object and returns it autoreleased. Returns null if its `init` fails.
template <class T, class... Values>
T* make(Values&&... values) {
    T* object = new T;
    if (object->init(std::forward<Values>(values)...)) return autoreleased(object);
    object->release();
    return nullptr;
}

// A string that is sent as the object of a notification.
class TextObject : public Ref {
public:
    explicit TextObject(std::string text) : text(std::move(text)) {}
    static TextObject* create(std::string text) { return autoreleased(new TextObject(std::move(text))); }
    const std::string& getText() const { return text; }

private:
    std::string text;
};

// The references that are released at the end of the frame, when the director drains the pool.
class AutoreleasePool {
public:
    static void add(Ref*);
    static void drain();
};

}  // namespace engine
