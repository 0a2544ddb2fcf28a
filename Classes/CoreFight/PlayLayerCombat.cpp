#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "Tools/PathTools.h"
#include "Tools/ShakeAction.h"
#include "Tools/SkyMoveBy.h"
#include "Tools/SkyRotateBy.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/draw/BitmapLabel.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr Vec2 comboPlace{-90, -42};              // of the words, from the middle of the run
constexpr int criticalFrom = 5, plainAttack = 3;  // attack gems
constexpr int reducedPercent = 70;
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

// The one behind steps in where the front card is down.
CardSprite* frontCard(Army* army) {
    const auto& cards = army->cards;
    return cards[0]->isLive || cards.size() < 2 ? cards[0] : cards[1];
}

}  // namespace

void PlayLayer::createFightData(FightMessage* tally, Node* anchor, bool reduced) {
    if (!tally) return;
    auto* game = CGameData::getInstance();
    auto& counts = tally->counts;
    if (const int blows = counts[GemColour::Attack]; blows > 0) {
        if (blows >= criticalFrom)
            announce("pic_gongjibaoji.png", "battle_critical_hit.mp3",
                     anchor ? anchor->getPosition() : matchCentre);
        aotoChange(tally);
    }
    if (anchor && std::exchange(SkillManage::getInstance()->isNoGainRemove, false)) counts.fill(0);
    if (anchor) surge(tally, anchor->getPosition());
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

// With some luck the gems of a colour count double.
void PlayLayer::surge(FightMessage* tally, Vec2 place) {
    Master* side = CGameData::getInstance()->isMyTurn ? ownMaster : enemyMaster.get();
    for (size_t colour = 0; colour < surgeEvents.size(); ++colour) {
        int& count = tally->counts[colour];
        if (count < 1 || !ISMagicEnergy(side, static_cast<int>(colour))) continue;
        if (!std::exchange(colourSurgeFired[colour], true)) setTriggerStage(surgeEvents[colour]);
        if (!SkillManage::getInstance()->isSkillEnd) count *= 2;
        announce("pic_baojixuneng.png", "battle_mana_surge.mp3", place);
    }
}

bool PlayLayer::ISMagicEnergy(Master* side, int colour) {
    if (std::exchange(isSureSurge, false)) return true;
    bool surges = GameMath::getInstance()->ISInPercent(getMagicEnergy(side, colour));
    return SkillManage::getInstance()->getPVPRanPercentNum(surges, false) != 0;
}

int PlayLayer::getMagicEnergy(Master* side, int colour) {
    const int value = side && colour >= 0 && colour < 6 ? side->nature[static_cast<size_t>(colour)] : 0;
    return value == -100 ? 0 : value * 100 / (value + 100);
}

void PlayLayer::aotoChange(FightMessage* tally) {
    auto* skills = SkillManage::getInstance();
    Army* enemyArmy = enemyMaster->army;
    if (!ownArmy || !enemyArmy || ownArmy->cards.empty() || enemyArmy->cards.empty()) return;
    const int gems = tally->counts[GemColour::Attack];

    CardSprite *striker = nullptr, *target = nullptr;
    if (std::exchange(skills->isUseSkill, false)) {
        if (!skills->useSkillCard) return;
        const bool isOwn = skills->useSkillCard->tagID < 4;  // it may have left its army
        striker = (isOwn ? ownArmy : enemyArmy)->cards[0];
        target = frontCard(isOwn ? enemyArmy : ownArmy);
    } else {
        const bool isOwn = CGameData::getInstance()->isMyTurn;
        striker = (isOwn ? ownArmy : enemyArmy)->cards[0];
        target = getNormalhurtTargetCard(!isOwn);
    }

    if (skills->isSkillEnd) {
        if (!skills->isNoGainRemove) {
            target->attacker = striker;
            target->isSkillHurt = false;
            Formula::getInstance()->hurt_normalF(gems, target);
            post("cmd_dishurt", target);
        }
    } else if (striker->isCanAttack) {
        target->attacker = striker;
        target->isSkillHurt = false;
        Formula::getInstance()->hurt_normalF(striker, target, gems - plainAttack);
        action_CardFight(striker, target);
    }
    if (striker->isWrap) striker->runAction(ShakeAction::create(0.5f, 4, 4));
}

CardSprite* PlayLayer::getNormalhurtTargetCard(bool ownSide) {
    Army* army = ownSide ? ownArmy : enemyMaster->army;
    for (CardSprite* card : army->cards) {
        if (card->isSignHero) return card;
    }
    return frontCard(army);
}

void PlayLayer::action_CardFight(CardSprite* attacker, CardSprite* target) {
    SkillEffectManager::getInstance()->createEffect(attacker, target, false, ownArmy);
    constexpr int hit = 3;  // the kind of step that shows the damage
    const auto& steps = attacker->attackEffectArray;
    const bool isShown = std::any_of(steps.begin(), steps.end(),
                                     [](const SkillEffectData* step) { return step && step->type == hit; });
    if (!isShown) post("cmd_dishurt", target);
}

// What one card does not take flows on to the next of the same colour.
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
    const Vec2 way = target - start;
    ball->setPosition(start);
    ball->setAnimation(0, "animation", false);
    ball->setRotation(std::atan2(way.y, -way.x) * 180 / std::numbers::pi_v<float> - 180);
    if (arrival) {
        arrival->setPosition(card->convertToNodeSpace(onScreen));
        arrival->setVisible(false);
    }

    // The card may die and go while the ball flies.
    WeakPtr<CardSprite> receiver = card;
    WeakPtr<Spine> burst = arrival;
    const char* animation = look.arrival;
    ball->runAction(sequence(fadeIn(0.1f), moveTo(way.length() / 2200, target), fadeOut(0.1f),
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

void PlayLayer::Sign_Hurt(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    if (card->currentHp <= 0) card->isLive = false;
    if (card->hurtNumArray.empty()) return card->updateCardDataUI();  // it may have lost something else
    if (card->tagID < 4) CGameData::getInstance()->hurtSign = true;
    DisplayHurtNum(card);
}

// --- Redrawing

void PlayLayer::refreshUI(Ref*) {
    updateALLUI();
}

void PlayLayer::refreshUIAndRemove(Ref*) {
    isChainCheckOn = true;
    removeSushi();
    isInputLocked = false;
}

void PlayLayer::refreshCardSpriteUI(Ref* card) {
    if (card) static_cast<CardSprite*>(card)->updateCardDataUI();
}

void PlayLayer::updateALLUI() {
    if (ownArmy) ownArmy->updateALLCardColor();
    if (enemyMaster && enemyMaster->army) enemyMaster->army->updateALLCardColor();
    updateTableCell();
}

// --- Pictures of the moment

void PlayLayer::DisplayCommbo(std::vector<Vec2> places) {
    if (comboCount < 2 || places.empty()) return;
    struct Look {
        const char* font;
        const char* picture;
        Vec2 offset;
    };
    static constexpr std::array<Look, 3> looks{{{"pic_combo_0.fnt", "pic_combo.png", {8, 30}},
                                                {"pic_combo_1.fnt", "pic_combo1.png", {2, 23}},
                                                {"pic_combo_2.fnt", "pic_combo2.png", {8, 20}}}};
    const Look& look = looks[static_cast<size_t>(std::min(comboCount / 2 - 1, 2))];
    auto* picture = Sprite::create(look.picture);
    const Size size = picture->getContentSize();
    auto* number = BitmapLabel::create(look.font, std::to_string(comboCount));
    number->setAnchorPoint({0, 0});
    number->setPosition(Vec2(size.width, size.height) - look.offset);
    picture->addChild(number);

    const Vec2 centre =
        std::accumulate(places.begin(), places.end(), Vec2()) / static_cast<float>(places.size());
    auto* container = Node::create();
    addChild(container, wordsZ);
    picture->setPosition(freePlace(centre + boardOffset + comboPlace, picture));
    picture->setRotation(-30);
    container->addChild(picture);
    NodeRotateToLayer(picture, container);
}

// Where slanted words go that would hang over the edge.
Vec2 PlayLayer::keptOnBoard(Vec2 place, Node* words) const {
    const float reach = words->getContentSize().width / 2, edge = boardPanel->getContentSize().height;
    const Vec2 inside = place - boardOffset;
    return boardOffset +
           Vec2(std::clamp(inside.x, reach, edge - reach), std::clamp(inside.y, reach / 2, edge - reach / 2));
}

// There while no other words are, else on the next line above; at the edge it goes on below.
Vec2 PlayLayer::freePlace(Vec2 place, Node* picture) {
    constexpr float line = 110;  // they come in slanted
    std::erase_if(words, [](const WeakPtr<Node>& one) { return !one; });
    auto isTaken = [this, picture](Vec2 there) {
        return std::any_of(words.begin(), words.end(), [=](Node* one) {
            const Vec2 apart = there - one->getPosition();
            const float widths = picture->getContentSize().width + one->getContentSize().width;
            return std::abs(apart.y) < line - 1 && std::abs(apart.x) < widths / 2;
        });
    };
    const Vec2 told = keptOnBoard(place, picture);
    Vec2 chosen = told;
    for (float way : {line, -line}) {
        for (Vec2 next = told; isTaken(chosen); chosen = next) {
            next.y += way;
            if (keptOnBoard(next, picture) != next) break;
        }
    }
    words.emplace_back(picture);
    return chosen;
}

void PlayLayer::endWords() {
    for (Node* one : std::exchange(words, {})) {
        if (one) one->removeFromParent();
    }
}

void PlayLayer::announce(const char* lettering, const char* sound, Vec2 place) {
    AudioManager::getInstance()->PlaySound(sound, false);
    flyOff(lettering, place + boardOffset);
}

void PlayLayer::flyOff(const char* lettering, Vec2 place) {
    auto* picture =
        Sprite::create(PathTools::getInstance()->convertRealPath(lettering, PathKind::LocalImage));
    picture->setPosition(freePlace(place, picture));
    picture->setRotation(-30);
    addChild(picture, wordsZ);
    NodeRotateToLayerOne(picture);
}

void PlayLayer::NodeRotateToLayer(Node* node, Node* container) {
    WeakPtr<Node> holder = container;
    node->runAction(sequence(turnTo(0.5f, 7), wait(0.3f), call([holder] {
                                 if (holder) holder->removeFromParent();
                             })));
}

void PlayLayer::NodeRotateToLayerOne(Node* node) {
    if (!node) return;
    node->runAction(SkyMoveBy::create(1, Vec2(50, 5), 0.4f, 8));
    node->runAction(
        sequence(turnBy(0.4f, 20), SkyRotateBy::create(0.6f, 18, -5), fadeOut(0.3f), removeSelf()));
}

ActionInterval* PlayLayer::createFlyEffect(Vec2 from, Vec2 to, float seconds) {
    const Size screen = Director::getInstance()->getVisibleSize();
    const Vec2 detour = Vec2(Random::look(0, screen.width), Random::look(0, screen.height)) - from;
    return bezierBy(seconds, detour, detour, to - from);
}

void PlayLayer::ScreenVibrationEffectcy(Ref* timesAndStrength) {
    if (!AudioManager::getInstance()->getAudioVibrateState()) return;
    const auto* amplitude = reinterpret_cast<const Vec2*>(timesAndStrength);
    runAction(ShakeAction::create(amplitude->x * 0.1f, amplitude->y * 3, amplitude->y * 3));
}
