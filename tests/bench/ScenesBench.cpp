// Checks that animations are loaded only once, and that closed scenes leave nothing in memory.
#include <SDL_image.h>
#include <malloc.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "Bench.h"
#include "SavedFiles.h"
#include "engine/base/Format.h"
#include "engine/base/Ref.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"
#include "host/TemporaryFolder.h"

using namespace engine;

namespace {

// Writes an animation of twenty parts, each with three tracks. This is as large as the effects in a battle.
void writeAnimation(const std::string& folder) {
    constexpr int partCount = 20;
    constexpr const char* part = R"({"name": "shard%d", "picture": "shard", "blend": "add"})";
    constexpr const char* track = R"("shard%d": {
        "at": [[0, [0, 0]], [36, [90, 70], "out"]],
        "turn": [[0, 0], [36, 200]],
        "opacity": [[0, 0], [6, 255], [36, 0, "in"]]})";
    std::string parts, tracks;
    for (int i = 0; i < partCount; ++i) {
        const char* separator = i > 0 ? "," : "";
        parts += separator + format(part, i);
        tracks += separator + format(track, i);
    }
    std::ofstream(folder + "burst.json")
        << R"({"parts": [)" << parts << R"(], "animations": {"animation": {"tracks": {)" << tracks << "}}}}";
    std::ofstream(folder + "burst.atlas")
        << R"({"picture": "burst.png", "frames": {"shard": [0, 0, 20, 10]}})";
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 20, 10, 32, SDL_PIXELFORMAT_RGBA32);
    IMG_SavePNG(picture, (folder + "burst.png").c_str());
    SDL_FreeSurface(picture);
}

// Writes a layout with one widget of most types.
void writeLayout(const std::string& folder) {
    // The texts ask for the game's default font. Any font can take its place here.
    const std::string font = "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf";
    if (!std::filesystem::exists(font)) throw std::runtime_error(font + " is missing.");
    std::filesystem::create_symlink(font, folder + "msyh.ttf");
    std::ofstream(folder + "screen.csb") << R"({"size": [1334, 750], "nodes": [
        {"type": "panel", "name": "panel", "size": [1334, 750], "nodes": [
            {"type": "text", "name": "text", "text": "One"}, {"type": "button", "name": "button", "text": "Two"},
            {"type": "scroll view", "size": [100, 100], "nodes": [{"type": "check box"}]}]}],
        "tracks": {"button": {"turn": [[0, 0], [30, 90]]}}})";
}

// A temporary folder in which the game looks for its files first. Nothing is drawn.
struct TestResources {
    TestResources() {
        Director::getInstance()->setRenderer(makeBlankRenderer());
        std::vector<std::string> roots = savedFiles.resourceRoots;
        roots.insert(roots.begin(), folder);
        Files::setResourceRoots(roots);
        writeAnimation(folder);
        writeLayout(folder);
    }
    // Also unloads everything that was loaded from the folder.
    ~TestResources() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
        Layouts::forget();
        Spine::forget();
    }

    Spine* createAnimation() const { return Spine::create(json, atlas); }

    const SavedFiles savedFiles;
    const TemporaryFolder temporary;
    const std::string folder = temporary.path.string() + "/";
    const std::string json = folder + "burst.json", atlas = folder + "burst.atlas";
};

// Shows a new scene with a layout and an animation, both of which are running.
void openNextScene(const TestResources& resources) {
    Scene* scene = Scene::create();
    Node* screen = Layouts::load("screen.csb");
    scene->addChild(screen);
    Timeline* timeline = Layouts::timeline("screen.csb");
    screen->runAction(timeline);
    timeline->play(0, /*loop=*/true);
    Spine* spine = resources.createAnimation();
    scene->addChild(spine);
    spine->playForever("animation");
    Director::getInstance()->replaceScene(scene);
    for (int frame = 0; frame < 3; ++frame) Director::getInstance()->step(1.0f / 60);
}

}  // namespace

// Creating a thousand animations from files that are already loaded must take less time than reading these
// files ten times.
BENCH(SkeletonsAreShared) {
    constexpr int rounds = 15;
    const TestResources resources;
    const auto create = [&] {
        for (int i = 0; i < 1000; ++i) resources.createAnimation();
        AutoreleasePool::drain();
    };
    const auto parse = [&] {
        for (int i = 0; i < 10; ++i) Skeleton::read(resources.json, resources.atlas);
    };
    Bench::reportBelow("1000_skeletons_by_10_parsings", Bench::ratio(rounds, create, parse), 1);
}

BENCH(ScenesLeaveNothing) {
    const TestResources resources;
    for (int i = 0; i < 20; ++i) openNextScene(resources);  // fills the caches
    const int objectsBefore = Ref::living();
    const auto bytesBefore = static_cast<double>(mallinfo2().uordblks);
    for (int i = 0; i < 1000; ++i) openNextScene(resources);
    const double newBytes = static_cast<double>(mallinfo2().uordblks) - bytesBefore;
    Bench::reportBelow("refs_left_by_1000_scenes", Ref::living() - objectsBefore,
                       1);                                            // no object may be left
    Bench::reportBelow("bytes_left_by_1000_scenes", newBytes, 1024);  // less than one object per scene
}
