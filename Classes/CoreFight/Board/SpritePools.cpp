/*
 * Recycles the sprites for flying fragments and breaking gems instead of creating one for each
 * use. `getObject` hands out a waiting sprite together with a reference, and `destorySprite` takes
 * that reference back, resets the sprite and keeps it only if the pool has room. Fragments are
 * also limited in how many are out at once, and beyond that `getObject` returns null. A breaking
 * gem started by `build` returns to its pool by itself.
 */
#include "CoreFight/Board/SpritePools.h"

#include "Numbers.h"
#include "Tools/AudioManager.h"
#include "Tools/PathTools.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// --- The pools

namespace {

template <class T>
void add(RefVector<T>& pool, int count) {
    for (int i = 0; i < count; ++i) pool.pushBack(T::create());
}

// The caller owns one reference to the result.
template <class T>
T* take(RefVector<T>& pool, int lowWater, int growCount) {
    // Growing comes first because `back` needs a sprite: `lowWater` and `growCount` must both be
    // at least 1.
    if (static_cast<int>(pool.size()) < lowWater) add(pool, growCount);
    T* sprite = pool.back();
    // Taken before `erase` drops the pool's reference, which may be the last one.
    sprite->retain();
    pool.erase(pool.size() - 1);
    return sprite;
}

// Releases the caller's reference.
template <class T>
void giveBack(RefVector<T>& pool, int keepMax, T* sprite) {
    sprite->clearSelf();
    // The pool takes its own reference before the caller's is released. If the pool is full, that
    // release may delete the sprite.
    if (static_cast<int>(pool.size()) < keepMax) pool.pushBack(sprite);
    sprite->release();
}

}  // namespace

FragmentSpritePool* FragmentSpritePool::getInstance() {
    static auto* pool = new FragmentSpritePool;
    return pool;
}

void FragmentSpritePool::build() {
    add(waiting, initialCount);
}

FragmentSprite* FragmentSpritePool::getObject() {
    if (inUse >= maxInUse) return nullptr;
    ++inUse;
    return take(waiting, lowWater, growCount);
}

void FragmentSpritePool::destorySprite(FragmentSprite* sprite) {
    // Without the lower bound, such a late return would make the count negative and let more than
    // `maxInUse` fragments out.
    inUse = std::max(0, inUse - 1);  // `clear` does not wait for fragments that are still flying
    giveBack(waiting, keepMax, sprite);
}

void FragmentSpritePool::clear() {
    waiting.clear();
    inUse = 0;
}

SuShiAnimeSpritePool* SuShiAnimeSpritePool::getInstance() {
    static auto* pool = new SuShiAnimeSpritePool;
    return pool;
}

void SuShiAnimeSpritePool::build() {
    add(waiting, initialCount);
}

SuShiAnimeSprite* SuShiAnimeSpritePool::getObject() {
    return take(waiting, lowWater, growCount);
}

void SuShiAnimeSpritePool::destorySprite(SuShiAnimeSprite* sprite) {
    giveBack(waiting, keepMax, sprite);
}

void SuShiAnimeSpritePool::clear() {
    waiting.clear();
}

// --- Fragments

FragmentSprite* FragmentSprite::create() {
    return make<FragmentSprite>();
}

void FragmentSprite::build(int colour) {
    setVisible(true);
    setOpacity(255);
    const int picture = static_cast<int>(Random::forEffects(1, 5));  // 1 to 4
    setPicture(format("stone_%d_%d.png", colour, picture));
}

void FragmentSprite::clearSelf() {
    setVisible(false);
    // Otherwise a reused fragment would go on with the actions of its last flight.
    stopAllActions();
    setPosition(0, 0);
}

Size FragmentSprite::getSize() {
    return getContentSize();
}

// --- Breaking gems

namespace {

// The first animations are those of the gem colours. A breaking attack gem consists of three.
enum Part : size_t { Skull = GemColour::Attack, Explosion, SkullPart2, SkullPart1 };
// The index is a gem colour or a `Part`, so the order of the names must match both.
constexpr std::array<const char*, 10> partNames{"lanse", "hongse",    "lvse",   "skeleton",  "huangse",
                                                "zise",  "kuloutou3", "baozhu", "kuloutou2", "kuloutou1"};

Spine* load(const char* name) {
    auto path = [name](const char* ending) {
        return PathTools::getInstance()->convertRealPath(std::string(name) + ending, PathKind::SpineAnime);
    };
    return Spine::create(path(".json"), path(".atlas"));
}

}  // namespace

SuShiAnimeSprite* SuShiAnimeSprite::create() {
    return make<SuShiAnimeSprite>();
}

bool SuShiAnimeSprite::init() {
    for (size_t part = 0; part < partNames.size(); ++part) {
        Spine* spine = load(partNames[part]);
        if (!spine) continue;
        animations[part] = spine;
        spine->setAnchorPoint({0.5f, 0.5f});
        // The skull has a lower index than its two parts, so it is already loaded when they look
        // for it. If it failed to load, they hang on this sprite instead.
        Spine* skull = animations[Skull];
        const bool isOnSkull = skull && (part == SkullPart2 || part == SkullPart1);
        Node* parent = isOnSkull ? static_cast<Node*>(skull) : this;
        parent->addChild(spine);
    }
    clearSelf();
    return true;
}

void SuShiAnimeSprite::build(int kind) {
    // The two skull parts cannot be started alone. A refused kind also schedules no return to the
    // pool.
    if (kind < 0 || kind > static_cast<int>(Explosion)) return;
    clearSelf();
    auto play = [this](size_t part, const char* animation) {
        Spine* spine = animations[part];
        if (!spine) return;
        spine->setVisible(true);
        spine->playOnce(animation);
    };
    const auto part = static_cast<size_t>(kind);
    play(part, part == Explosion ? "baozhu" : "animation");
    if (part == Skull) {
        play(SkullPart2, "animation");
        play(SkullPart1, "animation");
    }
    if (part == Explosion)
        AudioManager::getInstance()->PlaySound("battle_gem_bomb.mp3", /*unlessPlaying=*/true);
    runActionDelete(1);
}

void SuShiAnimeSprite::clearSelf() {
    for (Spine* spine : animations) {
        if (spine) spine->setVisible(false);
    }
}

void SuShiAnimeSprite::runActionDelete(float delay) {
    // `build` passes 1, so the sprite leaves the screen after 1.1 seconds.
    callAfter(delay + 0.1f, [this] {
        // Leaving the parent drops the parent's reference, so another is needed to keep the sprite
        // alive until `destorySprite` releases it.
        retain();  // for the pool
        removeFromParent();
        SuShiAnimeSpritePool::getInstance()->destorySprite(this);
    });
}
