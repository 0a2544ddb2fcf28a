#include <algorithm>
#include <array>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

// The eight stages of a round (`BattleStage`). After each tick on a settled board, the function of the
// current stage runs (`step...`) and decides whether the next stage starts.
//
// The functions share three flags:
// - `stageEntryPending`: the first step of the stage still has to run. It runs with a delay and then sets the
// flag again,
//   for the next stage.
// - `isActionOver`: the side has swapped gems or cast a skill.
// - `isTurnPass`: that action ends the turn. A run of four gems resets it, which earns an extra turn.
//
// Battles differ by opponent: `isRealPvp` is a duel with another player's device, `isPvpAiFight` one with a
// computer that replaces the player. `isDuel()` is true for both.

namespace {

void goToStage(int stage) {
    post("cmd_changegamestage", numberAsObject(stage));
}

// The moments at each stage for which skills can wait: one in the turns of both sides, and one that depends
// on whose turn it is.
struct StageMoments {
    int stage, always, inOwnTurn, inEnemyTurn;
};
constexpr int nothing = 0;

const StageMoments* momentsOf(int stage) {
    static constexpr std::array<StageMoments, 8> all{{
        {BattleStage::OwnStart, TurnMoment::TurnStarts, TurnMoment::OwnTurnStarts, nothing},
        {BattleStage::OwnBegin, TurnMoment::TurnBegins, nothing, nothing},
        {BattleStage::OwnAction, nothing, TurnMoment::SideActs, TurnMoment::OtherSideActs},
        {BattleStage::OwnEnd, TurnMoment::TurnEnds, TurnMoment::OwnTurnEnds, nothing},
        {BattleStage::EnemyStart, TurnMoment::TurnStarts, TurnMoment::EnemyTurnStarts, nothing},
        {BattleStage::EnemyBegin, TurnMoment::TurnBegins, nothing, nothing},
        {BattleStage::EnemyAction, nothing, TurnMoment::OtherSideActs, TurnMoment::SideActs},
        {BattleStage::EnemyEnd, TurnMoment::TurnEnds, TurnMoment::EnemyTurnEnds, nothing},
    }};
    return stage >= all.front().stage && stage <= all.back().stage ? &all[static_cast<size_t>(stage - 1)]
                                                                   : nullptr;
}

}  // namespace

void PlayLayer::IsOpenUpdateLogic(bool open) {
    isTicking = open;
    if (open) {
        schedule(&PlayLayer::updateLogic, 0.2f);
    } else {
        unschedule(&PlayLayer::updateLogic);
    }
}

bool PlayLayer::isOver(Army* army) const {
    return !army || std::none_of(army->cards.begin(), army->cards.end(),
                                 [](CardSprite* card) { return card->getCurrentHp(true) > 0; });
}

void PlayLayer::GameStageManager(float seconds) {
    if (!isBoardSettled) return;
    switch (gameStage) {
        case BattleStage::OwnStart: stepOwnStart(); break;
        case BattleStage::OwnBegin: stepOwnBegin(); break;
        case BattleStage::OwnAction: stepOwnAction(seconds); break;
        case BattleStage::OwnEnd: stepOwnEnd(); break;
        case BattleStage::EnemyStart: stepEnemyStart(); break;
        case BattleStage::EnemyBegin: stepEnemyBegin(); break;
        case BattleStage::EnemyAction: stepEnemyAction(); break;
        case BattleStage::EnemyEnd: stepEnemyEnd(); break;
        default: break;
    }
}

void PlayLayer::stepOwnStart() {
    if (stageEntryPending) {
        MyTurnAtcion();
        runAction(sequence(wait(1.2f), call([this] {
                               goToStage(BattleStage::OwnBegin);
                               HelperPVP::getInstance()->fight_changeStage(BattleStage::OwnBegin);
                               stageEntryPending = true;
                               goOn();
                           })));
        stageEntryPending = false;
    }
    if (CGameData::getInstance()->isPvpAiFight) {
        post("cmd_pvp_resettime");
        post("cmd_pvp_resetmytime");
    }
}

void PlayLayer::stepOwnBegin() {
    auto* duel = HelperPVP::getInstance();
    turnOver();
    checkTableISOverLink();
    duel->fight_command_moveActionOver(ownArmy, enemyMaster->army, freshTableMap);
    goToStage(BattleStage::OwnAction);
    duel->fight_changeStage(BattleStage::OwnAction);
    GuankaManager::getInstance()->SpecialEvent_StartTurn();
    post("cmd_pvp_resetmytime");
}

