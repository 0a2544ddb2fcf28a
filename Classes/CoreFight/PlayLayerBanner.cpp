#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

// Large announcements: "Fight!", whose turn it is, the coin toss of a duel, and damage numbers.

namespace {

constexpr Vec2 screenCentre{667, 375}, coinPlace{650, 400};
constexpr int belowCardsZ = 2, bannerZ = 8, coinTossZ = 9, startOfFightZ = 100;

}  // namespace

// --- The start of the battle

// Uploads the pictures of the first announcements to the graphics card, one after the other. The battle
// starts with a quiet second, and a later upload would delay a frame.
void PlayLayer::uploadBanners() {
    float delay = 0.85f;  // after the pictures of the cards, which stay together in one texture that way
    for (const char* name :
         {"kaishizhandou", "battle_yourturn", "battle_difturn", "battle_yourturnsweeplight"}) {
        Spine* spine = CREATE_COMMON_SPINE(name, this);
        if (!spine) continue;
        auto* upload = call([spine] {
            if (Renderer* renderer = Director::getInstance()->getRenderer()) spine->uploadPictures(*renderer);
        });
        spine->runAction(sequence(wait(delay), upload, removeSelf()));
        delay += 0.1f;
    }
}

void PlayLayer::StartFightAction() {
    if (isNoviceBattle()) return;
    auto* show = call([this] {
        startFightSpine = CREATE_COMMON_SPINE("kaishizhandou", this);
        if (startFightSpine) {
            startFightSpine->setLocalZOrder(startOfFightZ);
            startFightSpine->setPosition(screenCentre);
            startFightSpine->playOnce("kaishizhandou");
        }
        AudioManager::getInstance()->PlaySound("battle_start_fight.mp3");
    });
    auto* remove = call([this] {
        if (startFightSpine) startFightSpine->removeFromParent();
        startFightSpine = nullptr;
    });
    runAction(sequence(wait(1), show, wait(2), remove));
}

// Shows a coin toss for the first turn of a duel. The server has already decided the result. The duel starts
// after the animation, which takes the same time on both devices.
void PlayLayer::PvpFlipCoinAction() {
    const bool isFirst = CGameData::getInstance()->isMyTurn;
    AudioManager::getInstance()->PlaySound("battle_coin.mp3");
    m_isTouchEnable = false;  // commands from the other device wait, too
    coinToss = Node::create();
    coinToss->setTintsChildren(true);
    addChild(coinToss, coinTossZ);
    coinToss->addChild(ColorLayer::create({0, 0, 0, 150}));
    Spine* coin = CREATE_COMMON_SPINE("paoyingbi", coinToss, /*additive=*/true);
    if (coin) {
        coin->setPosition(coinPlace);
        coin->setVisible(false);
    }
    auto* side = Sprite::create(isFirst ? "pic_pvpxianshou.png" : "pic_pvphoushou.png");
    side->setPosition(coinPlace);
    side->setVisible(false);
    coinToss->addChild(side);

    const auto play = [coin](const char* animation) {
        if (!coin) return;
        coin->setVisible(true);
        coin->playOnce(animation);
    };
    auto* spin = call([play, isFirst] { play(isFirst ? "animation2" : "animation3"); });
    auto* land = call([side] { side->setVisible(true); });
    auto* explain = call([this, play, isFirst] {
        play("animation1");
        tellWhoBegins(isFirst);
    });
    auto* startDuel = call([this] {
        resetTime();
        if (!isFirstTable) IsOpenUpdateLogic(true);  // otherwise the first board starts the ticks
    });
    const float spinSeconds = isFirst ? 1.43f : 1.83f;
    constexpr float quietSeconds = 1, landedSeconds = 0.5f, totalSeconds = 5.3f;
    const float readingSeconds = totalSeconds - quietSeconds - spinSeconds - landedSeconds;
    coinToss->runAction(sequence({wait(quietSeconds), spin, wait(spinSeconds), land, wait(landedSeconds),
                                  explain, wait(readingSeconds), fadeOut(0.3f), startDuel, removeSelf()}));
}

