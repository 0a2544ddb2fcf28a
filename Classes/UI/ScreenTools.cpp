#include "UI/ScreenTools.h"

#include <algorithm>

#include "CoreFight/Cards/CardBase.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

namespace {

std::vector<WeakPtr<Node>> coverers;  // the nodes that block all touches below them

bool isWaitShown() {
    const Node* cover = SystemManager::getInstance()->waitOverlay.get();
    return cover && cover->isVisible();
}

// True if the button is on the current screen and a request is waiting for its reply. The overlay blocks new
// touches, but a second finger may already have been on another button. Buttons above the overlay still work.
bool isCovered(const Node* button) {
    if (!isWaitShown()) return false;
    const Node* screen = SceneManager::getInctanse()->m_curLayer.get();
    const Node* ancestor = button;
    while (ancestor && ancestor != screen) ancestor = ancestor->getParent();
    return ancestor != nullptr;
}

std::function<void(Ref*)> unlessCovered(std::function<void(Ref*)> handler) {
    return [handler = std::move(handler)](Ref* sender) {
        if (!isCovered(static_cast<Node*>(sender))) handler(sender);
    };
}

}  // namespace

// --- Layouts and widgets

Node* addLayout(Node* parent, const std::string& file, int z) {
    Node* layout = Layouts::load(file);
    parent->addChild(layout, z);
    return layout;
}

Node* addMovingLayout(Node* parent, const std::string& file, int z) {
    Node* layout = addLayout(parent, file, z);
    playLayout(layout, file);
    return layout;
}

Timeline* playLayout(Node* layout, const std::string& file, float from, bool loop) {
    Timeline* timeline = Layouts::timeline(file);
    layout->runAction(timeline);
    timeline->play(from, loop);
    return timeline;
}

void playSound(const std::string& file) {
    constexpr bool isSkippedWhilePlaying = false;
    AudioManager::getInstance()->PlaySound(file, isSkippedWhilePlaying);
}

void playClick() {
    playSound("common_click.mp3");
}

void openShop(ShopTab::Value tab) {
    CGameData::getInstance()->storeTab = tab;
    RequestData::getInstance()->send_getStoreConfig();
}

Widget* keepSize(Widget* button) {
    if (auto* growing = dynamic_cast<Button*>(button)) growing->setPressedActionEnabled(false);
    return button;
}

Widget* bindQuietClick(Node* root, const std::string& name, std::function<void(Ref*)> handler) {
    auto* widget = find<Widget>(root, name);
    if (!widget) return nullptr;
    widget->setTouchEnabled(true);
    widget->onClick(unlessCovered(std::move(handler)));
    return widget;
}

Widget* bindClick(Node* root, const std::string& name, std::function<void(Ref*)> handler) {
    return bindQuietClick(root, name, [handler = std::move(handler)](Ref* sender) {
        playClick();
        handler(sender);
    });
}

Widget* bindClick(Node* root, const std::string& name, Callback handler, int tag) {
    Widget* widget = bindClick(root, name, [handler](Ref* sender) { handler(sender); });
    if (widget && tag != -1) widget->setTag(tag);
    return widget;
}

Button* addInvisibleButton(Node* parent, Rect area, std::function<void(Ref*)> handler, int z) {
    auto* button =
        Button::create("icon_jinbi_big.png");  // a button needs a picture, so it is made transparent
    button->setOpacity(0);
    button->setContentSize(area.size);
    button->setPosition(area.origin + Vec2(area.size.width, area.size.height) / 2);
    button->onClick(unlessCovered(std::move(handler)));
    parent->addChild(button, z);
    return button;
}

// --- Texts and pictures

Node* setText(Node* root, const std::string& name, const std::string& words) {
    auto* widget = find<Widget>(root, name);
    if (auto* text = dynamic_cast<Text*>(widget)) text->setString(words);
    if (auto* digits = dynamic_cast<BitmapText*>(widget)) digits->setString(words);
    if (auto* button = dynamic_cast<Button*>(widget)) button->setTitleText(words);
    return widget;
}

void fitText(Node* text, float width) {
    if (text) text->setScale(std::min(width / std::max(text->getContentSize().width, 1.f), 1.f));
}

void setShown(Node* root, const std::string& name, bool isShown) {
    if (auto* node = find<Node>(root, name)) node->setVisible(isShown);
}

void setPicture(Node* root, const std::string& name, const std::string& file) {
    if (auto* image = find<ImageView>(root, name)) image->setPicture(file);
}

Spine* playSpine(const std::string& name, Node* parent, const SpineLook& look) {
    Spine* spine = parent ? CREATE_COMMON_SPINE(name, parent, look.isLight, look.anchor) : nullptr;
    if (!spine) return nullptr;
    if (look.place) spine->setPosition(*look.place);
    spine->setLocalZOrder(look.z);
    spine->setScale(look.scale);
    spine->setAnimation(0, "animation", look.loops);
    return spine;
}

