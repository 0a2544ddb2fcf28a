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

constexpr Vec2 middle{0.5f, 0.5f}, screenCentre{667, 375}, coinPlace{650, 400};
constexpr int belowCardsZ = 2;
constexpr float readingSeconds = 0.8f;

}  // namespace

// Uploads the pictures of the first announcements to the graphics card, one after the other. The battle
// starts with a quiet second, and a later upload would delay a frame.
void PlayLayer::bringBanners() {
    float delay = 0.85f;  // after the pictures of the cards, which stay together in one texture that way
    for (const char* name :
         {"kaishizhandou", "battle_yourturn", "battle_difturn", "battle_yourturnsweeplight"}) {
        Spine* spine = CREATE_COMMON_SPINE(name, this, false, middle);
        if (!spine) continue;
        spine->runAction(sequence(wait(delay), call([spine] {
                                      if (Renderer* renderer = Director::getInstance()->getRenderer())
                                          spine->uploadPictures(*renderer);
                                  }),
                                  removeSelf()));
        delay += 0.1f;
    }
}

void PlayLayer::StartFightAction() {
    if (isNoviceBattle()) return;
    runAction(sequence(wait(1), call([this] {
                           startFightSpine = CREATE_COMMON_SPINE("kaishizhandou", this, false, middle);
                           if (startFightSpine) {
                               startFightSpine->setLocalZOrder(100);
                               startFightSpine->setPosition(screenCentre);
                               startFightSpine->setAnimation(0, "kaishizhandou", false);
                           }
                           AudioManager::getInstance()->PlaySound("battle_start_fight.mp3", false);
                       }),
                       wait(2), call([this] {
                           if (startFightSpine) startFightSpine->removeFromParent();
                           startFightSpine = nullptr;
                       })));
}

// Shows whose turn it is. Not in the first turn of a duel, which starts with a coin toss.
void PlayLayer::showTurnBanner(bool own) {
    if (HelperPVP::getInstance()->m_isFirstAction) return;
    if (turnBanner) turnBanner->removeFromParent();
    turnBanner = CREATE_COMMON_SPINE(own ? "battle_yourturn" : "battle_difturn", this, false, middle);
    if (!turnBanner) return;
    turnBanner->setLocalZOrder(8);
    turnBanner->setPosition(screenCentre);
    turnBanner->setAnimation(0, "animation", false);
    // After that, only a light on the edge of the board remains, below the cards and below the dark layer of
    // a cast.
    turnBanner->runAction(sequence(wait(readingSeconds), callWithNode([](Node* banner) {
                                       banner->setLocalZOrder(belowCardsZ);
                                       banner->removeAllChildren();
                                   })));
    if (!own) return;
    int z = 1;
    for (const char* light : {"battle_yourturnpoint", "battle_yourturnsweeplight"}) {
        Spine* spine = CREATE_COMMON_SPINE(light, turnBanner, false, middle);
        if (!spine) continue;
        spine->setLocalZOrder(z++);
        spine->setAnimation(0, "animation", true);
    }
}

// Shows a coin toss for the first turn of a duel. The server has already decided the result. The duel starts
// after the animation, which takes the same time on both devices.
void PlayLayer::PvpFlipCoinAction() {
    constexpr float quietSeconds = 1, secondsUntilWords = 0.5f, totalSeconds = 5.3f, fadeSeconds = 0.3f;
    const bool isFirst = CGameData::getInstance()->isMyTurn;
    const float spinSeconds = isFirst ? 1.43f : 1.83f;
    AudioManager::getInstance()->PlaySound("battle_coin.mp3", false);
    m_isTouchEnable = false;  // commands from the other device wait, too
    coinToss = Node::create();
    coinToss->handDownTint(true);
    addChild(coinToss, 9);
    coinToss->addChild(ColorLayer::create({0, 0, 0, 150}));
    WeakPtr<Spine> coin = CREATE_COMMON_SPINE("paoyingbi", coinToss, true, middle);
    if (coin) {
        coin->setPosition(coinPlace);
        coin->setVisible(false);
    }
    const auto show = [coin](const char* animation) {
        if (!coin) return;
        coin->setVisible(true);
        coin->setAnimation(0, animation, false);
    };
    auto* outcome = Sprite::create(isFirst ? "pic_pvpxianshou.png" : "pic_pvphoushou.png");
    outcome->setPosition(coinPlace);
    outcome->setVisible(false);
    coinToss->addChild(outcome);
    coinToss->runAction(
        sequence({wait(quietSeconds), call([show, isFirst] { show(isFirst ? "animation2" : "animation3"); }),
                  wait(spinSeconds), call([outcome] { outcome->setVisible(true); }), wait(secondsUntilWords),
                  call([this, show, isFirst] {
                      show("animation1");
                      tellWhoBegins(isFirst);
                  }),
                  wait(totalSeconds - secondsUntilWords - spinSeconds - quietSeconds), fadeOut(fadeSeconds),
                  call([this] {
                      resetTime(nullptr);
                      if (!isFirstTable) IsOpenUpdateLogic(true);
                  }),
                  removeSelf()}));
}

