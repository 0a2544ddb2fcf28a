#include <numeric>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "NetWork/HelperPVP.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

// Finds runs of gems and clears them.

namespace {

constexpr float clearSeconds = 0.4f;
constexpr int combosForEvent = 4;  // the fourth run of a turn sets off skills

board::Colours coloursOf(SushiSprite** gems) {
    board::Colours colours{};
    for (size_t cell = 0; cell < colours.size(); ++cell) {
        SushiSprite* gem = gems[cell];
        colours[cell] = gem && !gem->getIgnoreCheck() ? gem->getImgIndex() : board::none;
    }
    return colours;
}

void appendRun(SushiSprite** gems, SushiSprite* gem, std::vector<int> (*run)(const board::Colours&, int),
               std::list<SushiSprite*>& out) {
    board::Colours colours = coloursOf(gems);
    colours[static_cast<size_t>(gem->getCellIndex())] = gem->getImgIndex();
    for (int cell : run(colours, gem->getCellIndex())) out.push_back(gems[cell]);
}

// Shows a streak of light that flies along a cleared line and off the screen.
void streak(Node* layer, const char* picture, Vec2 place, float scaleX, float scaleY, Vec2 distance) {
    auto* sprite = Sprite::create(picture);
    sprite->setPosition(place);
    layer->addChild(sprite, 10);
    sprite->runAction(sequence(scaleTo(0.3f, scaleX, scaleY), moveTo(0.6f, place + distance), removeSelf()));
}

}  // namespace

// Despite their names, `getColChain` returns the run along the row, and `getRowChain` the run along the
// column.
void PlayLayer::getColChain(SushiSprite* gem, std::list<SushiSprite*>& out) {
    appendRun(sushiMatrix, gem, board::runAlongRow, out);
}

void PlayLayer::getRowChain(SushiSprite* gem, std::list<SushiSprite*>& out) {
    appendRun(sushiMatrix, gem, board::runAlongColumn, out);
}

void PlayLayer::checkAndRemoveChain() {
    if (!SkillEffectManager::getInstance()->isMoveOver) {
        // The board waits for the end of an attack. In a duel, commands from the opponent's device wait, too.
        if (CGameData::getInstance()->isRealPvp) m_isTouchEnable = false;
        return;
    }
    for (int cell = 0; cell < board::cells; ++cell) {
        if (sushiMatrix[cell]) sushiMatrix[cell]->setIgnoreCheck(false);
    }
    auto earnExtraTurn = [this] {
        isTurnPass = false;
        ISLockSkill = false;
    };
    const board::Colours colours = coloursOf(sushiMatrix);
    for (int cell = 0; cell < board::cells; ++cell) {
        auto match = board::matchAt(colours, cell);
        if (!match) continue;
        if (match->isSure) {
            isSureSurge = true;
            earnExtraTurn();
        }
        std::vector<Vec2> places;
        for (int part : match->cells) places.push_back(sushiMatrix[part]->getPosition());
        matchCentre =
            std::accumulate(places.begin(), places.end(), Vec2()) / static_cast<float>(places.size());
        // The loop finds a match once from each of its cells. It counts only once, before its gems are
        // marked.
        if (!sushiMatrix[match->cells.back()]->getIsNeedRemove()) {
            ++comboCount;
            DisplayCommbo(places);
            if (comboCount == combosForEvent) isFourthComboDue = true;
        }
        if (match->cells.size() > 3) earnExtraTurn();
        for (int part : match->cells) markRemove(sushiMatrix[part]);
    }
    if (!awaitsSurges()) removeSushi();
}

bool PlayLayer::hasRun() const {
    const board::Colours colours = coloursOf(sushiMatrix);
    for (int cell = 0; cell < board::cells; ++cell) {
        if (board::matchAt(colours, cell)) return true;
    }
    return false;
}

void PlayLayer::markRemove(SushiSprite* gem) {
    if (gem->getIsNeedRemove() || gem->getIgnoreCheck()) return;
    gem->setIsNeedRemove(true);
    const DisplayMode mode = gem->getDisplayMode();
    if (mode == GemMode::Plain) return;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* other = sushiMatrix[cell];
        bool isInLine = mode == GemMode::ClearsColumn ? board::colOf(cell) == gem->getCol()
                                                      : board::rowOf(cell) == gem->getRow();
        if (!other || other == gem || !isInLine) continue;
        if (other->getDisplayMode() == GemMode::Plain) {
            other->setIsNeedRemove(true);
        } else {
            markRemove(other);
        }
    }
}

