// The parts of the hub that point out anything new. A red dot marks a button with something new behind it.
// After a level-up, pop-ups announce the unlocked features one by one, and then the guides start
// (`HubGuides.cpp`).
#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Hub/HubFeatures.h"
#include "UI/Hub/NewFuncOpen.h"
#include "UI/Hub/mainlayer.h"
#include "UI/ScreenTools.h"
#include "engine/ui/Widget.h"

namespace {

// Returns the next feature that has been unlocked since the login, or null. Returns each feature only once,
// because `isThisFlagNewOpen` forgets it.
const HubFeature* takeUnlockedFeature() {
    for (const HubFeature& feature : hubFeatures) {
        if (CGameData::getInstance()->isThisFlagNewOpen(feature.name)) return &feature;
    }
    return nullptr;
}

// The red dots, and the features whose news they announce. The gifts have two dots, because two buttons lead
// to them.
constexpr const char* dotOfCityWar = "Image_R4";
constexpr std::pair<const char*, const char*> redDots[] = {
    {"Image_R0", "charactor"}, {"Image_R1", "task"},       {"Image_R2", "gacha"},      {"Image_R3", "cards"},
    {dotOfCityWar, "invade"},  {"Image_R5", "launchgift"}, {"Image_R6", "launchgift"}, {"Image_R7", "mail"}};

}  // namespace

// --- Red dots

void mainlayer::judgeRedDot(Ref*) {
    auto* game = CGameData::getInstance();
    const auto& news = game->myMaster->flags;
    for (const auto& [dot, feature] : redDots) {
        // The features in `hubFeatures` get no dot before their announcement. The others are never announced.
        const bool isUnannounced = findFeature(feature) && game->isThisFlagNowClose(feature);
        setShown(panel, dot, !isUnannounced && std::ranges::count(news, feature) > 0);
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
    const HubFeature* unlocked = takeUnlockedFeature();
    isAnnouncing = unlocked != nullptr;
    if (!isAnnouncing) return showNextGuide();
    initMidShow();  // the ring is visible behind the pop-up
    addChild(NewFuncOpen::create(unlocked->name), popupZ);
}

// Called when the player has seen the announcement of a feature.
void mainlayer::newFuncCallBack(Ref* object) {
    const auto* name = dynamic_cast<TextObject*>(object);
    const HubFeature* feature = name ? findFeature(name->getText()) : nullptr;
    if (!feature) return;  // not from `NewFuncOpen`, which always names a feature
    if (feature->mode) newMode = feature->mode;
    if (feature->button) {
        if (auto* button = find<Widget>(panel.get(), feature->button)) button->setBright(true);
    }
    judgeRedDot(nullptr);
    judgeNewFuncOpen();
}
