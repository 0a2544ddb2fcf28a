#include <algorithm>
#include <iterator>
#include <numeric>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

// Finds matches (three or more gems of one colour in a line) and clears their gems. Skills and challenge
// rooms mark gems themselves, and these are cleared in the same way.
//
// A gem is first marked (`getIsNeedRemove`). When its animation starts (`isClearing`), it gives energy or
// lets a card attack. When the animation ends, its cell becomes empty, and the next tick fills it
// (`isNeedFill`).

namespace {

board::Colours coloursOf(SushiSprite** gems) {
    board::Colours colours{};
    std::transform(gems, gems + board::cells, colours.begin(),
                   [](SushiSprite* gem) { return gem ? gem->getImgIndex() : board::none; });
    return colours;
}

void appendRun(SushiSprite** gems, SushiSprite* gem, std::vector<int> (*run)(const board::Colours&, int),
               std::list<SushiSprite*>& out) {
    for (int cell : run(coloursOf(gems), gem->getCellIndex())) out.push_back(gems[cell]);
}

// Shows a streak of light that flies along a cleared line and off the screen.
void streak(Node* layer, const char* picture, Vec2 place, Vec2 scale, Vec2 distance) {
    auto* sprite = Sprite::create(picture);
    sprite->setPosition(place);
    layer->addChild(sprite, 10);
    sprite->runAction(
        sequence(scaleTo(0.3f, scale.x, scale.y), moveTo(0.6f, place + distance), removeSelf()));
}

}  // namespace

// --- Finding matches

// Despite its name, returns the gems in the row of `gem`.
void PlayLayer::getColChain(SushiSprite* gem, std::list<SushiSprite*>& out) {
    appendRun(sushiMatrix, gem, board::runAlongRow, out);
}

// Despite its name, returns the gems in the column of `gem`.
void PlayLayer::getRowChain(SushiSprite* gem, std::list<SushiSprite*>& out) {
    appendRun(sushiMatrix, gem, board::runAlongColumn, out);
}

bool PlayLayer::hasMatch() const {
    const board::Colours colours = coloursOf(sushiMatrix);
    for (int cell = 0; cell < board::cells; ++cell) {
        if (board::matchAt(colours, cell)) return true;
    }
    return false;
}

void PlayLayer::checkAndRemoveChain() {
    const bool isCardAttacking = !SkillEffectManager::getInstance()->isMoveOver;
    if (isCardAttacking) {  // the board waits, and in a duel, the commands of the opponent's device wait, too
        if (CGameData::getInstance()->isRealPvp) m_isTouchEnable = false;
        return;
    }
    const board::Colours colours = coloursOf(sushiMatrix);
    for (int cell = 0; cell < board::cells; ++cell) {
        if (const auto match = board::matchAt(colours, cell)) markMatch(*match);
    }
    clearMarkedGems();
}

// Called once for each cell of a match. A match counts as a new combo if its last gem is not marked yet. So
// some shapes with two lines, such as a T, count twice.
void PlayLayer::markMatch(const board::Match& match) {
    constexpr int combosForEvent = 4;
    std::vector<Vec2> places;
    for (int cell : match.cells) places.push_back(sushiMatrix[cell]->getPosition());
    matchCentre = std::accumulate(places.begin(), places.end(), Vec2()) / static_cast<float>(places.size());
    const bool isNew = !sushiMatrix[match.cells.back()]->getIsNeedRemove();
    if (isNew) {
        ++comboCount;
        DisplayCommbo(places);
        if (comboCount == combosForEvent) isFourthComboDue = true;
    }
    if (match.isSure) isSureSurge = true;         // other matches cause a surge only by chance
    if (match.cells.size() > 3) earnExtraTurn();  // one extra turn, however often this is called
    for (int cell : match.cells) markRemove(sushiMatrix[cell]);
}

// Marks a gem to be cleared. A special gem clears its whole row or column.
void PlayLayer::markRemove(SushiSprite* gem) {
    if (gem->getIsNeedRemove()) return;
    gem->setIsNeedRemove(true);
    const DisplayMode mode = gem->getDisplayMode();
    if (mode == GemMode::Plain) return;
    for (int cell = 0; cell < board::cells; ++cell) {
        const bool isInLine = mode == GemMode::ClearsColumn ? board::colOf(cell) == gem->getCol()
                                                            : board::rowOf(cell) == gem->getRow();
        if (isInLine && sushiMatrix[cell]) markRemove(sushiMatrix[cell]);
    }
}

// --- Clearing gems

// Clears the marked gems now, or in the opponent's turn of a duel, when their device has reported which
// colours surge.
void PlayLayer::clearMarkedGems() {
    if (!waitForSurges()) removeSushi();
}

