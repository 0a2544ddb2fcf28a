/*
 * Runs a scene frame by frame for tests of the user interface. The constructor points the file
 * search to a temporary folder, starts an empty scene and runs one frame; a test then writes files
 * there, moves a finger and runs more frames. To see what is drawn, it calls `record` first, which
 * makes a `Recorder` the director's renderer, and looks at the recorder after a step. The
 * director, the caches, the faults and the log are shared by the whole program, so the destructor
 * resets them for the next test.
 */
#pragma once

#include <SDL_image.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "TestFolder.h"
#include "engine/base/Faults.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

// Records what is drawn in the current frame.
class Recorder : public engine::Renderer {
public:
    void beginFrame() override { corners.clear(), boxes.clear(); }
    void endFrame() override {}
    void quads(std::span<const engine::Vertex> more, const engine::Material& material) override {
        corners.insert(corners.end(), more.begin(), more.end());
        materials.push_back(material);
    }
    // Triangles are not recorded, so a test sees only what is drawn as quads.
    void triangles(std::span<const engine::Vertex>, const engine::Material&) override {}
    // Boxes stay in the list after they are popped, so it holds them in the order in which they
    // were pushed.
    void pushClipBox(const engine::Rect& box) override { boxes.push_back(box); }
    void popClipBox() override {}
    // Runs only the content and never the other function, so the content is recorded as if nothing
    // were clipped.
    void clip(bool, float, const std::function<void()>&, const std::function<void()>& content) override {
        content();
    }

    std::vector<engine::Vertex> corners;
    std::vector<engine::Material> materials;
    std::vector<engine::Rect> boxes;
};

// A running scene with a temporary resource folder. The test can write files and touch the screen.
struct UiTest : testing::Test {
    UiTest() {
        std::filesystem::create_symlink("/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
                                        folder + "msyh.ttf");
        engine::Files::setResourceRoots({folder});
        engine::Files::setSearchPaths({});
        engine::Faults::clear();
        engine::setLogSink([](const std::string&) {});  // the tests check `Faults` instead
        scene = engine::Scene::create();
        engine::Director::getInstance()->runScene(scene);
        step();
    }

    ~UiTest() override {
        engine::Director::getInstance()->reset();
        engine::Director::getInstance()->setRenderer(nullptr);
        engine::Layouts::forget();
        engine::Spine::forget();
        engine::FrameCache::getInstance()->clear();
        engine::Faults::clear();
        engine::setLogSink(nullptr);
    }

    Recorder& record() {
        auto made = std::make_unique<Recorder>();
        // The reference is taken before the director becomes the owner. It is valid only as long
        // as the director keeps this renderer.
        Recorder& recorder = *made;
        engine::Director::getInstance()->setRenderer(std::move(made));
        return recorder;
    }

    void write(const std::string& name, const std::string& text) const { files.write(name, text); }
    void writePicture(const std::string& name, int width, int height) const {
        // A new surface is filled with zeros, so the picture is fully transparent. Only its size
        // matters.
        SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
        IMG_SavePNG(picture, (folder + name).c_str());
        SDL_FreeSurface(picture);
    }

    // Runs frames of a sixtieth of a second.
    static void step(int frames = 1) {
        for (int i = 0; i < frames; ++i) engine::Director::getInstance()->step(1.0f / 60);
    }
    // Each touch is followed by a frame, so a tap takes two frames and a drag to another place
    // takes three.
    static void finger(engine::TouchPhase phase, engine::Vec2 place) {
        engine::Input::touch(0, phase, place);
        step();
    }
    static void tap(engine::Vec2 place) { drag(place, place); }
    static void drag(engine::Vec2 from, engine::Vec2 to) {
        finger(engine::TouchPhase::Began, from);
        // The finger jumps to its goal in one move. A tap has no move at all, because both places
        // are equal.
        if (to != from) finger(engine::TouchPhase::Moved, to);
        finger(engine::TouchPhase::Ended, to);
    }

    static std::vector<std::string> faults() {
        std::vector<std::string> names;
        for (const auto& fault : engine::Faults::list()) names.push_back(fault.kind + " " + fault.name);
        return names;
    }

    // `folder` is made from `files`, so `files` must be declared first. The slash at its end lets
    // file names be appended directly.
    const TestFolder files;
    const std::string folder = files.path.string() + "/";
    engine::RefPtr<engine::Scene> scene;
};