void PlayLayer::tellWhoBegins(bool isFirst) {
    auto* text = Text::create(textOf(isFirst ? "key644" : "key645"), Label::defaultFont, 34);
    text->enableOutline({0, 0, 0, 255}, 2);
    text->setPosition(coinPlace - Vec2(0, 100));
    const Size ground{text->getContentSize().width + 80, 56};
    auto* band = ColorLayer::create({14, 21, 48, 225}, ground.width, ground.height);
    band->setPosition(text->getPosition() - Vec2(ground.width, ground.height) / 2);
    coinToss->addChild(band);
    coinToss->addChild(text);
    if (!isFirst) return;
    Node* hint = Layouts::load("XSTS.csb");
    Timeline* timeline = Layouts::timeline("XSTS.csb");
    hint->runAction(timeline);
    timeline->play(0, false);
    hint->setPosition(coinPlace - Vec2(0, 190));
    coinToss->addChild(hint);
}

void PlayLayer::timerEffect() {
    if (!HelperPVP::getInstance()->m_isOpenTimer) return;
    auto add = [](Node* clock, Node* holder, WeakPtr<Spine>& slot) {
        if (!clock || !holder) return;
        WeakPtr<Node> place = holder;
        clock->runAction(call([place, &slot] {
            if (!place) return;
            slot = CREATE_COMMON_SPINE("interface_countdown", place, false, middle);
            if (!slot) return;
            slot->setLocalZOrder(0);
            slot->setPosition(0, 0);
            slot->setAnimation(0, "animation", true);
        }));
    };
    add(myTimeNode, myTimeHolder, myTimeSpine);
    add(enemyTimeNode, enemyTimeHolder, enemyTimeSpine);
}

// Shows the damage numbers one after the other, half a second each. If the card has died, it is removed after
// that.
void PlayLayer::DisplayHurtNum(CardSprite* card) {
    if (!card || !card->hurtNumLayer) return;
    constexpr int firstTag = 1000;
    Actions steps;
    int tag = firstTag;
    for (int amount : card->hurtNumArray) {
        Node* number = Layouts::load("hurt.csb");
        setText(number, "Text_QD", format("-%d", amount));
        const Size size = card->getContentSize();
        number->setPosition(size.width / 2, size.height / 2);
        number->setVisible(false);
        card->hurtNumLayer->addChild(number, 0, tag);

        WeakPtr<Node> shown = number;
        WeakPtr<CardSprite> hit = card;
        steps.push_back(call([shown, hit] {
            if (!shown) return;
            if (hit) hit->updateCardDataUI();
            shown->setVisible(true);
            Timeline* timeline = Layouts::timeline("hurt.csb");
            shown->runAction(timeline);
            timeline->play(0, false);
        }));
        steps.push_back(wait(0.5f));
        steps.push_back(call([this, hit] {
            // Check the hit points, too, because a card can also die by giving up its life.
            const bool isDead = hit && (!hit->isLive || hit->currentHp <= 0);
            if (isDead && !lesson().isStaged) post("cmd_fightremovedeadcard", hit);
            ownArmy->updateALLCardUI();
            if (enemyMaster->army) enemyMaster->army->updateALLCardUI();
        }));
        steps.push_back(call([shown] {
            if (shown) shown->removeFromParent();
        }));
        steps.push_back(call([] { post("cmd_refresh"); }));
        ++tag;
    }
    card->hurtNumLayer->runAction(sequence(steps));
    card->hurtNumArray.clear();
}