void PlayLayer::removeSushi() {
    isAnimating = true;  // lets `update` call the next tick as soon as no gem moves
    std::vector<SushiSprite*> gems;
    std::copy_if(sushiMatrix, sushiMatrix + board::cells, std::back_inserter(gems),
                 [](SushiSprite* gem) { return gem && gem->getIsNeedRemove() && !gem->isClearing; });
    isBoardSettled = std::all_of(sushiMatrix, sushiMatrix + board::cells,
                                 [](SushiSprite* gem) { return gem && !gem->getIsNeedRemove(); });
    if (gems.empty()) {
        // A skill that burns gems has found none. Otherwise, `createFightData` resets this.
        SkillManage::getInstance()->isNoGainRemove = false;
    } else {
        clearGems(gems);
    }
    // This must come last, because skills that wait for this event unmark all gems whose removal has not
    // started.
    if (isFourthComboDue) {
        isFourthComboDue = false;
        setTriggerStage(BattleEvent::FourthCombo);
    }
}

void PlayLayer::clearGems(const std::vector<SushiSprite*>& gems) {
    FightMessage tally;
    bool tallyReduced = false, hasAttackGem = false;
    for (SushiSprite* gem : gems) {
        GuankaManager::getInstance()->Pass_RemoveSuShi(gem);
        hasAttackGem = hasAttackGem || gem->getImgIndex() == GemColour::Attack;
        if (gem->isCountable) {
            ++tally.counts[static_cast<size_t>(gem->getImgIndex())];
            tallyReduced = tallyReduced || gem->isReducedTally;
        }
        explodeSushi(gem);
    }
    isNeedFill = true;
    waitForGems();
    removeSSSoundControl(hasAttackGem);
    effectAnchorPos = gems.front()->getPosition();  // for the announcement of an extra turn
    Node* anchor = Node::create();                  // the place where surges are announced
    anchor->setPosition(gems.front()->getPosition());
    createFightData(&tally, anchor, tallyReduced);
}

// The gem vanishes in a flash. Its cell becomes free a little later, when the fragments have flown away.
void PlayLayer::explodeSushi(SushiSprite* gem) {
    constexpr float clearSeconds = 0.4f;
    gem->isCountable = false;
    gem->isClearing = true;
    if (gem->getDisplayMode() == GemMode::ClearsRow) explodeSpecialH(gem->getPosition() + boardOffset);
    if (gem->getDisplayMode() == GemMode::ClearsColumn) explodeSpecialV(gem->getPosition() + boardOffset);
    gem->runAction(sequence(call([this, gem] { BallEliminationEffects(gem); }),
                            together(scaleTo(0.1f, 1.15f), fadeOut(0.15f), wait(clearSeconds)),
                            call([this, gem] { actionEndCallback(gem); })));
}

// Removes the gem. A hint or a touch that has started in the meantime may be about this gem, so both end.
void PlayLayer::actionEndCallback(Node* node) {
    auto* gem = static_cast<SushiSprite*>(node);
    sushiMatrix[gem->getCellIndex()] = nullptr;
    tipWay.reset();
    tipTimer = 0;
    pickSushi = nullptr;
    targetSushi = nullptr;
    gem->removeFromParent();
}

// --- The animation and the sound

void PlayLayer::BallEliminationEffects(SushiSprite* gem) {
    constexpr int exploding = 7;
    boomEffect(gem);
    SuShiAnimeSprite* breaking = SuShiAnimeSpritePool::getInstance()->getObject();
    breaking->build(gem->getIsExplode() ? exploding : gem->getImgIndex());
    breaking->setAnchorPoint({0.5f, 0.5f});
    breaking->setPosition(gem->getPosition() + boardOffset);
    effectNode->addChild(breaking, 10000000);
    breaking->autorelease();  // the layer owns it until its animation ends, and then it returns to the pool
}

void PlayLayer::explodeSpecialH(Vec2 place) {
    const float width = Director::getInstance()->getVisibleSize().width;
    streak(this, "colorHRight.png", place, {4, 0.7f}, {-width, 0});
    streak(this, "colorHLeft.png", place, {4, 0.7f}, {width, 0});
}

void PlayLayer::explodeSpecialV(Vec2 place) {
    const float height = Director::getInstance()->getVisibleSize().height;
    streak(this, "colorVDown.png", place, {0.7f, 4}, {0, -height});
    streak(this, "colorVUp.png", place, {0.7f, 4}, {0, height});
}

void PlayLayer::removeSSSoundControl(bool attackCleared) {
    log("removeSSSoundControl %d", attackCleared);
    AudioManager::getInstance()->PlaySound(attackCleared ? "battle_skeleton_clear.mp3"
                                                         : "battle_gem_clear.mp3");
}
