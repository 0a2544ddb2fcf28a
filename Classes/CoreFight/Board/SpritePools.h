#pragma once

#include <array>

#include "Forward.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// A fragment of a broken gem.
class FragmentSprite : public Sprite {
public:
    static FragmentSprite* create();
    virtual void build(int colour);
    virtual void clearSelf();
    virtual Size getSize();
};

// The animation of a breaking gem. `build` starts it, and the sprite returns to its pool at the end.
class SuShiAnimeSprite : public Sprite {
public:
    static SuShiAnimeSprite* create();
    bool init() override;
    virtual void build(int kind);  // a `GemColour`, or 7 for an exploding gem
    virtual void clearSelf();
    void runActionDelete(float delay);

private:
    std::array<WeakPtr<Spine>, 10> animations;
};

// An object pool of fragments, filled by `build` before the battle. The caller of `getObject` owns one
// reference, and `destorySprite` takes it back. If `maxInUse` fragments are in use, `getObject` returns null.
class FragmentSpritePool {
public:
    static FragmentSpritePool* getInstance();
    virtual ~FragmentSpritePool() = default;

    void build();
    FragmentSprite* getObject();
    void destorySprite(FragmentSprite* sprite);
    void clear();

private:
    RefVector<FragmentSprite> waiting;
    int initialCount = 500;  // created by `build`
    int lowWater = 200;      // if fewer sprites are waiting, `growCount` more are created
    int growCount = 100;
    int keepMax = 800;  // if this many are waiting, sprites that come back are destroyed
    int maxInUse = 151;
    int inUse = 0;
};

// An object pool of breaking gems. It works like `FragmentSpritePool`, but has no limit.
class SuShiAnimeSpritePool {
public:
    static SuShiAnimeSpritePool* getInstance();
    virtual ~SuShiAnimeSpritePool() = default;

    void build();
    SuShiAnimeSprite* getObject();
    void destorySprite(SuShiAnimeSprite* sprite);
    void clear();

private:
    RefVector<SuShiAnimeSprite> waiting;
    int initialCount = 100, lowWater = 20, growCount = 50, keepMax = 200;
};