void PlayLayer::tellWhoBegins(bool isFirst) {
    const std::string words = textOf(isFirst ? "key644" : "key645");  // "You move first!" or the opposite
    auto* text = Text::create(words, Label::defaultFont, 34);
    text->enableOutline({0, 0, 0, 255}, 2);
    text->setPosition(coinPlace - Vec2(0, 100));
    const Size ground{text->getContentSize().width + 80, 56};
    auto* band = ColorLayer::create({14, 21, 48, 225}, ground.width, ground.height);
    band->setPosition(text->getPosition() - Vec2(ground.width, ground.height) / 2);
    coinToss->addChild(band);
    coinToss->addChild(text);
    if (!isFirst) return;
    Node* hint = addLayout(coinToss, "XSTS.csb");  // says that the first action earns no extra turn
    playLayout(hint, "XSTS.csb", 0, false);
    hint->setPosition(coinPlace - Vec2(0, 190));
}

// --- During the battle

// Shows whose turn it is. Not in the first turn of a duel, which starts with a coin toss.
void PlayLayer::showTurnBanner(bool own) {
    if (HelperPVP::getInstance()->m_isFirstAction) return;
    if (turnBanner) turnBanner->removeFromParent();
    turnBanner =
        playSpine(own ? "battle_yourturn" : "battle_difturn", this, {.place = screenCentre, .z = bannerZ});
    if (!turnBanner) return;
    if (own) {
        playSpine("battle_yourturnpoint", turnBanner, {.z = 1, .loops = true});
        playSpine("battle_yourturnsweeplight", turnBanner, {.z = 2, .loops = true});
    }
    // The last frame of the banner is a light on the edge of the board. It stays during the turn, below the
    // cards and below the dark layer of a cast.
    constexpr float readingSeconds = 0.8f;
    turnBanner->runAction(sequence(wait(readingSeconds), callWithNode([](Node* banner) {
                                       banner->setLocalZOrder(belowCardsZ);
                                       banner->removeAllChildren();
                                   })));
}

// Adds the animations of the two clocks of a duel. They start when the battle becomes visible.
void PlayLayer::timerEffect() {
    if (!HelperPVP::getInstance()->m_isOpenTimer) return;
    const auto add = [](Node* clock, Node* holder, WeakPtr<Spine>& animation) {
        if (!clock || !holder) return;
        clock->runAction(call([place = WeakPtr(holder), &animation] {
            animation = playSpine("interface_countdown", place, {.place = Vec2(), .z = 0, .loops = true});
        }));
    };
    add(myTimeNode, myTimeHolder, myTimeSpine);
    add(enemyTimeNode, enemyTimeHolder, enemyTimeSpine);
}

// Shows the damage numbers of a card one after the other. A dead card leaves the field after its first
// number.
void PlayLayer::DisplayHurtNum(CardSprite* card) {
    if (!card || !card->hurtNumLayer) return;
    int tag = 1000;  // of the first number; the others follow
    Actions steps;
    for (int amount : std::exchange(card->hurtNumArray, {})) {
        const WeakPtr<Node> number = addLayout(card->hurtNumLayer, "hurt.csb");
        setText(number, "Text_QD", format("-%d", amount));
        const Size size = card->getContentSize();
        number->setPosition(size.width / 2, size.height / 2);
        number->setVisible(false);
        number->setTag(tag);
        ++tag;
        steps.push_back(call([number, hit = WeakPtr(card)] {
            if (!number) return;
            if (hit) hit->updateCardDataUI();
            number->setVisible(true);
            playLayout(number, "hurt.csb", 0, false);
        }));
        steps.push_back(wait(0.5f));
        steps.push_back(call([this, number, hit = WeakPtr(card)] {
            endHurtNum(hit);
            if (number) number->removeFromParent();
            post("cmd_refresh");
        }));
    }
    card->hurtNumLayer->runAction(sequence(steps));
}

void PlayLayer::endHurtNum(CardSprite* card) {
    // Check the hit points, too, because a card can also die by giving up its life.
    const bool isDead = card && (!card->isLive || card->currentHp <= 0);
    if (isDead && !lesson().isStaged) post("cmd_fightremovedeadcard", card);
    ownArmy->updateALLCardUI();
    if (enemyMaster->army) enemyMaster->army->updateALLCardUI();
}
