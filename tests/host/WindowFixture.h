#pragma once

#include <SDL.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ProjectFile.h"
#include "TestFolder.h"
#include "engine/draw/Label.h"
#include "engine/io/Files.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Application.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EditBox.h"
#include "host/Window.h"

// Records when the game goes to the background and returns.
struct TestApplication : engine::Application {
    void initGLContextAttrs() override {}
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override {
        events += "sleeps ";
        if (afterSleep) afterSleep();
    }
    void applicationWillEnterForeground() override {
        events += "wakes ";
        canScreenTurnOff = SDL_IsScreenSaverEnabled();
    }
    std::string events;
    std::function<void()> afterSleep;
    bool canScreenTurnOff = false;  // just before the game wakes up
};

// An invisible window with a text and a text field. The tests send it the events of SDL.
class WindowTest : public testing::Test {
protected:
    WindowTest() {
        // The graphics driver leaks memory when it is unloaded, so one context keeps it loaded.
        static const auto* driver = engine::Offscreen::create(8, 8).release();
        EXPECT_TRUE(driver);
        engine::Files::setResourceRoots({projectFile("build/pack/packaged")});
        window = std::make_unique<Window>("test");
        scene = engine::Scene::create();
        auto* label = engine::Label::create("Words", "title.ttf", 80);
        label->setPosition(600, 300);
        scene->addChild(label);
        box = engine::EditBox::create({400, 60});
        box->setPosition(400, 500);
        scene->addChild(box);
        engine::Director::getInstance()->runScene(scene);
    }
    ~WindowTest() override {
        engine::Director::getInstance()->reset();
        window = nullptr;
        engine::Files::setResourceRoots({});
    }

    // Runs the window's loop, and one step of the test in every third frame: an event takes up to one frame
    // to arrive, and its effect can be seen in the next one. There are no frames in the background, so a step
    // that sends the game there must also wake it up.
    void play(std::vector<std::function<void()>> steps) {
        constexpr int framesPerStep = 3;
        size_t next = 0;
        int frame = 0;
        auto* frames = new EveryFrame;
        frames->run = [&] {
            ++frame;
            if (frame % framesPerStep != 0) return;
            if (next == steps.size()) return engine::Director::getInstance()->end();
            steps[next++]();
        };
        scene->addChild(frames);
        frames->release();
        frames->scheduleUpdate();
        window->run();
        EXPECT_EQ(next, steps.size());
    }

    // Returns what the window shows, as a PNG file.
    std::string picture() const {
        const std::string file = folder.path / "window.png";
        EXPECT_TRUE(engine::Director::getInstance()->getRenderer()->savePicture(file));
        return contentOf(file);
    }

    static void push(Uint32 type) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
    }
    static void pushWindow(Uint8 change) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = change;
        SDL_PushEvent(&event);
    }
    static void pushKey(Uint32 type, SDL_Keycode key) {
        SDL_Event event{};
        event.type = type;
        event.key.keysym.sym = key;
        SDL_PushEvent(&event);
    }

    TestApplication game;
    std::unique_ptr<Window> window;
    engine::Scene* scene = nullptr;
    engine::EditBox* box = nullptr;

private:
    struct EveryFrame : engine::Node {
        std::function<void()> run;
        void update(float) override { run(); }
    };

    const TestFolder folder;
};
