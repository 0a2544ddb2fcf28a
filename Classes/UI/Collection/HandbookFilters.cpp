// The row of cities below the handbook's cards, the filter for colours, and the team for which the player
// picks a card.
#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ParseEncryption.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

namespace {

constexpr float cardWidth = 332.5f, campWidth = 100, firstCampX = 40;
constexpr float edgeTolerance = 30;  // a city is marked when its first card is this close to the left edge
constexpr int markedOpacity = 255, unmarkedOpacity = 120;
constexpr Rect colourArea{115, 180, 535, 100};  // a tap outside closes the filter
constexpr Vec2 openBarPlace{0, -35}, closedBarPlace{-500, -35};

std::string stoneOf(int colour) {
    return colour == GemColour::energies ? "stone_8.png" : format("stonex_%d.png", colour);
}

}  // namespace

// --- Cities

void Handbook::createScroll() {
    Node* place = find(backdrop.get(), "FileNode_xia");
    if (!place) return;
    Node* bar = Node::create();
    place->addChild(bar);
    Node* layout = addLayout(bar, "tujianxia.csb");
    toLower = static_cast<Button*>(bindClick(layout, "btn_JTZ", [this](Ref*) { chooseCamp(camp - 1); }));
    toHigher = static_cast<Button*>(bindClick(layout, "btn_JTY", [this](Ref*) { chooseCamp(camp + 1); }));
    if (toHigher) toHigher->setScaleX(-1);  // both have the picture of the left one
    ScrollView* row = ScrollView::create({1090, 120});
    row->setDirection(ScrollDirection::Horizontal);
    row->setPosition(180, 0);
    bar->addChild(row);
    strip = row;
    downShow(bar, {0, -108}, {0, 0}, true);
}

void Handbook::CreateDownBtnInfo() {
    if (!strip) return;
    strip->removeAllChildren();
    campButtons.clear();
    if (camp >= static_cast<int>(camps.size())) camp = 0;
    Sprite* frame = Sprite::create("pic_xuanzhong01.png");
    frame->setAnchorPoint({0, 0});
    strip->addChild(frame, -1);
    selector = frame;
    for (int i = 0; i < static_cast<int>(camps.size()); ++i) {
        const int id = camps[static_cast<size_t>(i)].id;
        Node* cell = addLayout(strip, "gundong.csb");
        cell->setScale(0.8f);
        cell->setPosition(campWidth * static_cast<float>(i) + firstCampX, 0);
        auto* button = static_cast<Button*>(bindClick(cell, "bnt_ZY", [this, i](Ref*) {
            if (i != camp) chooseCamp(i);
        }));
        campButtons.emplace_back(button);
        if (!button) continue;
        const std::string totem = format("tuteng_%d.png", id);
        button->loadTextures(totem, totem, "");
        if (tab == Owned) addNewCount(button, id);
    }
    strip->setInnerSize({campWidth * static_cast<float>(camps.size()) + firstCampX, 100});
    markCamp(camp);
}

// Shows how many new cards the player has from a city.
void Handbook::addNewCount(Node* button, int campId) {
    const auto& newCards = CGameData::getInstance()->teamCardSprites;
    const auto count =
        std::ranges::count_if(newCards, [&](const CardSprite* card) { return card->camp == campId; });
    if (count == 0) return;
    Node* badge = addLayout(button, "gundong_1.csb");
    badge->setScale(1.54f);
    badge->setPosition(120, 100);
    setText(badge, "Text_SL", std::to_string(count));
}

void Handbook::markCamp(int index) {
    camp = index;
    const int last = static_cast<int>(camps.size()) - 1;
    for (int i = 0; i <= last; ++i) {
        if (Button* button = campButtons[static_cast<size_t>(i)])
            button->setOpacity(i == camp ? markedOpacity : unmarkedOpacity);
    }
    if (selector) {
        selector->setVisible(last >= 0);
        selector->setPosition(campWidth * static_cast<float>(camp) + firstCampX - 52, 0);
    }
    for (auto [arrow, isActive] :
         {std::pair(toLower.get(), camp > 0), std::pair(toHigher.get(), camp < last)}) {
        if (!arrow) continue;
        const char* picture = isActive ? "btn_jiantou02.png" : "btn_jiantou01.png";
        arrow->loadTextureNormal(picture);
        arrow->loadTexturePressed(picture);
    }
}

void Handbook::chooseCamp(int index) {
    if (index < 0 || index >= static_cast<int>(camps.size())) return;
    campFollowsCards = false;
    markCamp(index);
    scollTable();
}

