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

// The animation of a breaking gem. Kinds 0 to 6 are the gem colours, 7 is an exploding gem.
class SuShiAnimeSprite : public Sprite {
public:
    static SuShiAnimeSprite* create();
    bool init() override;
    virtual void build(int kind);
    virtual void clearSelf();
    void runActionDelete(float delay);

private:
    std::array<WeakPtr<Spine>, 10> animations;
};

// An object pool of fragments, filled before the battle. The caller of `getObject` owns one reference and
// returns it with `destorySprite`. If too many fragments are in use, `getObject` returns null.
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
    int initialCount = 0, growCount = 0, keepMax = 0, lowWater = 0, maxInUse = 0, inUse = 0;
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
    int initialCount = 0, growCount = 0, keepMax = 0, lowWater = 0;
};
