// The celebration of a conquered city on the world map:
//
// 1. `prepareCelebration` darkens the map when it opens.
// 2. `celebrate` zooms in on the city. Fireworks light it up, and then the box of its last stage opens.
// 3. The player takes the rewards.
// 4. `removeCelebration` makes the map bright again.
//
// `CityAssemble` calls these functions when the map reaches the next `Phase`.
#include <algorithm>

#include "Parse/CGameData.h"
#include "UI/CityConstruction/CityAssemble.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

constexpr Vec2 screenCentre{667, 375};
constexpr int signZ = 100, popupZ = 1000;
constexpr int nightZ = 100;  // in front of all cities until `lightUp` raises the conquered one
constexpr Color4B nightColour{8, 12, 40, 175};
constexpr float bannerWidth = 560;

constexpr float celebrationScale = 1.35f, zoomSeconds = 0.9f;
constexpr float secondsUntilFireworks = 0.7f, fireworksSeconds = 2.1f, boxSeconds = 1.6f;

// Gives the player the box of the city's last stage. Returns false if this stage has no box. The reward
// appears after the celebration (see `delaysRewards`). If the player leaves the map before that, the next
// screen shows it.
bool giveLastBox(const std::string& cityId) {
    auto* game = CGameData::getInstance();
    const int lastStage = game->getCurrentCityConquerNUm(cityId);
    const bool hasBox = std::ranges::count(game->getCurrentConquerBoxAward(cityId), lastStage) > 0;
    if (hasBox) game->loginAwards.push_back(boxOf(cityId, lastStage));
    return hasBox;
}

}  // namespace

// Centres the map on the city, and darkens the map.
void CityAssemble::prepareCelebration(int city) {
    phase = Phase::BeforeCelebration;
    celebratedCity = city;
    const Node* button = cities[static_cast<size_t>(city)].button;
    motion.drag(screenCentre - mapPanel->convertToWorldSpace(button->getPosition()));
    const Size map = mapPanel->getContentSize();
    night = ColorLayer::create(nightColour, map.width, map.height);
    mapPanel->addChild(night, nightZ);
}

// Lights up the city in the dark, with fireworks. Then the box of its last stage opens. The boxes of all
// other stages open on the city's own screen, but the player does not return there after the last stage.
void CityAssemble::celebrate() {
    phase = Phase::Celebration;
    const auto& [button, signHolder] = cities[static_cast<size_t>(celebratedCity)];
    const Vec2 place = mapPanel->convertToWorldSpace(button->getPosition());
    motion.setFixedPoint(place);
    mapPanel->runAction(easeIn(scaleTo(zoomSeconds, celebrationScale), 0.5f));

    const bool hasBox = giveLastBox(std::to_string(celebratedCity));
    auto startFireworks = [this, holder = signHolder] {
        OpenCityActionShow(holder);
        lightUp(celebratedCity);
    };
    auto* boxOpens = hasBox ? sequence(call([this, place] { openBox(place); }), wait(boxSeconds)) : nullptr;
    runAction(sequence(wait(secondsUntilFireworks), call(startFireworks), wait(fireworksSeconds), boxOpens,
                       call([this] { phase = Phase::Rewards; })));
}

void CityAssemble::OpenCityActionShow(Node* signHolder) {
    playSound("common_city_conquest.mp3");
    const auto play = [signHolder](float delaySeconds, const char* name, const SpineLook& look) {
        playSpineLater(delaySeconds, name, signHolder, look);
    };
    constexpr Vec2 onCity, aboveCity{0, 70};
    play(0, "interface_conquer01", {.place = onCity, .z = signZ});  // smoke
    play(0.15f, "interface_conquer02", {.place = onCity, .z = signZ + 1, .isLight = true});
    play(0.3f, "interface_conquer03", {.place = onCity, .z = signZ + 2});  // sparks
    play(0.266f, "interface_fireworks", {.place = aboveCity, .z = signZ + 3, .scale = 0.4f, .isLight = true});
}

// Draws the city in front of the dark layer, and shows a banner with the city's name.
void CityAssemble::lightUp(int city) {
    int z = nightZ;
    for (const char* part : {"btn_WK%d", "Image_%d", "Text_%d"}) {
        if (Node* node = find(mapPanel.get(), format(part, city))) node->setLocalZOrder(++z);
    }
    Node* banner = find(this, "free");
    const CurentCityData* data = CGameData::getInstance()->getTargetIndexCurentCityData(city);
    if (!banner || !data) return;
    fitText(setText(banner, "freeWords", format(translated("%s is free!"), data->name)), bannerWidth);
    banner->setVisible(true);
    banner->setScale(0.1f);
    banner->runAction(sequence(scaleTo(0.15f, 1.2f), scaleTo(0.1f, 1.f)));
    playSpine("interface_fireworks", this, {.place = screenCentre, .isLight = true});
}

void CityAssemble::openBox(Vec2 place) {
    box = OpeningBox::create(place);
    addChild(box, popupZ);
}

void CityAssemble::removeCelebration(float fadeSeconds) {
    if (box) box->removeFromParent();
    if (night) night->runAction(sequence(fadeOut(fadeSeconds), removeSelf()));
    hide(this, "free");
}
