#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// Cleared coloured gems: their energy goes to the cards of the acting side. A surge doubles it.

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr int criticalAttackGems = 5;
constexpr int reducedPercent = 70;  // the energy from gems that a bomb has cleared
constexpr std::array<int, GemColour::energies> surgeEvents{
    BattleEvent::BlueSurge,  BattleEvent::RedSurge,    BattleEvent::GreenSurge,
    BattleEvent::BrownSurge, BattleEvent::YellowSurge, BattleEvent::PurpleSurge};

struct EnergyBall {
    const char* ball;
    const char* arrival;
};
constexpr std::array<EnergyBall, 6> energyBalls{{{"battle_blue", "animation4"},
                                                 {"battle_red", "animation3"},
                                                 {"battle_green", "animation1"},
                                                 {"battle_brown", "animation2"},
                                                 {"battle_yellow", "animation6"},
                                                 {"battle_purple", "animation5"}}};

}  // namespace

void PlayLayer::createFightData(FightMessage* tally, Node* anchor, bool reduced) {
    if (!tally) return;
    auto* game = CGameData::getInstance();
    auto& counts = tally->counts;
    if (const int attackGems = counts[GemColour::Attack]; attackGems > 0) {
        if (attackGems >= criticalAttackGems)
            announce("pic_gongjibaoji.png", "battle_critical_hit.mp3",
                     anchor ? anchor->getPosition() : matchCentre);
        aotoChange(tally);
    }
    if (anchor) {
        auto* skills = SkillManage::getInstance();
        if (skills->isNoGainRemove) counts.fill(0);
        skills->isNoGainRemove = false;
        surge(tally, anchor->getPosition());
    }
    if (reduced) {
        for (int& count : counts) count = count * reducedPercent / 100;
    }
    if (game->isMyTurn) {
        const CurentCityData* capital = game->getTargetIndexCurentCityData(game->capitalCity);
        tally->addCityNatureBuff(game->capitalCity, capital ? capital->level : 0);
        addMPData(ownArmy, counts.data());
    } else {
        tally->addCityNatureBuff(enemyMaster->capital, enemyMaster->cityLv);
        addMPData(enemyMaster->army, counts.data());
    }
}

// Decides for each colour whether it surges. A surge doubles the energy of the gems, unless a skill has
// cleared them.
void PlayLayer::surge(FightMessage* tally, Vec2 place) {
    Master* side = CGameData::getInstance()->isMyTurn ? ownMaster.get() : enemyMaster.get();
    for (size_t colour = 0; colour < surgeEvents.size(); ++colour) {
        int& count = tally->counts[colour];
        if (count < 1 || !ISMagicEnergy(side, static_cast<int>(colour))) continue;
        const bool isFirstOfTurn = !colourSurgeFired[colour];
        colourSurgeFired[colour] = true;
        if (isFirstOfTurn) setTriggerStage(surgeEvents[colour]);
        const bool wereClearedBySkill = SkillManage::getInstance()->isSkillEnd;
        if (!wereClearedBySkill) count *= 2;
        announce("pic_baojixuneng.png", "battle_mana_surge.mp3", place);
    }
}

bool PlayLayer::ISMagicEnergy(Master* side, int colour) {
    if (isSureSurge) {
        isSureSurge = false;
        return true;
    }
    bool surges = GameMath::getInstance()->ISInPercent(getMagicEnergy(side, colour));
    return SkillManage::getInstance()->getPVPRanPercentNum(surges, false) != 0;
}

int PlayLayer::getMagicEnergy(Master* side, int colour) {
    const int value = side && colour >= 0 && colour < 6 ? side->nature[static_cast<size_t>(colour)] : 0;
    const int percent = value == -100 ? 0 : value * 100 / (value + 100);
    return value > 0 ? std::max(percent, 1) : percent;  // even 1 point helps
}

// A card takes only the energy that it needs. The rest goes to the next card of the same colour.
void PlayLayer::addMPData(Army* army, int* counts) {
    for (CardSprite* card : cardsOf(army)) {
        if (!card || card->IShaveTargetDebuff(Status::Silence)) continue;
        for (int colour = 0; colour <= GemColour::Attack; ++colour) {
            if (counts[colour] <= 0 || !card->ISHaveType(colour)) continue;
            if (card->mp >= card->f_maxmp || !card->isCanAddMp) break;
            const int taken = std::min(counts[colour], card->f_maxmp - card->mp);
            card->mp += taken;
            counts[colour] -= taken;
            if (card->mp == card->f_maxmp) setTriggerStage(BattleEvent::EnergyFull);
            setTriggerStage(BattleEvent::EnergyGained);
            if (card->isLive) createEnergyBall(card, colour);
        }
    }
}

void PlayLayer::createEnergyBall(CardSprite* card, int colour) {
    if (colour < 0 || colour > 5 || !card->costNode) return;
    const EnergyBall& look = energyBalls[static_cast<size_t>(colour)];
    Spine* ball = CREATE_COMMON_SPINE(look.ball, effectNode, true, middle);
    if (!ball) return card->updateCardDataUI();
    Spine* arrival = CREATE_COMMON_SPINE("attack_xunengxishouzhuzi_0", card, false, middle);

    const Vec2 start = matchCentre + boardOffset;
    const Size stone = card->costNode->getContentSize();
    const Vec2 onScreen = card->costNode->convertToWorldSpace(Vec2(stone.width, stone.height) / 2);
    const Vec2 target = effectNode->convertToNodeSpace(onScreen);
    const Vec2 distance = target - start;
    ball->setPosition(start);
    ball->setAnimation(0, "animation", false);
    ball->setRotation(std::atan2(distance.y, -distance.x) * 180 / std::numbers::pi_v<float> - 180);
    if (arrival) {
        arrival->setPosition(card->convertToNodeSpace(onScreen));
        arrival->setVisible(false);
    }

    constexpr float pointsPerSecond = 2200;
    // Weak, because the card can die while the ball is flying.
    WeakPtr<CardSprite> receiver = card;
    WeakPtr<Spine> burst = arrival;
    const char* animation = look.arrival;
    ball->runAction(sequence(fadeIn(0.1f), moveTo(distance.length() / pointsPerSecond, target), fadeOut(0.1f),
                             call([receiver, burst, animation] {
                                 if (!receiver) return;
                                 receiver->CardEnergyAbsorption();
                                 receiver->updateCardDataUI();
                                 AudioManager::getInstance()->PlaySound("battle_mana_absorb.mp3", false);
                                 if (!burst) return;
                                 burst->setVisible(true);
                                 burst->setAnimation(0, animation, false);
                             }),
                             wait(1), call([receiver, burst] {
                                 if (receiver && receiver->absorbSpine)
                                     receiver->absorbSpine->removeFromParent();
                                 if (burst) burst->removeFromParent();
                             }),
                             removeSelf()));
}