void PlayLayer::stepOwnAction(float seconds) {
    if (!SkillManage::getInstance()->isSkillEffectOver) return;
    tipLogic(seconds);
    if (!isActionOver) {
        // After a skill that keeps the turn, the board may have no move.
        if (!CGameData::getInstance()->isRealPvp && !isNoviceBattle()) checkTableISOverLink();
    } else if (isDuel() && (isTurnPass || HelperPVP::getInstance()->m_isFirstAction)) {
        actionPVPCheck(true);
    } else if (isTurnPass) {
        goToStage(BattleStage::OwnEnd);
    } else {
        grantOwnTurn();
    }
}

void PlayLayer::grantOwnTurn() {
    const auto* game = CGameData::getInstance();
    checkTableISOverLink();
    auto resetClock = [] {
        post("cmd_pvp_resettime");
        post("cmd_pvp_resetmytime");
    };
    if (game->isRealPvp && game->isMyTurn) {
        HelperPVP::getInstance()->reportSoon(ownArmy, enemyMaster->army, freshTableMap);
        runAction(sequence(wait(0.5f), call(resetClock)));
    } else if (game->isRealPvp) {
        SynPVPData(nullptr);
        HelperPVP::getInstance()->fight_synControlRight();
    }
    if (game->isPvpAiFight) resetClock();
    displayEeaihuihe();
}

void PlayLayer::stepOwnEnd() {
    ISLockSkill = false;
    // The battle is won, and ends after the last deaths have been shown.
    if (isOver(enemyMaster->army)) return IsOpenUpdateLogic(false);
    CGameData::getInstance()->isMyTurn = false;
    endTurn();
    if (SkillManage::getInstance()->isSkillEffectOver) goToStage(BattleStage::EnemyStart);
}

void PlayLayer::stepEnemyStart() {
    const auto* game = CGameData::getInstance();
    if (stageEntryPending) {
        stageEntryPending = false;
        EnemyTurnAtcion();
        if (!game->isRealPvp) checkTableISOverLink();
        runAction(call([this, game] {
            if (!game->isRealPvp) goToStage(BattleStage::EnemyBegin);
            stageEntryPending = true;
            goOn();
        }));
    }
    if (game->isPvpAiFight) {
        post("cmd_pvp_resetenemytime");
        post("cmd_pvp_resettime");
    }
}

void PlayLayer::stepEnemyBegin() {
    const auto* game = CGameData::getInstance();
    if (!stageEntryPending) return;
    if (game->isRealPvp) return post("cmd_pvp_resetenemytime");  // until the other side moves on
    stageEntryPending = false;
    float thinking = game->isPvpAiFight ? static_cast<float>(GameMath::getInstance()->getRand(2, 10)) : 0;
    runAction(sequence(wait(thinking), call([this, game] {
                           turnOver();
                           goToStage(BattleStage::EnemyAction);
                           AILogic(nullptr);
                           stageEntryPending = true;
                           if (game->isPvpAiFight) post("cmd_pvp_resetenemytime");
                       })));
}

void PlayLayer::stepEnemyAction() {
    const auto* game = CGameData::getInstance();
    auto* duel = HelperPVP::getInstance();
    if (!SkillManage::getInstance()->isSkillEffectOver || !isActionOver) return;
    if (isTurnPass) {
        if (game->isRealPvp) return actionPVPCheck(false);
        duel->m_isFirstAction = false;
        return goToStage(BattleStage::EnemyEnd);
    }
    if (game->isMyTurn) return;
    if (isDuel() && duel->m_isFirstAction) return actionPVPCheck(false);
    displayEeaihuihe();
    grantEnemyTurn();
}

void PlayLayer::grantEnemyTurn() {
    if (CGameData::getInstance()->isRealPvp) {
        SynPVPData(nullptr);
        HelperPVP::getInstance()->fight_synControlRight();
        runAction(sequence(wait(0.5f), call([] { post("cmd_pvp_resetenemytime"); })));
    } else if (!checkTableISOverLink()) {
        runAction(sequence(wait(0.5f), call([this] { AILogic(nullptr); })));
    }
}

void PlayLayer::stepEnemyEnd() {
    auto* duel = HelperPVP::getInstance();
    CGameData::getInstance()->isMyTurn = true;
    ISLockSkill = false;
    if (CGameData::getInstance()->isRealPvp) SynPVPData(nullptr);
    endTurn();
    if (!SkillManage::getInstance()->isSkillEffectOver) return;
    duel->fight_command_setturnstage();
    goToStage(BattleStage::OwnStart);
    duel->fight_changeStage(BattleStage::OwnStart);
}

void PlayLayer::endTurn() {
    comboCount = 0;
    rechangeRight();
}

// Does nothing if the stage has already started. In a duel, the other device reports every stage, too.
void PlayLayer::changeGameStage(Ref* stage) {
    const int next = objectAsNumber(stage);
    if (next == gameStage) return;
    gameStage = next;
    if (next == BattleStage::OwnStart || next == BattleStage::EnemyStart) colourSurgeFired.fill(false);
    createTriggerStage();
    // Clear these gems now, so that the other device gets their surges before the new stage.
    if (hasHeldGems() && !awaitsSurges()) removeSushi();
}

