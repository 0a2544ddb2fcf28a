#include "CoreFight/Board/SushiSprite.h"

#include "CoreFight/Board/BoardRules.h"
#include "Parse/CGameData.h"
#include "Parse/RanSeedArray.h"
#include "Tools/AudioManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int lockTag = 199, hintTag = 999;
constexpr float wipeSeconds = 0.4f, newColourSeconds = 0.9f;
constexpr float landingSeconds = 0.18f;

std::string frameOf(int colour) {
    return format("stone_%d.png", colour);
}

}  // namespace

SushiSprite::SushiSprite() = default;
SushiSprite::~SushiSprite() = default;

SushiSprite* SushiSprite::create(int row, int col, int colour) {
    auto* gem = new SushiSprite;
    gem->autorelease();
    gem->row = row;
    gem->col = col;
    gem->initEffect();
    if (colour == board::none) colour = CGameData::getInstance()->ranSeedArray->getRanNum();
    gem->imgIndex = colour >= 0 && colour < GemColour::all ? colour : 0;
    gem->initWithPicture(frameOf(gem->imgIndex));
    return gem;
}

float SushiSprite::getContentWidth() {
    static const float width = [] {
        SpriteFrame* frame = findPicture(frameOf(0));
        return frame ? frame->getSize().width : 80.f;
    }();
    return width;
}

void SushiSprite::updateIMG() {
    setPicture(frameOf(imgIndex));
    if (!isLock) {
        removeChildByTag(lockTag);
    } else if (!getChildByTag(lockTag)) {
        Size size = getContentSize();
        addChild(ColorLayer::create({0, 0, 0, 150}, size.width, size.height), 0, lockTag);
    }
    ignoreCheck = false;  // a gem with a new picture takes part in runs again
}

// A new colour cancels the gem's removal, unless the removal has started or waits for the other device.
void SushiSprite::setImgIndex(int value) {
    if (value == imgIndex) return;
    imgIndex = value;
    isNeedRemove = isClearing || isHeld;
    displayMode = GemMode::Plain;
}

void SushiSprite::initEffect() {
    auto* grow = scaleBy(0.8f, 1.2f);
    auto* shrink = grow->reverse();
    pulseAction = sequence(grow, shrink, grow, shrink);
}

void SushiSprite::TipEffectcy() {
    TipStop();
    auto* copy = Sprite::create(frameOf(imgIndex));
    copy->setPosition(getContentSize().width / 2, getContentSize().height / 2);
    addChild(copy, 0, hintTag);
    copy->runAction(pulseAction);
}

void SushiSprite::TipStop() {
    removeChildByTag(hintTag);
}

// --- The landing

void SushiSprite::land() {
    secondsSinceLanding = 0;
    setAnimated(true);
}

void SushiSprite::animate(float seconds) {
    secondsSinceLanding += seconds;
    if (secondsSinceLanding >= landingSeconds) setAnimated(false);
}

// Squashes the gem that has just landed and lets it spring back once. Its lower edge stays in place.
void SushiSprite::visit(Renderer& renderer, const DrawState& parentState) {
    if (!isAnimated()) return Sprite::visit(renderer, parentState);
    constexpr float strongest = 0.14f;
    const float progress = secondsSinceLanding / landingSeconds;
    // Rises from 0 to 1 in a third of the time, and falls back to 0 more and more slowly.
    const float strength = 27 / 4.f * progress * (1 - progress) * (1 - progress);
    const float height = 1 - strongest * strength;
    const float lowerEdge = getPositionY() - getContentSize().height / 2;
    const Affine squash = placeAt({0, lowerEdge * (1 - height)}, 0, {1, height});
    Sprite::visit(renderer, {.transform = parentState.transform * squash, .tint = parentState.tint});
}

void SushiSprite::SetSushiSpriteCell(int cell) {
    if (cell < 0 || cell >= board::cells) {
        log("assertion: %s", "越界");  // out of range
        return;
    }
    row = board::rowOf(cell);
    col = board::colOf(cell);
}

// Shows the new colour below the old one, which is wiped away from the left. Both pictures remove themselves,
// even if the gem is cleared in the meantime.
void SushiSprite::ChangeBallEffectcy(int from, int to) {
    const auto* game = CGameData::getInstance();
    Node* layer = game->battleEffectNode;
    if (!layer) return;
    AudioManager::getInstance()->PlaySound("battle_gem_convert.mp3", /*unlessPlaying=*/true);
    Vec2 place = getPosition() + (game->effectOffset ? *game->effectOffset : Vec2());

    auto* fresh = Sprite::create(frameOf(to));
    fresh->setPosition(place);
    layer->addChild(fresh, 99);
    fresh->runAction(sequence(wait(newColourSeconds), removeSelf()));

    auto* old = Sprite::create(frameOf(from));
    old->setPosition(place);
    auto* cover = Sprite::create("transparent.png");
    float width = getContentSize().width;
    cover->setPosition(place - Vec2(width, 0));
    auto* clip = ClippingNode::create(cover);
    clip->setInverted(true);
    clip->setAlphaThreshold(0.1f);
    clip->addChild(old);
    layer->addChild(clip, 100);
    cover->runAction(moveBy(wipeSeconds, {width, 0}));
    clip->runAction(sequence(wait(wipeSeconds), removeSelf()));

    runAction(wait(newColourSeconds));  // the board waits while a gem has an action
}
