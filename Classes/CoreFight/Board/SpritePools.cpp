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

struct Limits {
    int atStart;     // created by `build`
    size_t fewLeft;  // the pool grows if it has fewer sprites
    int growth;
    size_t most;  // sprites that come back to a full pool are destroyed
};
constexpr Limits fragments{.atStart = 500, .fewLeft = 200, .growth = 100, .most = 800};
constexpr Limits breakingGems{.atStart = 100, .fewLeft = 20, .growth = 50, .most = 200};
constexpr int mostFragmentsInUse = 151;

template <class T>
void add(RefVector<T>& pool, int count) {
    for (int i = 0; i < count; ++i) pool.pushBack(T::create());
}

// The caller owns one reference to the result.
template <class T>
T* take(RefVector<T>& pool, const Limits& limits) {
    if (pool.size() < limits.fewLeft) add(pool, limits.growth);
    T* sprite = pool.back();
    sprite->retain();
    pool.erase(pool.size() - 1);
    return sprite;
}

// Releases the caller's reference.
template <class T>
void giveBack(RefVector<T>& pool, const Limits& limits, T* sprite) {
    sprite->clearSelf();
    if (pool.size() < limits.most) pool.pushBack(sprite);
    sprite->release();
}

}  // namespace

FragmentSpritePool* FragmentSpritePool::getInstance() {
    static auto* pool = new FragmentSpritePool;
    return pool;
}

void FragmentSpritePool::build() {
    add(waiting, fragments.atStart);
}

FragmentSprite* FragmentSpritePool::getObject() {
    if (inUse >= mostFragmentsInUse) return nullptr;
    ++inUse;
    return take(waiting, fragments);
}

void FragmentSpritePool::destorySprite(FragmentSprite* sprite) {
    inUse = std::max(0, inUse - 1);  // `clear` does not wait for fragments that are still flying
    giveBack(waiting, fragments, sprite);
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
    add(waiting, breakingGems.atStart);
}

SuShiAnimeSprite* SuShiAnimeSpritePool::getObject() {
    return take(waiting, breakingGems);
}

void SuShiAnimeSpritePool::destorySprite(SuShiAnimeSprite* sprite) {
    giveBack(waiting, breakingGems, sprite);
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
    const int picture = static_cast<int>(Random::look(1, 5));  // 1 to 4
    setPicture(format("stone_%d_%d.png", colour, picture));
}

void FragmentSprite::clearSelf() {
    setVisible(false);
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
        Spine* skull = animations[Skull];
        const bool isOnSkull = skull && (part == SkullPart2 || part == SkullPart1);
        Node* parent = isOnSkull ? static_cast<Node*>(skull) : this;
        parent->addChild(spine);
    }
    clearSelf();
    return true;
}

void SuShiAnimeSprite::build(int kind) {
    if (kind < 0 || kind > static_cast<int>(Explosion)) return;
    clearSelf();
    auto play = [this](size_t part, const char* animation) {
        Spine* spine = animations[part];
        if (!spine) return;
        spine->setVisible(true);
        spine->setAnimation(0, animation, false);
    };
    const auto part = static_cast<size_t>(kind);
    play(part, part == Explosion ? "baozhu" : "animation");
    if (part == Skull) {
        play(SkullPart2, "animation");
        play(SkullPart1, "animation");
    }
    if (part == Explosion) AudioManager::getInstance()->PlaySound("battle_gem_bomb.mp3", true);
    runActionDelete(1);
}

void SuShiAnimeSprite::clearSelf() {
    for (Spine* spine : animations) {
        if (spine) spine->setVisible(false);
    }
}

void SuShiAnimeSprite::runActionDelete(float delay) {
    runAction(sequence(wait(delay + 0.1f), call([this] {
                           retain();  // for the pool
                           removeFromParent();
                           SuShiAnimeSpritePool::getInstance()->destorySprite(this);
                       })));
}
