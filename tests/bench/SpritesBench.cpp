// Measures how fast the engine handles 20,000 moving sprites. Drawing is compared with SDL, which draws them
// one by one, and the scene graph is compared with a plain loop that only calculates the positions.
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

constexpr int screenWidth = 1334, screenHeight = 750;
constexpr int spriteCount = 20000;
constexpr int framesPerRound = 4;

// The pictures of the sprites are in four square sheets, each divided into rows of cells.
constexpr int sheetCount = 4, sheetSize = 256, cellSize = 32, cellsPerRow = sheetSize / cellSize;
constexpr float spriteSize = 24;

struct Pose {
    float x, y, degrees;
};

// All sprites move and turn steadily.
Pose poseOf(int sprite, int frame) {
    const float seconds = float(frame) / 60;
    const float x = float(sprite * 37 % screenWidth), y = float(sprite * 101 % screenHeight);
    return {x + 20 * seconds, y + 10 * seconds, float(sprite % 360) + 90 * seconds};
}

// Each cell contains a disc with a soft edge. Each sheet has its own colour.
std::vector<uint8_t> sheetPixels(int sheet) {
    constexpr float radius = cellSize / 2.f;
    std::vector<uint8_t> pixels;
    for (int y = 0; y < sheetSize; ++y) {
        for (int x = 0; x < sheetSize; ++x) {
            const float distance = std::hypot(float(x % cellSize) - radius, float(y % cellSize) - radius);
            const auto alpha = static_cast<uint8_t>(std::clamp((radius - distance) * 64, 0.0f, 255.0f));
            for (int channel = 0; channel < 3; ++channel)
                pixels.push_back(static_cast<uint8_t>(channel == sheet % 3 ? 230 : 60 + 40 * sheet));
            pixels.push_back(alpha);
        }
    }
    return pixels;
}

// The picture of a sprite. Neighbouring sprites use different sheets, as on a real screen.
int sheetOf(int sprite) {
    return sprite % sheetCount;
}
int columnOf(int sprite) {
    return sprite / sheetCount % cellsPerRow;
}
int rowOf(int sprite) {
    return sprite / (sheetCount * cellsPerRow) % cellsPerRow;
}

// A scene that contains all sprites of this benchmark. Only one can exist at a time.
struct SpriteScene {
    explicit SpriteScene(std::unique_ptr<Renderer> renderer) {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(std::move(renderer));
        RefPtr<Scene> scene = Scene::create();
        std::array<Texture*, sheetCount> textures;
        for (int i = 0; i < sheetCount; ++i)
            textures[size_t(i)] = Texture::create(sheetSize, sheetSize, sheetPixels(i));
        for (int i = 0; i < spriteCount; ++i) {
            const Rect area(float(columnOf(i) * cellSize), float(rowOf(i) * cellSize), spriteSize,
                            spriteSize);
            auto* picture = new SpriteFrame("", textures[size_t(sheetOf(i))], area);
            picture->autorelease();
            Sprite* sprite = Sprite::createWithFrame(picture);
            scene->addChild(sprite);
            sprites.push_back(sprite);
        }
        Director::getInstance()->runScene(scene);
        Director::getInstance()->step(0);
    }
    ~SpriteScene() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
    }

    void step() {
        ++frame;
        for (int i = 0; i < spriteCount; ++i) {
            const Pose pose = poseOf(i, frame);
            sprites[size_t(i)]->setPosition(pose.x, pose.y);
            sprites[size_t(i)]->setRotation(pose.degrees);
        }
        Director::getInstance()->step(1.0f / 60);
    }

    std::vector<Sprite*> sprites;
    int frame = 0;
};

// Draws the sprites with the engine, in the graphics context that is current when this object is created.
// Other code may change the current context afterwards.
class EngineDrawing {
public:
    ~EngineDrawing() {
        useOwnContext();
        scene = nullptr;
    }
    void drawRound() {
        useOwnContext();
        for (int i = 0; i < framesPerRound; ++i) scene->step();
        glFinish();
    }

private:
    void useOwnContext() { SDL_GL_MakeCurrent(window, context); }

    SDL_Window* window = SDL_GL_GetCurrentWindow();
    SDL_GLContext context = SDL_GL_GetCurrentContext();
    std::unique_ptr<SpriteScene> scene = std::make_unique<SpriteScene>(makeGlesRenderer());
};

