// The animation of a box that jumps to the middle of the screen and opens.
#include "UI/CityConstruction/OpeningBox.h"

#include "UI/CityConstruction/CityTools.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"

namespace {

constexpr const char *openBox = "icon_baoxiang01.png", *fullBox = "icon_baoxiang02.png";
constexpr float secondsPerFrame = 1 / 60.f;
// The box rests, jumps, flattens while it falls, lands, trembles and opens. These frames count from the start
// of the animation.
constexpr int jumpFrame = 13, flatteningFrame = 21, landingFrame = 26, tremblingFrame = 35, openingFrame = 52;

// Returns the seconds between the beginning of the jump and this frame.
constexpr float sinceJump(int frameNumber) {
    return static_cast<float>(frameNumber - jumpFrame) * secondsPerFrame;
}

constexpr float jumpHeight = 175;
constexpr int boxZ = 1000;
constexpr float smallScale = 0.36f, fullScale = 2;
constexpr float flatHeight = 1.9f, springHeight = 2.06f;  // vertical scales when the box lands
constexpr Vec2 landingPlace{677, 375};                    // of the box's centre
constexpr Vec2 shiftOfOpenBox{37, -12};

}  // namespace

OpeningBox* OpeningBox::create(Vec2 from) {
    return make<OpeningBox>(from);
}

bool OpeningBox::init(Vec2 from) {
    playSound("battle_card_convert.mp3");
    addBox(from);
    addLights();
    return true;
}

void OpeningBox::addBox(Vec2 from) {
    Sprite* box = Sprite::create(fullBox);
    box->setAnchorPoint({1, 0});
    box->setScale(smallScale);
    box->setPosition(from);
    addChild(box, boxZ);

    const auto [width, height] = box->getContentSize();
    const Vec2 fromCentreToCorner = Vec2(width, -height) * (fullScale / 2);  // the corner is the anchor
    const Vec2 corner = landingPlace + fromCentreToCorner, above = corner + Vec2(0, jumpHeight);
    constexpr float tension = 0;
    auto* jump = splineTo(sinceJump(landingFrame), {from, above, corner}, tension);
    constexpr float flatteningSeconds = (landingFrame - flatteningFrame) * secondsPerFrame;
    auto* growth = sequence(
        scaleTo(sinceJump(flatteningFrame), fullScale), scaleTo(flatteningSeconds, fullScale, flatHeight),
        scaleTo(3 * secondsPerFrame, fullScale, springHeight), scaleTo(3 * secondsPerFrame, fullScale));
    auto* shake = sequence(turnTo(2 * secondsPerFrame, 6.375f), turnTo(2 * secondsPerFrame, -6.375f));
    auto* tremble =
        sequence(wait(sinceJump(tremblingFrame)), repeat(shake, 4), turnTo(2 * secondsPerFrame, 0));
    auto* blink = sequence(fadeOut(0.01f), fadeIn(4 * secondsPerFrame));  // at the beginning of the jump
    auto* open = sequence(wait(sinceJump(openingFrame)), call([this, box] {
                              box->setPicture(openBox);
                              box->setPosition(box->getPosition() + shiftOfOpenBox);
                              hasOpened = true;
                          }));
    box->runAction(sequence(wait(jumpFrame * secondsPerFrame), together(jump, growth, tremble, blink, open)));

    playSpine("interface_zhengfubaoxiang05", box,  // a glow on the box
              {.place = Vec2(120, 150), .z = 10, .isLight = true, .loops = true});
}

void OpeningBox::addLights() {
    const auto play = [this](int startFrame, const char* name, const SpineLook& look) {
        playSpineLater(static_cast<float>(startFrame) * secondsPerFrame, name, this, look);
    };
    // Sparks when the box lands
    play(landingFrame - 1, "interface_zhengfubaoxiang01",
         {.place = Vec2(657, 288), .z = boxZ - 1, .isLight = true});
    // A flash when it opens, and then turning rays and rising sparks
    play(openingFrame - 3, "interface_zhengfubaoxiang03", {.place = Vec2(690, 415), .z = boxZ - 2});
    play(openingFrame - 2, "interface_zhengfubaoxiang02",
         {.place = Vec2(661, 289), .z = boxZ + 1, .isLight = true, .loops = true});
    play(openingFrame - 2, "interface_zhengfubaoxiang06",
         {.place = Vec2(645, 352), .z = boxZ + 1, .isLight = true, .loops = true});
    play(openingFrame - 2, "interface_zhengfubaoxiang04",
         {.place = Vec2(686, 417), .z = boxZ + 2, .isLight = true, .loops = true});
}
