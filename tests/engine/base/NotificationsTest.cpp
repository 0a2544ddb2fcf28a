// Weak pointers and notifications, which must both survive the deletion of an object at any moment.
#include <gtest/gtest.h>

#include "engine/base/NotificationCenter.h"

using namespace engine;

namespace {

TEST(WeakPtr, IsNullAsSoonAsTheDestructorRuns) {
    struct Watched : Ref {
        explicit Watched(const WeakPtr<Watched>& pointer) : pointerToThis(pointer) {}
        ~Watched() override { EXPECT_EQ(pointerToThis.get(), nullptr); }
        const WeakPtr<Watched>& pointerToThis;
    };
    WeakPtr<Watched> weak;
    auto* object = new Watched(weak);
    weak = object;
    const WeakPtr<Watched> copy = weak;
    EXPECT_EQ(copy.get(), object);
    object->release();
    EXPECT_EQ(copy.get(), nullptr);
}

class NotificationsTest : public testing::Test {
protected:
    // Records the notifications that it receives. `then` is called while a notification is being handled.
    struct Listener : Ref {
        std::vector<Ref*> heard;
        std::function<void()> then;
        void hear(Ref* object) {
            heard.push_back(object);
            if (then) then();
        }
    };
    ~NotificationsTest() override {
        AutoreleasePool::drain();  // deletes the listeners
        EXPECT_EQ(center->observers(), 0) << "a deleted observer is removed";
    }

    void listen(Listener* listener) { center->addObserver(listener, &Listener::hear, "bell"); }

    NotificationCenter* center = NotificationCenter::getInstance();
};

TEST_F(NotificationsTest, ObserversMayChangeDuringANotification) {
    const RefPtr<Listener> first = autoreleased(new Listener);
    const RefPtr<Listener> second = autoreleased(new Listener);
    const RefPtr<Listener> late = autoreleased(new Listener);
    listen(first);
    listen(second);
    first->then = [&] {
        listen(late);                        // receives only the next notification
        center->removeAllObservers(second);  // receives no more notifications
        first->then = nullptr;               // must come last, because it deletes this function
    };
    center->postNotification("bell", numberAsObject(7));
    EXPECT_EQ(objectAsNumber(first->heard.at(0)), 7);
    EXPECT_TRUE(second->heard.empty());
    EXPECT_TRUE(late->heard.empty());
    center->postNotification("bell");
    EXPECT_EQ(first->heard.size(), 2u);
    EXPECT_EQ(late->heard.size(), 1u);
}

TEST_F(NotificationsTest, AnObserverMayBeDeletedWhileItIsNotified) {
    int calls = 0;
    auto* observer = new Listener;
    listen(observer);
    observer->then = [&calls, observer] {
        ++calls;
        observer->release();
    };
    center->postNotification("bell");
    center->postNotification("bell");
    EXPECT_EQ(calls, 1);
}

}  // namespace