void PlayLayer::removeSushi() {
    isAnimating = true;
    tallyReduced = false;
    FightMessage tally;
    Node* anchor = nullptr;
    bool attackCleared = false, isEnergyDue = false, noneMarked = true, noneEmpty = true;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (!gem) {
            noneEmpty = false;
            continue;
        }
        if (!gem->getIsNeedRemove()) continue;
        noneMarked = false;
        if (gem->isClearing) continue;  // already counted

        GuankaManager::getInstance()->Pass_RemoveSuShi(gem);
        isNeedFill = true;
        if (gem->getImgIndex() == GemColour::Attack) attackCleared = true;
        if (gem->getDisplayMode() == GemMode::ClearsRow) explodeSpecialH(gem->getPosition());
        if (gem->getDisplayMode() == GemMode::ClearsColumn) explodeSpecialV(gem->getPosition());
        if (explodeSushi(gem, &tally)) isEnergyDue = true;
        if (!anchor) {
            anchor = Node::create();  // marks the position of the effects
            anchor->setPosition(gem->getPosition());
            effectAnchorPos = gem->getPosition();
        }
    }
    if (anchor) {
        removeSSSoundControl(attackCleared);
        if (!isNoviceBattle()) m_isTouchEnable = false;
    }
    if (isEnergyDue) {
        createFightData(&tally, anchor, tallyReduced);
    } else {
        SkillManage::getInstance()->isNoGainRemove = false;
    }
    isBoardSettled = noneMarked && noneEmpty;
    // This must come last, because skills that wait for this event unmark all gems whose removal has not
    // started.
    if (isFourthComboDue) {
        isFourthComboDue = false;
        setTriggerStage(BattleEvent::FourthCombo);
    }
}

bool PlayLayer::explodeSushi(SushiSprite* gem, FightMessage* tally) {
    const bool counts = gem->isCountable;
    if (counts) {
        ++tally->counts[static_cast<size_t>(gem->getImgIndex())];
        gem->isCountable = false;
        tallyReduced = tallyReduced || gem->isReducedTally;
    }
    gem->isClearing = true;
    // The gem vanishes in a flash. Its cell becomes free a little later, when the fragments have flown away.
    gem->runAction(sequence(call([this, gem] { BallEliminationEffects(gem); }),
                            together(scaleTo(0.1f, 1.15f), fadeOut(0.15f), wait(clearSeconds)),
                            call([this, gem] { actionEndCallback(gem); })));
    return counts;
}

void PlayLayer::BallEliminationEffects(SushiSprite* gem) {
    boomEffect(gem);
    constexpr int exploding = 7;
    SuShiAnimeSprite* breaking = SuShiAnimeSpritePool::getInstance()->getObject();
    breaking->build(gem->getIsExplode() ? exploding : gem->getImgIndex());
    breaking->setAnchorPoint({0.5f, 0.5f});
    breaking->setPosition(gem->getPosition() + boardOffset);
    effectNode->addChild(breaking, 10000000);
    breaking->autorelease();  // owned by the layer, which frees it at the end of the battle
}

void PlayLayer::actionEndCallback(Node* node) {
    auto* gem = static_cast<SushiSprite*>(node);
    tipWay.reset();
    tipTimer = 0;
    sushiMatrix[gem->getCellIndex()] = nullptr;
    pickSushi = nullptr;
    targetSushi = nullptr;
    gem->removeFromParent();
}

void PlayLayer::explodeSpecialH(Vec2 place) {
    float width = Director::getInstance()->getVisibleSize().width;
    streak(this, "colorHRight.png", place, 4, 0.7f, {-width, 0});
    streak(this, "colorHLeft.png", place, 4, 0.7f, {width, 0});
}

void PlayLayer::explodeSpecialV(Vec2 place) {
    float height = Director::getInstance()->getVisibleSize().height;
    streak(this, "colorVDown.png", place, 0.7f, 4, {0, -height});
    streak(this, "colorVUp.png", place, 0.7f, 4, {0, height});
}

void PlayLayer::removeSSSoundControl(bool attackCleared) {
    log("removeSSSoundControl %d", attackCleared);
    AudioManager::getInstance()->PlaySound(
        attackCleared ? "battle_skeleton_clear.mp3" : "battle_gem_clear.mp3", false);
}

bool PlayLayer::checkTableISOverLink() {
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(sushiMatrix);
    if (!ai->selectWays.empty()) return false;
    if (CGameData::getInstance()->isRealPvp && !CommandData::getInstance()->IsFreshTable) {
        HelperPVP::getInstance()->m_isFreshTable = true;
    }
    WashingUpAllSushiSprite(nullptr);
    return true;
}
