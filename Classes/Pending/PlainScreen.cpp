/*
 * Shows a screen's name, the money and a stamina countdown, with a button to the hub. `init` fills
 * the layout and starts the timer; the button calls `leave`, which hands `goOn` to the exit as the
 * step that changes the scene.
 */
#include "Pending/PlainScreen.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Text.h"

PlainScreen* PlainScreen::create(const std::string& name) {
    return make<PlainScreen>(name);
}

bool PlainScreen::init(const std::string& name) {
    if (!Layer::init()) return false;
    Node* layout = addLayout(this, "PlainScreen.csb");
    setText(layout, "Text_name", name);
    setText(layout, "Text_words", textOf("key599"));
    setText(layout, "btn_next", textOf("key51"));
    bindClick(layout, "btn_next", {this, &PlainScreen::leave});
    setMoneyText(find<Text>(layout, "Text_gold"));

    topShow(find(layout, "Panel_top"), {0, 750}, {0, 654}, true);
    midShow(find(layout, "Panel_middle"));

    // The timer first fires after a second, so this call fills the text at once.
    showCountdown(0);
    schedule(&PlainScreen::showCountdown, 1);
    NotificationCenter::getInstance()->addObserver(this, &PlainScreen::loginAwardShow, "cmd_loginawareshow");
    return true;
}

void PlainScreen::onExit() {
    // Undoes `addObserver` in `init`, so that a later award message does not reach a screen that
    // has gone.
    NotificationCenter::getInstance()->removeAllObservers(this);
    UIBaseLayer::onExit();
}

void PlainScreen::showCountdown(float) {
    int seconds = CGameData::getInstance()->getNowOneStaminaRevTime();
    Countdown left = splitCountdown(seconds);
    // With 2 minutes and 5 seconds left, the text ends in "02:05"; at zero or below it is empty.
    setText(this, "Text_stamina",
            seconds > 0 ? format("%s %02d:%02d", textOf("key703"), left.minutes, left.seconds) : "");
}

void PlainScreen::leave(Ref*) {
    exitLayer({this, &PlainScreen::goOn});
}

void PlainScreen::goOn(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}