std::string portraitOfPlayer(const char* file, int picture) {
    return format(file, picture + 1L);  // the files are numbered from 1; `1L` cannot overflow
}

std::string pictureOf(const itemMap& item) {
    auto* game = CGameData::getInstance();
    if (item.kind == "exp") return "task_level.png";
    if (item.kind != "card") return game->getImageFromName(item).name;
    const CardBase* card = game->getCardBaseById(item.name);
    return format("%s_card_head.png", card ? card->picture : "1");
}

std::string cardIdOf(int number) {
    return format("%d_card", number);
}

bool isCard(const std::string& id) {
    return id.find("card") != std::string::npos;
}

std::string favourWords(int skill) {
    const auto& wins = CGameData::getInstance()->favourWins;
    const bool needsWins = skill > 0 && skill <= static_cast<int>(wins.size());
    return needsWins ? format(translated("Opens after %d won battles"), wins[static_cast<size_t>(skill) - 1])
                     : "";
}

void showItem(Node* root, const itemMap& item, int place) {
    const std::string number = std::to_string(place), name = "Text_MC" + number;
    if (auto* icon = find<ImageView>(root, "Image_JL" + number)) {
        icon->setPicture(pictureOf(item));
    }
    setText(root, "Text_JL" + number, std::to_string(item.count));
    if (findIfAny(root, name)) setText(root, name, CGameData::getInstance()->getNameFromItemMap(item));
}

// --- Lists

TableView* addList(Node* parent, TableViewDataSource* source, Rect area, ScrollDirection direction, int z) {
    auto* list = TableView::create(source, area.size);
    list->setDirection(direction);
    list->setTopDown(true);
    list->setPosition(area.origin);
    parent->addChild(list, z);
    return list;
}

TableViewCell* emptyCell(TableView* table) {
    TableViewCell* cell = table->dequeueCell();
    if (!cell) return TableViewCell::create();
    cell->removeAllChildren();
    return cell;
}

// --- Pop-ups

TouchListener* swallowTouches(Node* node) {
    Input::cancelTouches();  // a finger that is already down must not press a button below this node
    auto* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [](Touch*, Event*) { return true; };
    node->addListener(listener);
    std::erase_if(coverers, [](const WeakPtr<Node>& one) { return !one; });
    coverers.emplace_back(node);
    return listener;
}

bool isFree(const Node* screen) {
    return !isWaitShown() && std::ranges::none_of(coverers, [screen](const WeakPtr<Node>& one) {
        return one && one.get() != screen && one->isRunning() && one->isShown();
    });
}

void closeBox(Node* box, std::function<void()> done) {
    auto fade = [box] {
        for (Node* child : box->getChildren()) child->runAction(fadeOut(0.1f));
    };
    box->runAction(
        sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1.f), call(fade), wait(0.1f), call(std::move(done))));
}

// --- Guides

bool isGuideWaiting(const std::string& flag) {
    return CGameData::getInstance()->valueOfNewBieType(flag) > 0;
}

bool isGuideRunning(const std::string& flag) {
    return CGameData::getInstance()->isFunctionGuide && isGuideWaiting(flag);
}

bool isGuided(const std::string& flag) {
    return isGuideWaiting(flag) && CGameData::getInstance()->guideFlagName == flag;
}

void bringGuide(const std::string& flag) {
    if (isGuideWaiting(flag)) CGameData::getInstance()->isFunctionGuide = true;
}

void tellGuide(const std::string& flag) {
    if (isGuideWaiting(flag)) MaskLayer::getInstance()->MaskCallbackTarget();
}

// --- Countdowns

Countdown splitCountdown(long seconds) {
    seconds = std::max(0L, seconds);
    auto part = [](long value) { return static_cast<int>(value); };
    return {part(seconds / 86400), part(seconds / 3600 % 24), part(seconds / 60 % 60), part(seconds % 60)};
}

long secondsUntil(long moment) {
    return std::max(0L, moment - CGameData::getInstance()->getTimeStampStr());
}

std::string countdownWords(long seconds, const CountdownKeys& keys) {
    Countdown left = splitCountdown(seconds);
    if (left.days > 0 && keys.days) return format(textOf(keys.days), left.days, left.hours, left.minutes);
    left.hours += left.days * 24;
    if (left.hours > 0) return format(textOf(keys.hours), left.hours, left.minutes);
    if (left.minutes > 0) return format(textOf(keys.minutes), left.minutes, left.seconds);
    return format(textOf(keys.seconds), left.seconds);
}

std::string clockWords(long seconds) {
    return format("%02ld:%02ld:%02ld", seconds / 3600, seconds / 60 % 60, seconds % 60);
}
