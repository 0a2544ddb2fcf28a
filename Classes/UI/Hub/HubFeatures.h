#pragma once

#include <algorithm>
#include <optional>
#include <string_view>

#include "UI/Hub/HubRing.h"

// A feature that the player unlocks by reaching a level. It has either a button in the hub or a place on the
// ring. A pop-up announces it (`NewFuncOpen`).
//
// A new feature can also have a red dot (`redDots` in HubSigns.cpp), and a guide that points at its game mode
// (`signposts` in HubGuides.cpp) or makes its button pulse (`pulsingButtons`).
struct HubFeature {
    const char* name;
    const char* button;  // or null
    std::optional<HubRing::Mode> mode;
    const char *bannerAnimation, *picture;  // of the pop-up
};
inline constexpr HubFeature hubFeatures[] = {
    {"charactor", "btn_ZJ", {}, "animation1", "interfacekaiqi04_1"},
    {"task", "btn_RW", {}, "animation2", "interfacekaiqi05_1"},
    {"invade", nullptr, HubRing::CityWar, "animation3", "interfacekaiqi06_1"},
    {"arena_pve", nullptr, HubRing::Arena, "animation4", "interfacekaiqi07_1"},
    {"pvp", nullptr, HubRing::Ladder, "animation5", "interfacekaiqi08_1"}};

// Returns the feature with this name, or null.
inline const HubFeature* findFeature(std::string_view name) {
    const auto* found = std::ranges::find(hubFeatures, name, &HubFeature::name);
    return found == std::end(hubFeatures) ? nullptr : found;
}