// Scrolls to the first card of the marked city.
void Handbook::scollTable() {
    if (camps.empty() || !table) return;
    const int first = camps[static_cast<size_t>(camp)].firstCard;
    table->setContentOffset({-cardWidth * static_cast<float>(first), 0});
    campFollowsCards = true;
}

// Marks the city of the first visible card.
void Handbook::scrollViewDidScroll(ScrollView* view) {
    if (!campFollowsCards || view != table.get()) return;
    const float offset = table->getContentOffset().x;
    for (int i = static_cast<int>(camps.size()) - 1; i >= 0; --i) {
        const int first = camps[static_cast<size_t>(i)].firstCard;
        if (offset >= -cardWidth * static_cast<float>(first) + edgeTolerance) continue;
        if (i != camp) markCamp(i);
        return;
    }
}

// --- Colours

void Handbook::createColorLayer() {
    if (!colourHolder || colourBar) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    auto* shape = DrawNode::create();
    shape->drawPolygon({{0, -200}, {1334, -200}, {1334, 750}, {0, 750}}, {255, 255, 255, 255});
    auto* window = ClippingNode::create(shape);
    colourHolder->addChild(window);
    colourBar = window;
    Node* bar = Node::create();
    window->addChild(bar);
    if (Sprite* ground = Sprite::create("pic_yansebg.png")) {
        ground->setPosition(284, 35);
        bar->addChild(ground);
    }
    float x = 80;
    for (int choice = allColours; choice >= 0; --choice) {
        if (choice == colour) continue;
        Button* stone = Button::create(stoneOf(choice), stoneOf(choice));
        stone->setScale(0.69f);
        stone->setAnchorPoint({0, 0});
        stone->setPosition(x, 7.5f);
        stone->setName(format("colour_%d", choice));
        stone->setTouchEnabled(true);
        stone->onClick([this, choice](Ref*) { Typeofcolorcb(choice); });
        bar->addChild(stone);
        x += 70;
    }
    bar->setPosition(closedBarPlace);
    bar->runAction(moveTo(0.1f, openBarPlace));
    // While the bar slides out, `colourBar` is null and touches go to the handbook.
    TouchListener* listener = swallowTouches(window);
    listener->onTouchBegan = [this](Touch*, Event*) { return colourBar.get() != nullptr; };
    listener->isTappedAt = [this](Vec2) { return colourBar.get() != nullptr; };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!colourArea.contains(touch->getLocation())) closeColours();
    };
}

void Handbook::closeColours() {
    if (!colourBar) return;
    Node* bar = colourBar->getChildren().empty() ? nullptr : *colourBar->getChildren().begin();
    if (bar) bar->runAction(moveTo(0.1f, closedBarPlace));
    colourBar->runAction(sequence(wait(0.1f), removeSelf()));
    colourBar = nullptr;
}

void Handbook::Typeofcolorcb(int chosen) {
    playClick();
    if (!colourBar) return;  // the bar is already closing
    closeColours();
    colour = chosen;
    camp = 0;
    if (auto* icon = dynamic_cast<ImageView*>(colourIcon.get())) icon->setPicture(stoneOf(colour));
    creatCardInfo();
}

// --- Picking a card for a team

const Army* Handbook::editedTeam() const {
    if (getOpenersTeam) return getOpenersTeam();
    const auto* game = CGameData::getInstance();
    if (game->cityTeamOpen) return game->myMaster->cityWarArmy;
    return game->specialMaster ? game->specialMaster->army : game->myMaster->army;
}

int Handbook::copiesLeft(const CardBase* card) const {
    const Army* team = editedTeam();
    if (!team) return card->num;
    const auto used =
        std::ranges::count_if(team->cards, [&](const CardSprite* member) { return member->id == card->id; });
    return card->num - static_cast<int>(used);
}

// If the player has decided in the card's pop-up to add the card to the team, calls back the screen with the
// team and closes the handbook.
void Handbook::UpdataArm(Ref* sender) {
    auto* chosen = dynamic_cast<Cardmoreinfolayer*>(sender);
    if (!chosen || chosen->lastActionTag != Cardmoreinfolayer::joining) return UpDate(nullptr);
    const CardBase* card =
        CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(format("%d_card", chosen->getCardId()));
    if (!card || copiesLeft(card) <= 0) return chosen->CreateTIPLayer(textOf("key563"));
    const RefPtr<Handbook> held = this;
    UICallbackTarget();
    picked(this);
    removeFromParent();
}
