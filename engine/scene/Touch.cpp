// The creation of listeners. See Finger.cpp for the delivery of touches.
#include "engine/scene/Touch.h"

namespace engine {

TouchListener* TouchListener::create() {
    return autoreleased(new TouchListener);
}

TouchListener* TouchListener::clone() const {
    return autoreleased(new TouchListener(*this));
}

AllTouchesListener* AllTouchesListener::create() {
    return autoreleased(new AllTouchesListener);
}

KeyListener* KeyListener::create() {
    return autoreleased(new KeyListener);
}

}  // namespace engine