// Notifies the skills that wait for the new stage.
void PlayLayer::createTriggerStage() {
    const StageMoments* moments = momentsOf(gameStage);
    if (!moments) return;
    const int now = momentOfTurn(true), toEnemies = momentOfTurn(false);
    for (CardSprite* card : cardsOf(gameStage <= BattleStage::OwnEnd ? ownArmy : enemyMaster->army)) {
        if (card && moments->always != nothing) Post_TriggerTurnStage(card, moments->always);
        if (card && (now != nothing || toEnemies != nothing)) Post_TriggerTurnStage(card, now);
    }
}

// The moment of the current stage that depends on whose turn it is. In a duel, enemy cards get the same
// moment as on their owner's device, where the sides are swapped.
int PlayLayer::momentOfTurn(bool ofOwnCards) const {
    const auto* game = CGameData::getInstance();
    const bool isMirrored = game->isRealPvp && !ofOwnCards;
    constexpr int half = BattleStage::OwnEnd;
    const int stage = !isMirrored ? gameStage : gameStage <= half ? gameStage + half : gameStage - half;
    const StageMoments* moments = momentsOf(stage);
    if (!moments) return nothing;
    return game->isMyTurn != isMirrored ? moments->inOwnTurn : moments->inEnemyTurn;
}

int PlayLayer::heardByEnemies(int moment) const {
    constexpr std::array<int, 4> alike{TurnMoment::TurnStarts, TurnMoment::TurnBegins, TurnMoment::TurnEnds,
                                       TurnMoment::BattleStarts};
    const bool isAlike = std::count(alike.begin(), alike.end(), moment) > 0;
    if (!CGameData::getInstance()->isRealPvp || isAlike) return moment;
    if (gameStage != 0) return momentOfTurn(false);
    return moment == TurnMoment::SideActs ? TurnMoment::OtherSideActs : TurnMoment::SideActs;
}

// --- Turn starts

// Counts the turns, and ends a duel that lasts too long.
void PlayLayer::countRound() {
    auto* game = CGameData::getInstance();
    ++game->roundCount;
    if (roundLabel) roundLabel->setString(std::to_string(game->roundCount));
    const bool isLimited =
        game->fightType == FightType::Ladder ||
        (game->fightType == FightType::Arena && game->arenaSubMode == ArenaOpponent::Player);
    if (!isLimited || game->roundCount <= game->pvpMaxRound) return;
    IsOpenUpdateLogic(false);
    m_isTouchEnable = false;
    isFightActive = false;
    if (!game->isPvpAiFight) return endDuel(false, "reach_max_round");
    Director::getInstance()->getRunningScene()->addChild(TIPLayer::create(textOf("key648"), TIPLayer::Tip),
                                                         2000);
    game->ladderFightWon = false;
    RequestData::getInstance()->send_PvpEnd(game->ladderCityJeton, true, false);
}

void PlayLayer::MyTurnAtcion() {
    const bool isNew = announcedSide != Side::Own;
    announcedSide = Side::Own;
    if (!isNew && !isNoviceBattle())
        return;  // scripted battles need every call, even if the turn has started
    isInputLocked = false;
    CardFloatingState(true);
    if (isNew) {
        countRound();
        showTurnBanner(true);
        AudioManager::getInstance()->PlaySound("battle_round_convert.mp3", false);
    }
    GuankaManager::getInstance()->Pass_TurnCheck(enemyMaster);
    tellLesson(LessonStep::OwnTurn, this);
}

void PlayLayer::EnemyTurnAtcion() {
    if (announcedSide == Side::Enemy) return;
    announcedSide = Side::Enemy;
    countRound();
    isInputLocked = true;
    showTurnBanner(false);
    AudioManager::getInstance()->PlaySound("battle_round_convert.mp3", false);
    GuankaManager::getInstance()->Pass_TurnCheck(enemyMaster);
    if (AI::getInstance()->aiType != AiType::Patient) CardFloatingState(false);
    tellLesson(LessonStep::EnemyTurn, this);
}

// Called after a death has been shown. Announces the current turn if it started in the meantime.
void PlayLayer::DisplayTurn(Ref*) {
    if (CommandData::getInstance()->IsFreshTable) return;
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    if (announcedSide == (isOwn ? Side::Own : Side::Enemy)) return;
    if (!isNoviceBattle()) {
        if (!isFightActive) return;
        return isOwn ? MyTurnAtcion() : EnemyTurnAtcion();
    }
    // The scripted battles rely on exactly these calls.
    if (isOwn) {
        MyTurnAtcion();
        CardFloatingState(true);
        return;
    }
    announcedSide = Side::Enemy;
    isInputLocked = true;
    if (AI::getInstance()->aiType != AiType::Patient) CardFloatingState(false);
}

