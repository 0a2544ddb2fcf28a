#pragma once

#include <array>

#include "Forward.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// A splinter of a gem.
class FragmentSprite : public Sprite {
public:
    static FragmentSprite* create();
    virtual void build(int colour);
    virtual void clearSelf();
    virtual Size getSize();
};

// A gem breaking: one animation for each kind, of which one plays. Kinds 0 to 6 are the colours, 7 a gem
// that explodes.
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

// Splinters, made before a battle and used again and again. `getObject` gives the caller a reference, or
// null when enough are flying; `destorySprite` takes it back.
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

// The same for breaking gems, without a limit.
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
