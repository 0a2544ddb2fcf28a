#include <GLES2/gl2.h>
#include <SDL.h>

#include <array>
#include <cmath>
#include <memory>
#include <numbers>
#include <vector>

#include "Bench.h"
#include "engine/draw/Sprite.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

constexpr int sprites = 20000, sheets = 4, sheetEdge = 256, cell = 32;
constexpr float edge = 24;
constexpr int frames = 4;  // of one round

// Where sprite i is in frame n: all of them wander and turn.
struct Pose {
    float x, y, degrees;
};

Pose poseOf(int i, int n) {
    float t = float(n) / 60;
    float x = float(i * 37 % 1334), y = float(i * 101 % 750);
    return {x + 20 * t, y + 10 * t, float(i % 360) + 90 * t};
}

// Round spots, soft at their edges, another colour in each sheet.
std::vector<uint8_t> sheetPixels(int sheet) {
    std::vector<uint8_t> pixels;
    for (int y = 0; y < sheetEdge; ++y) {
        for (int x = 0; x < sheetEdge; ++x) {
            float away = std::hypot(float(x % cell - cell / 2), float(y % cell - cell / 2));
            auto alpha = static_cast<uint8_t>(std::clamp((float(cell) / 2 - away) * 64, 0.0f, 255.0f));
            for (int c = 0; c < 3; ++c)
                pixels.push_back(static_cast<uint8_t>(c == sheet % 3 ? 230 : 60 + 40 * sheet));
            pixels.push_back(alpha);
        }
    }
    return pixels;
}

// Which part of its sheet a sprite shows.
int column(int i) {
    return i / sheets % (sheetEdge / cell);
}
int row(int i) {
    return i / 32 % (sheetEdge / cell);
}

// The scene: neighbours come from different sheets, as on a real screen.
struct Crowd {
    Crowd() {
        Director::getInstance()->reset();
        RefPtr<Scene> scene = Scene::create();
        std::array<Texture*, sheets> textures;
        for (int i = 0; i < sheets; ++i)
            textures[size_t(i)] = Texture::create(sheetEdge, sheetEdge, sheetPixels(i));
        for (int i = 0; i < sprites; ++i) {
            Rect part(float(column(i) * cell), float(row(i) * cell), edge, edge);
            auto* frame = new SpriteFrame("", textures[size_t(i % sheets)], part);
            frame->autorelease();
            Sprite* sprite = Sprite::createWithFrame(frame);
            scene->addChild(sprite);
            all.push_back(sprite);
        }
        Director::getInstance()->runScene(scene);
        Director::getInstance()->step(0);
    }
    ~Crowd() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
    }

    void step() {
        ++frame;
        for (int i = 0; i < sprites; ++i) {
            Pose pose = poseOf(i, frame);
            all[size_t(i)]->setPosition(pose.x, pose.y);
            all[size_t(i)]->setRotation(pose.degrees);
        }
        Director::getInstance()->step(1.0f / 60);
    }

    std::vector<Sprite*> all;
    int frame = 0;
};

// The engine on the present screen.
class Engine {
public:
    Engine() : window(SDL_GL_GetCurrentWindow()), context(SDL_GL_GetCurrentContext()) {
        Director::getInstance()->setRenderer(makeGlesRenderer());
        crowd = std::make_unique<Crowd>();
    }
    void round() {
        SDL_GL_MakeCurrent(window, context);
        for (int i = 0; i < frames; ++i) crowd->step();
        glFinish();
    }

private:
    SDL_Window* window;
    SDL_GLContext context;
    std::unique_ptr<Crowd> crowd;
};

// The same pictures through the window library's own renderer, one call for each.
class SingleDraws {
public:
    SingleDraws() {
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
        window = SDL_CreateWindow("", 0, 0, 1334, 750, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
        renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
        for (int i = 0; i < sheets; ++i) {
            auto& texture = textures[size_t(i)];
            texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, sheetEdge,
                                        sheetEdge);
            SDL_UpdateTexture(texture, nullptr, sheetPixels(i).data(), sheetEdge * 4);
            SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
        }
    }
    ~SingleDraws() {
        SDL_DestroyRenderer(renderer);
        SDL_DestroyWindow(window);
    }
    SingleDraws(const SingleDraws&) = delete;
    SingleDraws& operator=(const SingleDraws&) = delete;

    void round() {
        for (int i = 0; i < frames; ++i) drawFrame();
        glFinish();
    }

private:
    void drawFrame() {
        ++frame;
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        for (int i = 0; i < sprites; ++i) {
            Pose pose = poseOf(i, frame);
            SDL_Rect part{column(i) * cell, row(i) * cell, int(edge), int(edge)};
            SDL_FRect place{pose.x - edge / 2, 750 - pose.y - edge / 2, edge, edge};
            SDL_RenderCopyExF(renderer, textures[size_t(i % sheets)], &part, &place, pose.degrees, nullptr,
                              SDL_FLIP_NONE);
        }
        SDL_RenderFlush(renderer);
    }

    SDL_Window* window;
    SDL_Renderer* renderer;
    std::array<SDL_Texture*, sheets> textures{};
    int frame = 0;
};

// The least that has to be done: the same corners, written one after the other.
class PlainLoop {
public:
    void round() {
        for (int i = 0; i < frames; ++i) writeFrame();
    }

private:
    void writeFrame() {
        ++frame;
        for (int i = 0; i < sprites; ++i) {
            Pose pose = poseOf(i, frame);
            float angle = -pose.degrees * std::numbers::pi_v<float> / 180;
            float cosine = std::cos(angle) * edge / 2, sine = std::sin(angle) * edge / 2;
            float left = float(column(i) * cell) / sheetEdge, top = float(row(i) * cell) / sheetEdge;
            float right = left + edge / sheetEdge, bottom = top + edge / sheetEdge;
            Vertex* out = &corners[size_t(i) * 4];
            out[0] = {{pose.x - cosine + sine, pose.y - sine - cosine}, {}, {left, bottom}};
            out[1] = {{pose.x + cosine + sine, pose.y + sine - cosine}, {}, {right, bottom}};
            out[2] = {{pose.x - cosine - sine, pose.y - sine + cosine}, {}, {left, top}};
            out[3] = {{pose.x + cosine - sine, pose.y + sine + cosine}, {}, {right, top}};
        }
        // Nobody reads them: write them all the same.
        asm volatile("" : : "r"(corners.data()) : "memory");
    }

    std::vector<Vertex> corners = std::vector<Vertex>(sprites * 4);
    int frame = 0;
};

}  // namespace

BENCH(Sprites) {
    auto screen = Offscreen::create(1334, 750);
    double faster = 0;  // where nothing can be drawn
    if (screen) {
        Engine engine;
        SingleDraws single;
        faster = Bench::ratio(9, [&] { single.round(); }, [&] { engine.round(); });
    }
    Bench::reportAtLeast("sprites_per_single_draws", faster, 1.5);
}

BENCH(SpritesWithoutPictures) {
    Director::getInstance()->setRenderer(makeBlankRenderer());
    Crowd crowd;
    PlainLoop loop;
    auto scene = [&] {
        for (int i = 0; i < frames; ++i) crowd.step();
    };
    Bench::report("scene_per_plain_loop", Bench::ratio(31, scene, [&] { loop.round(); }), 4);
}
