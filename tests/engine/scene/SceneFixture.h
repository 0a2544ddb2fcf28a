#pragma once

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

namespace engine {

using EventNames = std::vector<std::string>;

// Runs an empty scene frame by frame. The test fails if objects are still alive at its end.
class SceneTest : public testing::Test {
protected:
    SceneTest() : before(Ref::living()), scene(Scene::create()) { showScene(scene); }
    ~SceneTest() override {
        scene = nullptr;
        Director::getInstance()->reset();
        EXPECT_EQ(Ref::living(), before);
    }

    // Runs frames of a sixtieth of a second.
    static void frames(int count) {
        for (int i = 0; i < count; ++i) longFrame(1);
    }
    // Runs a single frame that takes longer, as on a slow phone.
    static void longFrame(int sixtieths) {
        Director::getInstance()->step(static_cast<float>(sixtieths) / 60);
    }
    // Replaces the running scene and runs the first frame of the next one.
    static void showScene(Scene* next) {
        Director::getInstance()->replaceScene(next);
        frames(1);
    }
    Node* add(Node* parent = nullptr, int z = 0) {
        Node* node = Node::create();
        (parent ? parent : scene.get())->addChild(node, z);
        return node;
    }
    EventNames takeEvents() { return std::exchange(events, {}); }
    // Returns an action that adds this word to `events`.
    Action* record(const std::string& word) {
        return call([this, word] { events.push_back(word); });
    }

    int before;
    RefPtr<Scene> scene;
    EventNames events;
};

}  // namespace engine
