// The parts of the hub that draw the player's attention to news. Red dots mark buttons with news. After a new
// level, one pop-up after the other announces the features that the level has unlocked, and then the guides
// start (`HubGuides.cpp`).
#include <algorithm>
#include <optional>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Hub/NewFuncOpen.h"
#include "UI/Hub/mainlayer.h"
#include "UI/ScreenTools.h"
#include "engine/ui/Widget.h"

namespace {

// To add a feature that opens at a certain level, add it to `features` here and in NewFuncOpen.cpp. It can
// also have a red dot (`redDots`), and a guide in HubGuides.cpp that points at its game mode (`signposts`) or
// makes its button pulse (`pulsingButtons`).

// Features that the player unlocks by reaching a level. Each has either a button or a place on the ring.
struct Feature {
    const char* name;
    const char* button = nullptr;
    std::optional<HubRing::Mode> mode = {};
};
constexpr Feature features[] = {{.name = "charactor", .button = "btn_ZJ"},
                                {.name = "task", .button = "btn_RW"},
                                {.name = "invade", .mode = HubRing::CityWar},
                                {.name = "arena_pve", .mode = HubRing::Arena},
                                {.name = "pvp", .mode = HubRing::Ladder}};

bool isFeature(const std::string& name) {
    return std::ranges::any_of(features, [&](const Feature& feature) { return feature.name == name; });
}

// Returns the next feature that has been unlocked since the login, or null. Returns each feature only once,
// because `isThisFlagNewOpen` forgets it.
const Feature* takeUnlockedFeature() {
    for (const Feature& feature : features) {
        if (CGameData::getInstance()->isThisFlagNewOpen(feature.name)) return &feature;
    }
    return nullptr;
}

}  // namespace

// --- Red dots

namespace {

// The widgets that are red dots, and the features whose news they announce. The gifts have two dots, because
// two buttons lead to them.
constexpr const char* dotOfCityWar = "Image_R4";
constexpr std::pair<const char*, const char*> redDots[] = {
    {"Image_R0", "charactor"}, {"Image_R1", "task"},       {"Image_R2", "gacha"},      {"Image_R3", "cards"},
    {dotOfCityWar, "invade"},  {"Image_R5", "launchgift"}, {"Image_R6", "launchgift"}, {"Image_R7", "mail"}};

}  // namespace

void mainlayer::judgeRedDot(Ref*) {
    auto* game = CGameData::getInstance();
    const auto& news = game->myMaster->flags;
    for (const auto& [dot, feature] : redDots) {
        const bool isClosed = isFeature(feature) && game->isThisFlagNowClose(feature);
        setShown(panel, dot, !isClosed && std::ranges::count(news, feature) > 0);
    }
}

// Fills the ring, with the mode in `hubPageIndex` in front.
void mainlayer::initMidShow() {
    ring.fill(CGameData::getInstance()->hubPageIndex);
    // `fill` may have moved the city war to another image of the ring, so its red dot moves there, too.
    const RefPtr<Node> dot = find(panel.get(), dotOfCityWar);
    Node* war = ring.imageOf(HubRing::CityWar);
    if (!dot || !war) return;
    dot->removeFromParent();
    war->addChild(dot.get(), 1);
}

// --- Announcements of new features

// Announces the next feature that the player has unlocked since the login, or else shows the next guide.
void mainlayer::judgeNewFuncOpen() {
    const Feature* unlocked = takeUnlockedFeature();
    isAnnouncing = unlocked != nullptr;
    if (!isAnnouncing) return showNextGuide();
    initMidShow();  // the ring is visible behind the pop-up
    addChild(NewFuncOpen::create(unlocked->name), popupZ);
}

// Called when the player has seen the announcement of a feature.
void mainlayer::newFuncCallBack(Ref* object) {
    const auto* name = dynamic_cast<TextObject*>(object);
    if (!name) return;
    const auto* feature = std::ranges::find(features, name->getText(), &Feature::name);
    if (feature == std::end(features)) return;
    if (feature->mode) newMode = feature->mode;
    if (feature->button) {
        if (auto* button = find<Widget>(panel.get(), feature->button)) button->setBright(true);
    }
    judgeRedDot(nullptr);
    judgeNewFuncOpen();
}