// --- The permission to act

bool PlayLayer::hasFallen() const {
    return std::ranges::any_of(armiesInOrder(), [](const Army* army) {
        return army && !std::ranges::all_of(army->cards, &CardSprite::isLive);
    });
}

bool PlayLayer::mayAct() const {
    const auto* skills = SkillManage::getInstance();
    // On the other device, fallen cards will have left before this move arrives. Then another card would
    // strike there.
    if (CGameData::getInstance()->isRealPvp && hasFallen()) return false;
    // `hasRun`, because an event skill may just have recoloured gems.
    return isFightActive && !isActionOver && isBoardSettled && skills->isIdle && skills->isSkillEffectOver &&
           !skills->hasPendingSteps() && !hasRun();
}

// Scripted battles decide themselves when the player may swap.
bool PlayLayer::maySwap() const {
    if (!CGameData::getInstance()->isMyTurn || !m_isTouchEnable || isInputLocked) return false;
    return isNoviceBattle() || (gameStage == BattleStage::OwnAction && mayAct());
}

bool PlayLayer::mayCast(CardSprite* card) const {
    if (!ownArmy || !ownArmy->ISAmryCard(card) || !SkillManage::getInstance()->isReady(card)) return false;
    return isNoviceBattle() ? CGameData::getInstance()->isMyTurn : maySwap() && !ISLockSkill;
}

void PlayLayer::changeRightStart(Ref*) {
    isActionOver = true;
    isTurnPass = AI::getInstance()->aiType != AiType::Patient;
}

void PlayLayer::rechangeRight() {
    isActionOver = false;
    isTurnPass = false;
    moveDueIn.reset();
    updateALLUI();
}

void PlayLayer::actionCheck(Ref*) {}

void PlayLayer::actionPVPCheck(bool) {
    log("actionPVPCheck");
    if (isDuel()) HelperPVP::getInstance()->m_isFirstAction = false;
    if (gameStage == BattleStage::OwnAction) {
        goToStage(BattleStage::OwnEnd);
    } else if (gameStage == BattleStage::EnemyAction) {
        goToStage(BattleStage::EnemyEnd);
    }
}

void PlayLayer::displayEeaihuihe() {
    if (!isActionOver || isTurnPass) return;
    colourSurgeFired.fill(false);
    isInputLocked = false;
    if (AI::getInstance()->aiType != AiType::Patient) displayEeaihuiheEffect(nullptr);
    rechangeRight();
}

void PlayLayer::displayEeaihuiheEffect(Ref*) {
    if (HelperPVP::getInstance()->m_isFirstAction) return;
    if (effectAnchorPos == Vec2(-1, -1)) effectAnchorPos = {367, 375};
    announce("pic_ewaihuihe.png", "battle_extra_turn.mp3", effectAnchorPos);
    effectAnchorPos = {-1, -1};
}

// --- The second wave

void PlayLayer::createNewEnenyArmy() {
    GuankaManager::getInstance()->isNewWave = false;
    if (enemyMaster->army) {
        for (CardSprite* card : enemyMaster->army->cards) card->removeFromParent();
    }
    const RefPtr<Army> army = owned(new Army);
    enemyMaster->setArmy(army);
    auto* skills = SkillManage::getInstance();
    skills->setArmy(ownArmy, army);  // before the cards, whose bonuses need it
    enemyMaster->createArmy({"53_card", "53_card", "53_card", "5017_card"}, army, false, {15, 15, 15, 15});
    for (CardSprite* card : army->cards) {
        card->reset();
        if (CGameData::getInstance()->ISOPenCityEnemyBuff()) card->initDatafromLv(true);
        card->standAt(Army::slots + card->arrayID);
        placeCard(card);
    }
    CardFloatingState(CGameData::getInstance()->isMyTurn);
    skills->SynSkillArray(true);
    IsOpenUpdateLogic(true);
}

// Puts a card on the field and makes it touchable.
void PlayLayer::placeCard(CardSprite* card) {
    const Vec2 at = slotPositions[static_cast<size_t>(card->tagID)];
    const Vec2 towardsBoard{card->isOnOwnSide() ? 150.f : -150.f, 0};
    card->setPosition(at);
    card->originPosition = card->effectPosition = at;
    card->attackPosition = at + towardsBoard;
    if (card->csbNode) card->csbNode->setVisible(true);
    if (card->costFill) card->costFill->setVisible(true);
    cardLayer->addChild(card);
    if (!cardTouchListener) return;
    TouchListener* touches = cardTouchListener->clone();
    touches->isTappedAt = [card](Vec2 point) { return card->getBoundingBox().contains(point); };
    card->addListener(touches);
}
