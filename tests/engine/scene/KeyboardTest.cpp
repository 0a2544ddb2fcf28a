// Keys, which all listeners receive, and typed text, which only the active text field receives.
#include "SceneFixture.h"

namespace engine {
namespace {

class KeyboardTest : public SceneTest {};

TEST_F(KeyboardTest, KeysReachAllListeners) {
    for (const std::string name : {"low ", "top "}) {
        auto* keys = KeyListener::create();
        keys->onKeyReleased = [this, name](int key, Event*) { events.push_back(name + std::to_string(key)); };
        // Each node is added in front of the one before, so "top " gets the key first. It does not
        // keep the key from "low ".
        add()->addListener(keys);
    }
    Input::key(KeyListener::backKey);
    frames(1);
    const std::string key = std::to_string(KeyListener::backKey);
    EXPECT_EQ(takeEvents(), EventNames({"top " + key, "low " + key}));
}

TEST_F(KeyboardTest, TextReachesOnlyTheActiveField) {
    Node* field = add();
    Input::text("nobody reads this");
    // This frame uses up the text while there is no reader, so the reader that is set next does
    // not receive it late.
    frames(1);
    Input::setTextReader(field, [this](const std::string& typed) { events.push_back(typed); });
    Input::text("name");
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"name"}));
    field->removeFromParent();
    // The reader belongs to the field and is gone once the field has been removed.
    frames(1);
    EXPECT_FALSE(Input::hasTextReader());
}

}  // namespace
}  // namespace engine
