// The handbook's filter for colours: a bar with a stone for each colour, and one for all colours.

#include "Tools/ParseEncryption.h"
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

constexpr Vec2 openBarPlace{0, -35}, closedBarPlace{-500, -35};
constexpr Rect barArea{115, 180, 535, 100};  // on the screen, while the bar is open
constexpr float slideSeconds = 0.1f;

std::string stoneOf(int colour) {
    return colour == Handbook::allColours ? "stone_8.png" : format("stonex_%d.png", colour);
}

}  // namespace

// Opens the bar. It slides in from the left; a window hides the part that is still outside.
void Handbook::createColorLayer() {
    if (!colourHolder || colourWindow) return;
    auto* rightOfEdge = DrawNode::create();
    rightOfEdge->drawPolygon({{0, -200}, {1334, -200}, {1334, 750}, {0, 750}}, {255, 255, 255, 255});
    colourWindow = ClippingNode::create(rightOfEdge);
    colourHolder->addChild(colourWindow);
    colourBar = Node::create();
    colourWindow->addChild(colourBar);
    if (Sprite* ground = Sprite::create("pic_yansebg.png")) {
        ground->setPosition(284, 35);
        colourBar->addChild(ground);
    }
    addStones();
    colourBar->setPosition(closedBarPlace);
    colourBar->runAction(moveTo(slideSeconds, openBarPlace));
    closeColoursByTapOutside();
}

// Adds a stone for each choice except the current one.
void Handbook::addStones() {
    ParseEncryption::getInstance()->ParseIMG("fightRES1");  // the pictures of the stones
    constexpr Vec2 firstStone{80, 7.5f};
    constexpr float stoneDistance = 70;
    Vec2 place = firstStone;
    for (int choice = allColours; choice >= 0; --choice) {
        if (choice == colour) continue;
        Button* stone = Button::create(stoneOf(choice), stoneOf(choice));
        stone->setScale(0.69f);
        stone->setAnchorPoint({0, 0});
        stone->setPosition(place);
        stone->setName(format("colour_%d", choice));
        stone->setTouchEnabled(true);
        stone->onClick([this, choice](Ref*) { Typeofcolorcb(choice); });
        colourBar->addChild(stone);
        place.x += stoneDistance;
    }
}

// While the bar is closing, touches reach the handbook below. `isTappedAt` tells the engine that the bar does
// not receive them. Otherwise, the engine could ignore the next tap on the handbook as an accidental double
// tap.
void Handbook::closeColoursByTapOutside() {
    const auto isOpen = [this] { return colourWindow.get() != nullptr; };  // null while the bar is closing
    TouchListener* listener = swallowTouches(colourWindow);
    listener->onTouchBegan = [isOpen](Touch*, Event*) { return isOpen(); };
    listener->isTappedAt = [isOpen](Vec2) { return isOpen(); };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!barArea.contains(touch->getLocation())) closeColours();
    };
}

void Handbook::closeColours() {
    if (!colourWindow) return;
    colourBar->runAction(moveTo(slideSeconds, closedBarPlace));
    colourWindow->runAction(sequence(wait(slideSeconds), removeSelf()));
    colourWindow = nullptr;
}

// Runs when the player has tapped a stone.
void Handbook::Typeofcolorcb(int chosen) {
    playClick();
    if (!colourWindow) return;  // the bar is already closing
    closeColours();
    colour = chosen;
    markedCamp = 0;
    if (auto* icon = dynamic_cast<ImageView*>(colourIcon.get())) icon->setPicture(stoneOf(colour));
    creatCardInfo();
}
