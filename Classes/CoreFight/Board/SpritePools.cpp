#include "CoreFight/Board/SpritePools.h"

#include "Tools/AudioManager.h"
#include "Tools/PathTools.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr int attackKind = 6, explodingKind = 7;

// Takes an object from the pool, which grows first if few are left. The caller owns one reference.
template <class T>
T* take(RefVector<T>& waiting, size_t lowWater, int growCount) {
    if (waiting.size() < lowWater) {
        for (int i = 0; i < growCount; ++i) waiting.pushBack(T::create());
    }
    T* object = waiting.back();
    object->retain();
    waiting.erase(waiting.size() - 1);
    return object;
}

template <class T>
void giveBack(RefVector<T>& waiting, size_t keepMax, T* object) {
    object->clearSelf();
    if (waiting.size() < keepMax) waiting.pushBack(object);
    object->release();
}

}  // namespace

// --- Splinters

FragmentSprite* FragmentSprite::create() {
    return make<FragmentSprite>();
}

void FragmentSprite::build(int colour) {
    setVisible(true);
    setOpacity(255);
    setPicture(format("stone_%d_%d.png", colour, static_cast<int>(Random::look(1, 5))));
}

void FragmentSprite::clearSelf() {
    setVisible(false);
    stopAllActions();
    setPosition(0, 0);
}

Size FragmentSprite::getSize() {
    return getContentSize();
}

FragmentSpritePool* FragmentSpritePool::getInstance() {
    static auto* pool = new FragmentSpritePool;
    return pool;
}

void FragmentSpritePool::build() {
    initialCount = 500;
    growCount = 100;
    keepMax = 800;
    lowWater = 200;
    maxInUse = 150;
    for (int i = 0; i < initialCount; ++i) waiting.pushBack(FragmentSprite::create());
}

FragmentSprite* FragmentSpritePool::getObject() {
    if (inUse > maxInUse) return nullptr;
    ++inUse;
    if (keepMax == 0) build();
    return take(waiting, static_cast<size_t>(lowWater), growCount);
}

void FragmentSpritePool::destorySprite(FragmentSprite* sprite) {
    inUse = std::max(0, inUse - 1);
    giveBack(waiting, static_cast<size_t>(keepMax), sprite);
}

void FragmentSpritePool::clear() {
    waiting.clear();
    inUse = 0;
}

// --- Breaking gems

SuShiAnimeSprite* SuShiAnimeSprite::create() {
    return make<SuShiAnimeSprite>();
}

bool SuShiAnimeSprite::init() {
    static constexpr std::array<const char*, 10> names{"lanse",     "hongse",   "lvse",      "skeleton",
                                                       "huangse",   "zise",     "kuloutou3", "baozhu",
                                                       "kuloutou2", "kuloutou1"};
    constexpr size_t skull = 6;
    for (size_t i = 0; i < names.size(); ++i) {
        auto path = [&](const char* ending) {
            return PathTools::getInstance()->convertRealPath(std::string(names[i]) + ending,
                                                             PathKind::SpineAnime);
        };
        Spine* spine = Spine::create(path(".json"), path(".atlas"));
        if (!spine) continue;
        animations[i] = spine;
        spine->setAnchorPoint(middle);
        const bool isOnSkull = i > explodingKind && animations[skull];
        (isOnSkull ? static_cast<Node*>(animations[skull]) : this)->addChild(spine);
        spine->setVisible(!isOnSkull);
    }
    return true;
}

void SuShiAnimeSprite::build(int kind) {
    if (kind < 0 || kind > explodingKind) return;
    clearSelf();
    auto play = [this](size_t which, const char* animation) {
        Spine* spine = animations[which];
        if (!spine) return;
        spine->setVisible(true);
        spine->setAnimation(0, animation, false);
    };
    const auto first = static_cast<size_t>(kind);
    play(first, kind == explodingKind ? "baozhu" : "animation");
    if (kind == attackKind) {
        play(8, "animation");
        play(9, "animation");
    }
    if (kind == explodingKind) AudioManager::getInstance()->PlaySound("battle_gem_bomb.mp3", true);
    runActionDelete(animations[first] ? animations[first]->getTimeScale() : 1);
}

void SuShiAnimeSprite::clearSelf() {
    for (Spine* spine : animations) {
        if (spine) spine->setVisible(false);
    }
}

void SuShiAnimeSprite::runActionDelete(float delay) {
    runAction(sequence(wait(delay + 0.1f), call([this] {
                           retain();
                           removeFromParent();
                           SuShiAnimeSpritePool::getInstance()->destorySprite(this);
                       })));
}

SuShiAnimeSpritePool* SuShiAnimeSpritePool::getInstance() {
    static auto* pool = new SuShiAnimeSpritePool;
    return pool;
}

void SuShiAnimeSpritePool::build() {
    initialCount = 100;
    growCount = 50;
    keepMax = 200;
    lowWater = 20;
    for (int i = 0; i < initialCount; ++i) waiting.pushBack(SuShiAnimeSprite::create());
}

SuShiAnimeSprite* SuShiAnimeSpritePool::getObject() {
    if (keepMax == 0) build();
    return take(waiting, static_cast<size_t>(lowWater), growCount);
}

void SuShiAnimeSpritePool::destorySprite(SuShiAnimeSprite* sprite) {
    giveBack(waiting, static_cast<size_t>(keepMax), sprite);
}

void SuShiAnimeSpritePool::clear() {
    waiting.clear();
}
