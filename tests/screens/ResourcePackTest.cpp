// Checks the resource pack that the build has made: every layout and animation must find its pictures, texts
// must fit, and buttons must be easy to tap.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>
#include <vector>

#include "Pack.h"
#include "SilentLog.h"
#include "engine/base/Faults.h"
#include "engine/render/FrameCache.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"
#include "host/Finger.h"

using namespace engine;

namespace {

// A scene with access to the whole pack, including the sprite sheets for battles.
struct ResourcePackTest : testing::Test {
    ResourcePackTest() {
        Director::getInstance()->runScene(scene);
        for (const auto& file : filesIn("fightRES/", ".plist")) FrameCache::getInstance()->addSheet(file);
        step(1);
    }
    ~ResourcePackTest() override { FrameCache::getInstance()->clear(); }

    static void step(int frames) {
        for (int i = 0; i < frames; ++i) Director::getInstance()->step(1.0f / 60);
    }

    std::vector<std::string> filesIn(const std::string& folder, const std::string& ending) const {
        std::vector<std::string> list;
        for (const auto& file : pack.files) {
            if (file.find(folder) != std::string::npos && file.ends_with(ending)) list.push_back(file);
        }
        return list;
    }

    std::vector<std::string> layouts() const { return filesIn("", ".csb"); }

    // Returns the resources that were found to be missing or broken since the last call.
    static std::string takeFaults() {
        std::string all;
        for (const auto& fault : Faults::list())
            all += fault.kind + " " + fault.name + ", " + fault.where + "\n";
        Faults::clear();
        return all;
    }

    const SilentLog log;
    const Pack pack;
    const RefPtr<Scene> scene = Scene::create();
};

// With an outdated pack, the results of the other tests would be misleading.
TEST_F(ResourcePackTest, ThePackIsNotOlderThanItsSources) {
    const auto made = std::filesystem::last_write_time(projectFile("build/pack/.made"));
    for (const auto& source : std::filesystem::recursive_directory_iterator(projectFile("assets"))) {
        if (source.is_directory() || source.path().extension() == ".md") continue;
        ASSERT_LE(source.last_write_time(), made) << source.path() << " is newer: run tools/pack first";
    }
}

TEST_F(ResourcePackTest, EveryLayoutFindsItsResources) {
    ASSERT_GT(layouts().size(), 200u);
    for (const auto& file : layouts()) {
        Node* root = Layouts::load(file);
        scene->addChild(root);
        Timeline* timeline = Layouts::timeline(file);
        root->runAction(timeline);
        timeline->play(0, /*loop=*/true);
        step(2);
        root->removeFromParent();
        EXPECT_EQ(takeFaults(), "") << file;
    }
}

bool titleFits(Button* button) {
    if (button->getTitleText().empty()) return true;
    const Size title = button->getTitle()->getContentSize(), box = button->getContentSize();
    return title.width <= box.width && title.height <= box.height;
}

bool textFits(Text* text) {
    const Size box = text->getLabel()->getDimensions();
    const bool isLimited = box.width > 0 && box.height > 0;
    if (!isLimited) return true;
    text->getLabel()->setDimensions({box.width, 0});  // measures the height without a limit
    const float height = text->getLabel()->getContentSize().height;
    text->getLabel()->setDimensions(box);
    constexpr float tolerance = 1.05f;
    return height <= box.height * tolerance;
}

// Returns the names of the buttons and texts below `node` whose words are too large for their box.
std::string textsThatDoNotFit(Node* node) {
    std::string all;
    auto* button = dynamic_cast<Button*>(node);
    if (button && !titleFits(button)) all += button->getName() + " ";
    auto* text = dynamic_cast<Text*>(node);
    if (text && !textFits(text)) all += text->getName() + " ";
    for (Node* child : node->getChildren()) all += textsThatDoNotFit(child);
    return all;
}

TEST_F(ResourcePackTest, TextsFitIntoTheirBoxes) {
    for (const auto& file : layouts()) EXPECT_EQ(textsThatDoNotFit(Layouts::load(file)), "") << file;
}

// Returns the visible widgets of a type that react to touches.
template <class Kind>
std::vector<Kind*> touchableIn(Node* node) {
    std::vector<Kind*> found;
    if (!node->isVisible()) return found;
    auto* widget = dynamic_cast<Kind*>(node);
    if (widget && widget->isTouchEnabled()) found.push_back(widget);
    for (Node* child : node->getChildren()) {
        for (Kind* inside : touchableIn<Kind>(child)) found.push_back(inside);
    }
    return found;
}

TEST_F(ResourcePackTest, TouchableWidgetsAreLargeEnoughForAFinger) {
    constexpr float fingerSize = 80, roundingError = 0.1f;
    for (const auto& file : layouts()) {
        if (file.ends_with("/SkillLayer.csb")) continue;  // an editor for developers
        for (Widget* widget : touchableIn<Widget>(Layouts::load(file))) {
            const Size size = widget->getContentSize();
            const Vec2 diagonal =
                widget->convertToWorldSpace({size.width, size.height}) - widget->convertToWorldSpace({});
            EXPECT_GE(std::min(std::abs(diagonal.x), std::abs(diagonal.y)), fingerSize - roundingError)
                << file << " " << widget->getName();
        }
    }
}

// If a layout contains several buttons in the same place, the game shows only one of them, so any of them may
// react to the tap.
TEST_F(ResourcePackTest, OnlyAnotherButtonMayCoverAButton) {
    const Rect screen({}, Director::getInstance()->getVisibleSize());
    constexpr int framesUntilNextTap = 40;  // sooner, the game may ignore a second tap in the same place
    for (const auto& file : layouts()) {
        Node* root = Layouts::load(file);
        scene->addChild(root);
        step(framesUntilNextTap);
        const std::vector<Button*> buttons = touchableIn<Button>(root);
        int clicks = 0;
        for (Button* button : buttons) button->onClick([&](Ref*) { ++clicks; });
        for (Button* button : buttons) {
            const Vec2 middle = middleOf(button);
            if (!screen.contains(middle)) continue;  // the game moves this button into view later
            clicks = 0;
            Finger::flick({middle, middle});  // a tap
            step(1);
            EXPECT_EQ(clicks, 1) << file << " " << button->getName();
        }
        root->removeFromParent();
    }
}

TEST_F(ResourcePackTest, EveryAnimationPlaysToItsEnd) {
    auto skeletons = filesIn("SpineAnime/", ".json");
    ASSERT_GT(skeletons.size(), 200u);
    for (const auto& file : skeletons) {
        const std::string atlas = std::filesystem::path(file).replace_extension("atlas");
        auto skeleton = Skeleton::read(file, atlas);
        ASSERT_TRUE(skeleton) << file;
        EXPECT_FALSE(skeleton->animations.empty()) << file;
        for (const auto& [name, animation] : skeleton->animations) {
            Spine* spine = Spine::create(file, atlas);
            scene->addChild(spine);
            bool hasEnded = false;
            spine->setEndListener([&](int) { hasEnded = true; });
            spine->setAnimation(0, name, /*loop=*/false);
            step(static_cast<int>(animation.lastFrame) + 2);
            EXPECT_TRUE(hasEnded) << file << " " << name;
            spine->removeFromParent();
        }
        EXPECT_EQ(takeFaults(), "") << file;
    }
}

}  // namespace
