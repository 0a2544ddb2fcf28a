#include <SDL_image.h>
#include <malloc.h>

#include <filesystem>
#include <fstream>

#include "Bench.h"
#include "engine/base/Ref.h"
#include "engine/io/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"
#include "host/TemporaryFolder.h"

using namespace engine;

namespace {

// A temporary folder with resources for a benchmark.
struct TestResources {
    TestResources() {
        resourceRoots = Files::getResourceRoots();
        auto rootsWithFolder = resourceRoots;
        rootsWithFolder.insert(rootsWithFolder.begin(), folder);
        Files::setResourceRoots(rootsWithFolder);
        std::filesystem::create_symlink("/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
                                        folder + "msyh.ttf");
    }
    ~TestResources() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
        Layouts::forget();
        Spine::forget();
        Files::setResourceRoots(resourceRoots);
    }
    void write(const std::string& name, const std::string& text) const {
        std::ofstream(folder + name) << text;
    }

    // Writes "burst.json" and its pictures. With twenty parts and three tracks for each of them, this
    // animation is as large as the effects in a battle.
    void writeAnimation() const {
        write("burst.atlas", R"({"picture": "burst.png", "frames": {"shard": [0, 0, 20, 10]}})");
        std::string parts, tracks;
        for (int i = 0; i < 20; ++i) {
            std::string name = "\"shard" + std::to_string(i) + "\"", comma = i ? "," : "";
            parts += comma + R"({"name": )" + name + R"(, "picture": "shard", "blend": "add"})";
            tracks +=
                comma + name + R"(: {"at": [[0, [0, 0]], [36, [90, 70], "out"]], "turn": [[0, 0], [36, 200]],
                                          "opacity": [[0, 0], [6, 255], [36, 0, "in"]]})";
        }
        write("burst.json", "{\"parts\": [" + parts + "], \"animations\": {\"animation\": {\"tracks\": {" +
                                tracks + "}}}}");
        SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 20, 10, 32, SDL_PIXELFORMAT_RGBA32);
        IMG_SavePNG(picture, (folder + "burst.png").c_str());
        SDL_FreeSurface(picture);
    }

    const TemporaryFolder temporary;
    const std::string folder = temporary.path.string() + "/";
    std::vector<std::string> resourceRoots;  // restored afterwards
};

}  // namespace

BENCH(SkeletonsAreShared) {
    TestResources resources;
    resources.writeAnimation();
    const std::string json = resources.folder + "burst.json", atlas = resources.folder + "burst.atlas";
    auto create = [&] {
        for (int i = 0; i < 1000; ++i) Spine::create(json, atlas);
        AutoreleasePool::drain();
    };
    auto parse = [&] {
        for (int i = 0; i < 10; ++i) Skeleton::read(json, atlas);
    };
    Bench::report("1000_skeletons_by_10_parsings", Bench::ratio(15, create, parse), 1);
}

BENCH(ScenesLeaveNothing) {
    TestResources resources;
    resources.writeAnimation();
    resources.write("screen.csb", R"({"size": [1334, 750], "nodes": [
        {"type": "panel", "name": "panel", "size": [1334, 750], "nodes": [
            {"type": "text", "name": "text", "text": "One"}, {"type": "button", "name": "button", "text": "Two"},
            {"type": "scroll view", "size": [100, 100], "nodes": [{"type": "check box"}]}]}],
        "tracks": {"button": {"turn": [[0, 0], [30, 90]]}}})");
    Director* director = Director::getInstance();
    director->setRenderer(makeBlankRenderer());
    auto openNextScene = [&] {
        Scene* scene = Scene::create();
        Node* screen = Layouts::load("screen.csb");
        scene->addChild(screen);
        Timeline* timeline = Layouts::timeline("screen.csb");
        screen->runAction(timeline);
        timeline->play(0, true);
        Spine* spine = Spine::create(resources.folder + "burst.json", resources.folder + "burst.atlas");
        scene->addChild(spine);
        spine->setAnimation(0, "animation", true);
        director->replaceScene(scene);
        for (int frame = 0; frame < 3; ++frame) director->step(1.0f / 60);
    };
    for (int i = 0; i < 20; ++i) openNextScene();  // fills the caches
    const int objectsBefore = Ref::living();
    const auto bytesBefore = static_cast<double>(mallinfo2().uordblks);
    for (int i = 0; i < 1000; ++i) openNextScene();
    Bench::report("refs_left_by_1000_scenes", Ref::living() - objectsBefore, 1);
    Bench::report("bytes_left_by_1000_scenes", static_cast<double>(mallinfo2().uordblks) - bytesBefore, 1024);
}
