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

// The effects of cleared gems. Attack gems let a card attack (`PlayLayerCombat.cpp`), and all other colours
// give energy to the cards of the acting side. A surge doubles the energy of a colour, and the side's capital
// adds some.

namespace {

constexpr std::array<int, GemColour::energies> surgeEvents{
    BattleEvent::BlueSurge,  BattleEvent::RedSurge,    BattleEvent::GreenSurge,
    BattleEvent::BrownSurge, BattleEvent::YellowSurge, BattleEvent::PurpleSurge};

// The animations of a flying energy ball, and of its arrival at the card.
struct EnergyBall {
    const char* flight;
    const char* arrival;
};
constexpr std::array<EnergyBall, GemColour::energies> energyBalls{{{"battle_blue", "animation4"},
                                                                   {"battle_red", "animation3"},
                                                                   {"battle_green", "animation1"},
                                                                   {"battle_brown", "animation2"},
                                                                   {"battle_yellow", "animation6"},
                                                                   {"battle_purple", "animation5"}}};

// Returns the rotation of a picture that points to the right, so that it points along `way`. Nodes rotate
// clockwise.
float rotationAlong(Vec2 way) {
    return std::atan2(way.y, -way.x) * 180 / std::numbers::pi_v<float> - 180;
}

void absorb(CardSprite* card, Spine* burst, const char* animation) {
    card->CardEnergyAbsorption();
    card->updateCardDataUI();
    AudioManager::getInstance()->PlaySound("battle_mana_absorb.mp3");
    if (!burst) return;
    burst->setVisible(true);
    burst->playOnce(animation);
}

}  // namespace

// Called by `clearGems`. Distributes the yield of the gems in `tally`. It is reduced if a bomb has cleared
// them.
void PlayLayer::createFightData(FightMessage* tally, Node* anchor, bool reduced) {
    constexpr int criticalAttackGems = 5, reducedPercent = 70;
    auto& counts = tally->counts;
    const Vec2 place = anchor->getPosition();
    const int attackGems = counts[GemColour::Attack];
    if (attackGems >= criticalAttackGems) announce("pic_gongjibaoji.png", "battle_critical_hit.mp3", place);
    if (attackGems > 0) aotoChange(tally);

    auto* skills = SkillManage::getInstance();
    const bool areBurned = skills->isNoGainRemove;
    skills->isNoGainRemove = false;  // before surges, which can start skills that burn other gems
    if (areBurned) counts.fill(0);
    surge(tally, place);
    if (reduced) {
        for (int& count : counts) count = count * reducedPercent / 100;
    }
    auto* game = CGameData::getInstance();
    if (game->isMyTurn) {
        const CurentCityData* capital = game->getTargetIndexCurentCityData(game->capitalCity);
        tally->addCityNatureBuff(game->capitalCity, capital ? capital->level : 0);
        addMPData(ownArmy, counts.data());
    } else {
        tally->addCityNatureBuff(enemyMaster->capital, enemyMaster->cityLv);
        addMPData(enemyMaster->army, counts.data());
    }
}

// Draws for each colour whether it surges.
void PlayLayer::surge(FightMessage* tally, Vec2 place) {
    Master* side = CGameData::getInstance()->isMyTurn ? ownMaster.get() : enemyMaster.get();
    for (size_t colour = 0; colour < surgeEvents.size(); ++colour) {
        int& count = tally->counts[colour];
        if (count < 1 || !ISMagicEnergy(side, static_cast<int>(colour))) continue;
        const bool isFirstOfTurn = !colourSurgeFired[colour];
        colourSurgeFired[colour] = true;
        if (isFirstOfTurn) setTriggerStage(surgeEvents[colour]);
        // A surge of gems that a skill has cleared has its event, but gives no more energy. That includes
        // event skills that this surge has just started, so read the flag after the event.
        const bool wereClearedBySkill = SkillManage::getInstance()->isSkillEnd;
        if (!wereClearedBySkill) count *= 2;
        announce("pic_baojixuneng.png", "battle_mana_surge.mp3", place);
    }
}

// Draws whether a colour surges. After a match of five gems, the first colour surges for certain.
bool PlayLayer::ISMagicEnergy(Master* side, int colour) {
    if (isSureSurge) {
        isSureSurge = false;
        return true;
    }
    const bool surges = GameMath::getInstance()->ISInPercent(getMagicEnergy(side, colour));
    // In a duel, the device whose player acts sends its result to the other one, which uses it instead.
    constexpr bool isReportedLater = false;
    return SkillManage::getInstance()->getPVPRanPercentNum(surges, isReportedLater) != 0;
}

// The chance of a surge in percent. It grows with the side's points for the colour, more and more slowly.
int PlayLayer::getMagicEnergy(Master* side, int colour) {
    const bool isEnergy = colour >= 0 && colour < GemColour::energies;
    const int points = side && isEnergy ? side->nature[static_cast<size_t>(colour)] : 0;
    if (points <= 0) return 0;
    return std::max(points * 100 / (points + 100), 1);  // even 1 point helps
}

// A card takes only the energy that it needs. The rest goes to the next card of the same colour. Dying cards
// take their share, too, but no ball flies to them. A card can also have the colour of the attack gems.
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

// A ball of energy flies from the cleared gems to the cost stone of the card and bursts there.
void PlayLayer::createEnergyBall(CardSprite* card, int colour) {
    constexpr float pointsPerSecond = 2200;
    if (!card->costNode) return;
    if (colour == GemColour::Attack) return card->updateCardDataUI();  // no ball has this colour
    const EnergyBall& look = energyBalls[static_cast<size_t>(colour)];
    Spine* ball = CREATE_COMMON_SPINE(look.flight, effectNode, /*additive=*/true);
    if (!ball) return card->updateCardDataUI();

    const Vec2 start = matchCentre + boardOffset;
    const Size stone = card->costNode->getContentSize();
    const Vec2 onScreen = card->costNode->convertToWorldSpace(Vec2(stone.width, stone.height) / 2);
    const Vec2 way = effectNode->convertToNodeSpace(onScreen) - start;
    ball->setPosition(start);
    ball->playOnce("animation");
    ball->setRotation(rotationAlong(way));

    WeakPtr<Spine> burst = CREATE_COMMON_SPINE("attack_xunengxishouzhuzi_0", card);
    if (burst) {
        burst->setPosition(card->convertToNodeSpace(onScreen));
        burst->setVisible(false);
    }
    const WeakPtr<CardSprite> receiver = card;  // weak, because the card can die while the ball is flying
    ball->runAction(sequence(fadeIn(0.1f), moveBy(way.length() / pointsPerSecond, way), fadeOut(0.1f),
                             call([receiver, burst, animation = look.arrival] {
                                 if (receiver) absorb(receiver, burst, animation);
                             }),
                             // Balls that arrive together share the animation that `absorb` has started.
                             wait(1), call([receiver, burst] {
                                 if (receiver && receiver->absorbSpine)
                                     receiver->absorbSpine->removeFromParent();
                                 if (burst) burst->removeFromParent();
                             }),
                             removeSelf()));
}
