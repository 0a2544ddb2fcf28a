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

}  // namespace

CityInterface* CityInterface::create() {
    return make<CityInterface>();
}

bool CityInterface::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    city = chosenCity(this);
    if (!city) return true;  // `chosenCity` opens the world map instead
    layout = addLayout(this, format("chengshinei%s.csb", city->cityId));
    panel = find(layout.get(), "Panel_tujian");
    addBuildings();

    Node* bar = addLayout(find(layout.get(), "ProjectNode_1"), "shang0.csb");
    setText(bar, "Text_ZY", city->name);
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityInterface::GoBackLayer}); }));
    createCityEffect();
    return true;
}

void CityInterface::addBuildings() {
    // "City hall"
    addArea("DT", "key89", AlsoInGuide, [this] { openHall(); });
    // "Past battles"
    addArea("HYXW", "key92", AlsoInGuide, [] { SceneManager::getInctanse()->RunScece(Stage::Replays); });
    // "Market"
    addArea("JS", "key91", NotInGuide, [this] {
        if (!popup) openPopup(CityReputationShop::create(), popupZ);
    });
    // "Guild"
    addArea("XH", "key90", NotInGuide, [this] {
        CreateTIPLayer(textOf("key94"));  // "The guild has not opened its gates yet."
    });
    Widget* challenges =
        bindClick(panel, "btn_TZ", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Challenge); });
    if (challenges) challenges->setTouchEnabled(!isGuideWaiting("city"));
}

void CityInterface::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// Adds an invisible button above the picture of a building. While it is pressed, a darker picture is visible.
void CityInterface::addArea(const char* name, const char* textKey, Access access,
                            std::function<void()> open) {
    Node* label = setText(panel, format("Text_%s", name), textOf(textKey));
    WeakPtr<Node> idle = find(panel.get(), format("Image_%s0", name));
    WeakPtr<Node> pressed = find(panel.get(), format("Image_%s1", name));
    if (!label || !idle || !pressed) return;
    pressed->setVisible(false);
    const Size size = idle->getContentSize();
    const Rect area{label->getPosition() - Vec2(size.width, size.height) / 2, size};
    auto* button = addInvisibleButton(label->getParent(), area, [open = std::move(open)](Ref*) {
        playClick();
        open();
    });
    button->setTouchEnabled(access == AlsoInGuide || !isGuideWaiting("city"));
    button->onTouch([idle, pressed](Ref*, TouchPhase phase) {
        if (phase == TouchPhase::Moved || !idle || !pressed) return;
        pressed->setVisible(phase == TouchPhase::Began);
        idle->setVisible(phase != TouchPhase::Began);
    });
}

void CityInterface::openHall() {
    if (popup) return;
    tellGuide("city");
    // The hand of the city's guide points into the hall, so it must stay above. The hall covers the hands of
    // all other guides.
    openPopup(CityInformation::create(), isGuideWaiting("city") ? 0 : popupZ);
}

void CityInterface::openPopup(Node* opened, int z) {
    popup = opened;
    addChild(opened, z);
}

// Adds the moving parts of the picture. The city lists them in order: 1 is a light, 0 anything else.
void CityInterface::createCityEffect() {
    Node* place = findIfAny(layout.get(), "Node_1");
    if (!place) return;
    int number = 0;
    for (const int light : city->sceneEffects) {
        ++number;
        playSpine(format("scene_%s_%d_%d", city->cityId, number, light), place,
                  {.place = screenCentre, .isLight = light != 0, .loops = true});
    }
}

void CityInterface::GoBackLayer(Ref*) {
    auto* scenes = SceneManager::getInctanse();
    if (isGuideWaiting("challenge")) scenes->endThisNewBieGuide();  // the player leaves without following it
    bringGuide("opencity");
    scenes->RunScece(Stage::WorldMap);
}
