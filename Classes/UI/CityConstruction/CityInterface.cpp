// The inside of a city. Its buildings are buttons that open the city hall, the market, past battles and the
// challenge.
#include "UI/CityConstruction/CityInterface.h"

#include <utility>

#include "SceneManager.h"
#include "UI/CityConstruction/CityInformation.h"
#include "UI/CityConstruction/CityReputationShop.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

namespace {

constexpr Vec2 screenCentre{667, 375};
constexpr int popupZ = 10000;

void openScreen(enum_LyaerStage stage) {
    SceneManager::getInctanse()->RunScece(stage);
}

}  // namespace

CityInterface* CityInterface::create() {
    return make<CityInterface>();
}

bool CityInterface::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    city = chosenCityOrLeave(this);
    if (!city) return true;  // the world map opens
    layout = addLayout(this, format("chengshinei%s.csb", city->cityId));
    panel = find(layout.get(), "Panel_tujian");
    addBuildings();

    Node* bar = addLayout(find(layout.get(), "ProjectNode_1"), "shang0.csb");
    setText(bar, "Text_ZY", city->name);
    Widget* back = bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityInterface::GoBackLayer}); });
    keepSize(back);
    createCityEffect();
    return true;
}

// While the guide about cities waits, it only allows taps on the city hall and the past battles.
void CityInterface::addBuildings() {
    addArea("DT", "key89", AlsoInGuide, [this] { openHall(); });                      // "City hall"
    addArea("HYXW", "key92", AlsoInGuide, [] { openScreen(Stage::Replays); });        // "Past battles"
    addArea("JS", "key91", NotInGuide, [this] { openMarket(); });                     // "Market"
    addArea("XH", "key90", NotInGuide, [this] { CreateTIPLayer(textOf("key94")); });  // "Guild", still closed
    Widget* challenges = bindClick(panel, "btn_TZ", [](Ref*) { openScreen(Stage::Challenge); });
    if (challenges) challenges->setTouchEnabled(!isGuideUnfinished("city"));
}

// Covers a building with an invisible button. While the button is pressed, the building looks darker.
void CityInterface::addArea(const char* name, const char* textKey, Access access,
                            std::function<void()> open) {
    Node* label = setText(panel, format("Text_%s", name), textOf(textKey));
    WeakPtr<Node> idle = find(panel.get(), format("Image_%s0", name));
    WeakPtr<Node> pressed = find(panel.get(), format("Image_%s1", name));
    if (!label || !idle || !pressed) return;
    pressed->setVisible(false);
    const Size size = idle->getContentSize();
    const Vec2 centre = label->getPosition();  // the name of the building is in the middle of its picture
    const Rect area{centre - Vec2(size.width, size.height) / 2, size};
    auto* button = addInvisibleButton(label->getParent(), area, [open = std::move(open)](Ref*) {
        playClick();
        open();
    });
    button->setTouchEnabled(access == AlsoInGuide || !isGuideUnfinished("city"));
    button->onTouch([idle, pressed](Ref*, TouchPhase phase) {
        if (phase == TouchPhase::Moved) return;
        const bool isPressed = phase == TouchPhase::Began;
        if (pressed) pressed->setVisible(isPressed);
        if (idle) idle->setVisible(!isPressed);
    });
}

void CityInterface::openHall() {
    if (popup) return;
    continueGuide("city");
    // The guide about cities also points at things inside the hall, so its hand must be in front of the hall.
    const bool isGuideInHall = isGuideUnfinished("city");
    openPopup(CityInformation::create(), isGuideInHall ? 0 : popupZ);
}

void CityInterface::openMarket() {
    if (!popup) openPopup(CityReputationShop::create(), popupZ);
}

void CityInterface::openPopup(Node* opened, int z) {
    popup = opened;
    addChild(opened, z);
}

// Adds the moving parts of the picture. `sceneEffects` contains a number for each part: 1 for a light, 0 for
// anything else.
void CityInterface::createCityEffect() {
    Node* place = findIfAny(layout.get(), "Node_1");
    if (!place) return;
    for (size_t i = 0; i < city->sceneEffects.size(); ++i) {
        const int light = city->sceneEffects[i];
        playSpine(format("scene_%s_%d_%d", city->cityId, i + 1, light), place,
                  {.place = screenCentre, .isLight = light != 0, .loops = true});
    }
}

void CityInterface::GoBackLayer(Ref*) {
    auto* scenes = SceneManager::getInctanse();
    if (isGuideUnfinished("challenge")) scenes->endThisNewBieGuide();  // the player ignores the guide
    enableGuide("opencity");
    scenes->RunScece(Stage::WorldMap);
}

void CityInterface::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}
