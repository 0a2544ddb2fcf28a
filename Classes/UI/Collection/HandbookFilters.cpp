// The row of cities below the handbook's cards, the filter for colours, and the team for which the player
// picks a card. The code calls a city a camp, like the tables of cards.
#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ParseEncryption.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/FlagStrip.h"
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

constexpr float campWidth = 100, firstCampX = 40;
constexpr float frameMargin = 52;    // from the left edge of the frame to the marked city
constexpr float edgeTolerance = 30;  // a city is marked when its first card is this close to the left edge
constexpr int markedOpacity = 255, unmarkedOpacity = 120;
constexpr Rect colourArea{115, 180, 535, 100};  // a tap outside closes the filter
constexpr Vec2 openBarPlace{0, -35}, closedBarPlace{-500, -35};
constexpr Vec2 firstStone{80, 7.5f};  // in the bar
constexpr float stoneDistance = 70, stoneScale = 0.69f;

std::string stoneOf(int colour) {
    return colour == Handbook::allColours ? "stone_8.png" : format("stonex_%d.png", colour);
}

}  // namespace

// --- Cities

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
    toLower = bindArrow("btn_JTZ", -1);
    toHigher = bindArrow("btn_JTY", 1);
    if (toHigher) toHigher->setScaleX(-1);  // both have the picture of the left one
    ScrollView* row = ScrollView::create({1090, 120});
    row->setDirection(ScrollDirection::Horizontal);
    row->setPosition(180, 0);
    bar->addChild(row);
    strip = row;
    downShow(bar, {0, -108}, {0, 0});
}

void Handbook::CreateDownBtnInfo() {
    if (!strip) return;
    strip->removeAllChildren();
    campButtons.clear();
    if (markedCamp >= static_cast<int>(camps.size())) markedCamp = 0;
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
            if (i != markedCamp) chooseCamp(i);
        }));
        campButtons.emplace_back(button);
        if (!button) continue;
        const std::string totem = format("tuteng_%d.png", id);
        button->loadTextures(totem, totem, "");
        if (tab == Owned) addNewCount(button, id);
    }
    strip->setInnerSize({campWidth * static_cast<float>(camps.size()) + firstCampX, 100});
    markCamp(markedCamp);
}

// Shows how many new cards the player has from a city.
void Handbook::addNewCount(Node* button, int campId) {
    const auto& newCards = CGameData::getInstance()->teamCardSprites;  // despite its name
    const auto count =
        std::ranges::count_if(newCards, [&](const CardSprite* card) { return card->camp == campId; });
    if (count == 0) return;
    Node* badge = addLayout(button, "gundong_1.csb");
    badge->setScale(1.54f);
    badge->setPosition(120, 100);
    setText(badge, "Text_SL", std::to_string(count));
}

void Handbook::markCamp(int index) {
    markedCamp = index;
    for (int i = 0; i < static_cast<int>(campButtons.size()); ++i) {
        if (Button* button = campButtons[static_cast<size_t>(i)])
            button->setOpacity(i == index ? markedOpacity : unmarkedOpacity);
    }
    const int last = static_cast<int>(camps.size()) - 1;
    if (selector) {
        selector->setVisible(last >= 0);
        selector->setPosition(campWidth * static_cast<float>(index) + firstCampX - frameMargin, 0);
    }
    showArrow(toLower, index > 0);
    showArrow(toHigher, index < last);
}

void Handbook::chooseCamp(int index) {
    if (index < 0 || index >= static_cast<int>(camps.size())) return;
    markCamp(index);
    scollTable();
}

void Handbook::scollTable() {
    if (camps.empty() || !table) return;
    const int first = camps[static_cast<size_t>(markedCamp)].firstCard;
    isScrollingByCode = true;
    table->setContentOffset({-cardWidth * static_cast<float>(first), 0});
    isScrollingByCode = false;
}

// Marks the city of the first visible card, which is the last city whose first card has reached the left
// edge.
void Handbook::scrollViewDidScroll(ScrollView* view) {
    if (isScrollingByCode || view != table.get()) return;
    const float scrolled = -table->getContentOffset().x;
    for (int i = static_cast<int>(camps.size()) - 1; i >= 0; --i) {
        const float firstCardX = cardWidth * static_cast<float>(camps[static_cast<size_t>(i)].firstCard);
        if (scrolled > firstCardX - edgeTolerance) {
            if (i != markedCamp) markCamp(i);
            return;
        }
    }
}

// --- Colours

// Opens a bar with a stone for each choice except the current one. The bar slides in from the left; the
// clipping hides the part that is still outside.
void Handbook::createColorLayer() {
    if (!colourHolder || colourBar) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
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
    Vec2 place = firstStone;
    for (int choice = allColours; choice >= 0; --choice) {
        if (choice == colour) continue;
        Button* stone = Button::create(stoneOf(choice), stoneOf(choice));
        stone->setScale(stoneScale);
        stone->setAnchorPoint({0, 0});
        stone->setPosition(place);
        stone->setName(format("colour_%d", choice));
        stone->setTouchEnabled(true);
        stone->onClick([this, choice](Ref*) { Typeofcolorcb(choice); });
        bar->addChild(stone);
        place.x += stoneDistance;
    }
    bar->setPosition(closedBarPlace);
    bar->runAction(moveTo(0.1f, openBarPlace));
    // While the bar is closing, `colourBar` is null, and touches go to the handbook below. Without
    // `isTappedAt`, the next tap on the handbook could count as an accidental double tap and be ignored.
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
    markedCamp = 0;
    if (auto* icon = dynamic_cast<ImageView*>(colourIcon.get())) icon->setPicture(stoneOf(colour));
    creatCardInfo();
}

// --- Picking a card for a team

const Army* Handbook::editedTeam() const {
    if (getOpenersTeam) return getOpenersTeam();  // the team screen before a battle has set this
    const auto* game = CGameData::getInstance();
    if (game->cityTeamOpen) return game->myMaster->cityWarArmy;  // `CityTeam` is open
    if (game->specialMaster) return game->specialMaster->army;   // a challenge room lends the player a team
    return game->myMaster->army;
}

bool Handbook::isInTeam(const CardBase* card) const {
    const Army* team = editedTeam();
    return team && std::ranges::any_of(team->cards, [card](auto* member) { return member->id == card->id; });
}

int Handbook::copiesLeft(const CardBase* card) const {
    const Army* team = editedTeam();
    if (!team) return card->num;
    const auto used =
        std::ranges::count_if(team->cards, [&](const CardSprite* member) { return member->id == card->id; });
    return card->num - static_cast<int>(used);
}

// Callback of a card's pop-up. If the player has decided there to add the card to the team, calls back the
// screen with the team and closes the handbook. Otherwise, the pop-up has changed the card or closed, so the
// handbook only draws its cards again.
void Handbook::UpdataArm(Ref* sender) {
    auto* chosen = dynamic_cast<Cardmoreinfolayer*>(sender);
    if (!chosen || chosen->lastActionTag != Cardmoreinfolayer::joining) return UpDate(nullptr);
    const CardBase* card =
        CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(cardIdOf(chosen->getCardId()));
    if (!card || copiesLeft(card) <= 0)
        return chosen->CreateTIPLayer(textOf("key563"));  // "Every copy of this card is already in the team."
    const RefPtr<Handbook> held = this;
    UICallbackTarget();  // slides the panels of the team screen in again
    picked(this);
    removeFromParent();
}