// Draws the same sprites with the renderer of SDL, which needs a separate draw call for each of them.
class SingleDraws {
public:
    SingleDraws() {
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
        window = SDL_CreateWindow("", 0, 0, screenWidth, screenHeight, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
        renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
        for (int i = 0; i < sheetCount; ++i) {
            auto& texture = textures[size_t(i)];
            texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, sheetSize,
                                        sheetSize);
            SDL_UpdateTexture(texture, nullptr, sheetPixels(i).data(), sheetSize * 4);
            SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
        }
    }
    ~SingleDraws() {
        SDL_DestroyRenderer(renderer);
        SDL_DestroyWindow(window);
    }
    SingleDraws(const SingleDraws&) = delete;
    SingleDraws& operator=(const SingleDraws&) = delete;

    void drawRound() {
        for (int i = 0; i < framesPerRound; ++i) drawFrame();
        glFinish();
    }

private:
    void drawFrame() {
        ++frame;
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        for (int i = 0; i < spriteCount; ++i) {
            const Pose pose = poseOf(i, frame);
            const SDL_Rect source{columnOf(i) * cellSize, rowOf(i) * cellSize, int(spriteSize),
                                  int(spriteSize)};
            const SDL_FRect target{pose.x - spriteSize / 2, screenHeight - pose.y - spriteSize / 2,
                                   spriteSize, spriteSize};
            SDL_RenderCopyExF(renderer, textures[size_t(sheetOf(i))], &source, &target, pose.degrees, nullptr,
                              SDL_FLIP_NONE);
        }
        SDL_RenderFlush(renderer);
    }

    SDL_Window* window;
    SDL_Renderer* renderer;
    std::array<SDL_Texture*, sheetCount> textures{};
    int frame = 0;
};

// Calculates only the corners of all sprites, without any scene. This is the least that the engine has to do.
class PlainLoop {
public:
    void calculateRound() {
        for (int i = 0; i < framesPerRound; ++i) calculateFrame();
    }

private:
    void calculateFrame() {
        ++frame;
        for (int i = 0; i < spriteCount; ++i) {
            const Pose pose = poseOf(i, frame);
            const float angle = -pose.degrees * std::numbers::pi_v<float> / 180;
            const float cosine = std::cos(angle) * spriteSize / 2, sine = std::sin(angle) * spriteSize / 2;
            // The rectangle of the picture, in fractions of the sheet's size.
            const float left = float(columnOf(i) * cellSize) / sheetSize,
                        right = left + spriteSize / sheetSize;
            const float top = float(rowOf(i) * cellSize) / sheetSize, bottom = top + spriteSize / sheetSize;
            Vertex* out = &corners[size_t(i) * 4];
            out[0] = {{pose.x - cosine + sine, pose.y - sine - cosine}, {}, {left, bottom}};
            out[1] = {{pose.x + cosine + sine, pose.y + sine - cosine}, {}, {right, bottom}};
            out[2] = {{pose.x - cosine - sine, pose.y - sine + cosine}, {}, {left, top}};
            out[3] = {{pose.x + cosine - sine, pose.y + sine + cosine}, {}, {right, top}};
        }
        // Keeps the compiler from removing the loop, whose result is never used.
        asm volatile("" : : "r"(corners.data()) : "memory");
    }

    std::vector<Vertex> corners = std::vector<Vertex>(spriteCount * 4);
    int frame = 0;
};

}  // namespace

BENCH(Sprites) {
    const auto screen = Offscreen::create(screenWidth, screenHeight);
    if (!screen) return Bench::skip("this computer has no graphics");
    EngineDrawing engine;
    SingleDraws single;  // must come second, because it changes the current graphics context
    constexpr int rounds = 9;
    const double speedUp = Bench::ratio(rounds, [&] { single.drawRound(); }, [&] { engine.drawRound(); });
    Bench::reportAtLeast("speed_up_over_single_draws", speedUp, 1.5);
}

BENCH(SpritesWithoutPictures) {
    SpriteScene scene(makeBlankRenderer());
    PlainLoop loop;
    const auto updateScene = [&] {
        for (int i = 0; i < framesPerRound; ++i) scene.step();
    };
    constexpr int rounds = 31;
    const double slowDown = Bench::ratio(rounds, updateScene, [&] { loop.calculateRound(); });
    Bench::reportBelow("slow_down_against_plain_loop", slowDown, 4);
}
