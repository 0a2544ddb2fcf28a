// The row of cities below the handbook's cards. The code calls a city a "camp", as the card tables do.

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "UI/Collection/Handbook.h"
#include "UI/FlagStrip.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"

namespace {

constexpr float campWidth = 100;

float campX(int index) {
    constexpr float firstCampX = 40;
    return campWidth * static_cast<float>(index) + firstCampX;
}

}  // namespace

// Adds the row and the arrows beside it.
void Handbook::createScroll() {
    Node* place = find(backdrop.get(), "FileNode_xia");
    if (!place) return;
    Node* bar = Node::create();
    place->addChild(bar);
    Node* layout = addLayout(bar, "tujianxia.csb");
    auto bindArrow = [this, layout](const char* name, int direction) {
        Widget* arrow =
            bindClick(layout, name, [this, direction](Ref*) { chooseCamp(markedCamp + direction); });
        return static_cast<Button*>(arrow);
    };
    previousArrow = bindArrow("btn_JTZ", -1);
    nextArrow = bindArrow("btn_JTY", 1);
    if (nextArrow) nextArrow->setScaleX(-1);  // both arrows use the picture of the left one
    ScrollView* row = ScrollView::create({1090, 120});
    row->setDirection(ScrollDirection::Horizontal);
    row->setPosition(180, 0);
    bar->addChild(row);
    strip = row;
    downShow(bar, {0, -108}, {0, 0});
}

// Fills the row with the cities whose cards are in the handbook.
void Handbook::CreateDownBtnInfo() {
    if (!strip) return;
    strip->removeAllChildren();
    campButtons.clear();
    if (markedCamp >= std::ssize(camps)) markedCamp = 0;
    Sprite* frame = Sprite::create("pic_xuanzhong01.png");
    frame->setAnchorPoint({0, 0});
    strip->addChild(frame, -1);
    selector = frame;
    for (int i = 0; i < std::ssize(camps); ++i) {
        const int id = camps[i].id;
        Node* cell = addLayout(strip, "gundong.csb");
        cell->setScale(0.8f);
        cell->setPosition(campX(i), 0);
        auto* button = static_cast<Button*>(bindClick(cell, "bnt_ZY", [this, i](Ref*) { chooseCamp(i); }));
        campButtons.emplace_back(button);
        if (!button) continue;
        const std::string totem = format("tuteng_%d.png", id);
        button->loadTextures(totem, totem, "");
        if (tab == Owned) addNewCount(button, id);
    }
    strip->setInnerSize({campX(static_cast<int>(camps.size())), 100});
    markCamp(markedCamp);
}

// Shows how many new cards the player has from a city.
void Handbook::addNewCount(Node* button, int campId) {
    const auto& newCards = CGameData::getInstance()->teamCardSprites;  // despite the name, only the new cards
    const auto count =
        std::ranges::count_if(newCards, [&](const CardSprite* card) { return card->camp == campId; });
    if (count == 0) return;
    Node* badge = addLayout(button, "gundong_1.csb");
    badge->setScale(1.54f);
    badge->setPosition(120, 100);
    setText(badge, "Text_SL", std::to_string(count));
}

void Handbook::markCamp(int index) {
    constexpr int markedOpacity = 255, unmarkedOpacity = 120;
    constexpr float frameMargin = 52;  // from the left edge of the frame to the marked city
    markedCamp = index;
    for (int i = 0; i < std::ssize(campButtons); ++i) {
        if (Button* button = campButtons[i]) button->setOpacity(i == index ? markedOpacity : unmarkedOpacity);
    }
    const int last = static_cast<int>(camps.size()) - 1;
    if (selector) {
        selector->setVisible(last >= 0);
        selector->setPosition(campX(index) - frameMargin, 0);
    }
    showArrow(previousArrow, index > 0);
    showArrow(nextArrow, index < last);
}

void Handbook::chooseCamp(int index) {
    const bool isInRow = index >= 0 && index < std::ssize(camps);
    if (!isInRow || index == markedCamp) return;
    markCamp(index);
    scollTable();
}

// Scrolls to the first card of the marked city.
void Handbook::scollTable() {
    if (camps.empty() || !table) return;
    isScrollingByCode = true;
    table->setContentOffset({-camps[markedCamp].firstCardX(), 0});
    isScrollingByCode = false;
}

// Marks the last city whose first card has reached the left edge.
void Handbook::scrollViewDidScroll(ScrollView* view) {
    if (isScrollingByCode || view != table.get()) return;
    constexpr float edgeTolerance = 30;
    const float leftEdge = edgeTolerance - table->getContentOffset().x;
    const auto hasReachedEdge = [leftEdge](const Camp& camp) { return camp.firstCardX() < leftEdge; };
    const int last = static_cast<int>(std::ranges::count_if(camps, hasReachedEdge)) - 1;
    if (last >= 0 && last != markedCamp) markCamp(last);
}
