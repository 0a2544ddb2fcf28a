#include "UI/Collection/ColourBar.h"

#include "Tools/ParseEncryption.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"

namespace {

constexpr Vec2 openPlace{0, -35}, closedPlace{-500, -35};
constexpr Rect openArea{115, 180, 535, 100};  // in screen coordinates
constexpr float slideSeconds = 0.1f;

}  // namespace

std::string ColourBar::stoneOf(int colour) {
    return colour == allColours ? "stone_8.png" : format("stonex_%d.png", colour);
}

ColourBar* ColourBar::create(int currentColour, Choice onChoice) {
    return make<ColourBar>(currentColour, std::move(onChoice));
}

bool ColourBar::init(int currentColour, Choice callback) {
    onChoice = std::move(callback);
    auto* rightOfEdge = DrawNode::create();
    rightOfEdge->drawPolygon({{0, -200}, {1334, -200}, {1334, 750}, {0, 750}}, {255, 255, 255, 255});
    setStencil(rightOfEdge);
    bar = Node::create();
    addChild(bar);
    if (Sprite* ground = Sprite::create("pic_yansebg.png")) {
        ground->setPosition(284, 35);
        bar->addChild(ground);
    }
    addStones(currentColour);
    bar->setPosition(closedPlace);
    bar->runAction(moveTo(slideSeconds, openPlace));
    closeByTapOutside();
    return true;
}

// Adds a stone for each choice except the current one.
void ColourBar::addStones(int currentColour) {
    ParseEncryption::getInstance()->ParseIMG("fightRES1");  // the pictures of the stones
    constexpr Vec2 firstStone{80, 7.5f};
    constexpr float stoneDistance = 70;
    Vec2 place = firstStone;
    for (int colour = allColours; colour >= 0; --colour) {
        if (colour == currentColour) continue;
        Button* stone = Button::create(stoneOf(colour), stoneOf(colour));
        stone->setScale(0.69f);
        stone->setAnchorPoint({0, 0});
        stone->setPosition(place);
        stone->setName(format("colour_%d", colour));
        stone->setTouchEnabled(true);
        stone->onClick([this, colour](Ref*) { choose(colour); });
        bar->addChild(stone);
        place.x += stoneDistance;
    }
}

// While the bar is closing, touches reach the handbook below. `isTappedAt` tells the engine that the bar does
// not receive them. Otherwise, the engine could ignore the next tap on the handbook as an accidental double
// tap.
void ColourBar::closeByTapOutside() {
    TouchListener* listener = swallowTouches(this);
    listener->onTouchBegan = [this](Touch*, Event*) { return isOpen(); };
    listener->isTappedAt = [this](Vec2) { return isOpen(); };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!openArea.contains(touch->getLocation())) close();
    };
}

void ColourBar::choose(int colour) {
    playClick();
    if (isClosing) return;
    close();
    onChoice(colour);
}

void ColourBar::close() {
    if (isClosing) return;
    isClosing = true;
    bar->runAction(moveTo(slideSeconds, closedPlace));
    runAction(sequence(wait(slideSeconds), removeSelf()));
}
