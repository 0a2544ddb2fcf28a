// The guides to the cities: conquering a city, choosing a capital, the city war and the challenge rooms. Each
// guide is a table of steps: see `GuideStep`. If a guide leads the player through several screens,
// `firstStep` returns the step with which the current screen starts.

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"

namespace {

int stage() {
    return SceneManager::getInctanse()->m_curStage;
}

GuideStep tapFirstCity(std::string words) {
    return {.number = 1,
            .words = std::move(words),
            .touch = GuideStep::OnlyArea,
            .area = {364, 214, 182, 182},
            .holes = {{.file = "tuteng_0.png", .place = Vec2(455, 305)}},
            .hand = Vec2(455, 305),
            .isDark = true};
}

GuideStep::Hole teamPlace(const char* widget, Vec2 place) {
    return {.file = "youbiankuang_0.csb", .widget = widget, .place = place};
}

}  // namespace

// --- Conquering a city

int NewBieConquer::firstStep() const {
    switch (stage()) {
        case Stage::WorldMap: return 1;
        case Stage::ConquestMap: return 3;
        default: return 5;  // the team screen
    }
}
std::vector<GuideStep> NewBieConquer::steps() const {
    constexpr int aboveCardPicker = 10002;
    return {
        tapFirstCity(words("zhengfu", 0)),  // "This city is waiting for you. Tap it!"
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        {.number = 3,  // the first stage of the city
         .touch = GuideStep::OnlyArea,
         .area = {202, 133, 90, 90},
         .holes = {{.file = "zhengfuguanka0.csb", .widget = "btn_1_0"}},
         .hand = Vec2(247, 178)},
        {.number = 4, .end = GuideStep::ContinuesElsewhere},
        {.number = 5, .words = words("biandui", 0)},  // "Up to four cards fight for you. Here you choose ..."
        {.number = 6,
         .words = words("biandui", 1),  // "This place is free. Tap it to choose a card."
         .touch = GuideStep::OnlyArea,
         .area = {585, 400, 395, 240},
         .holes = {teamPlace("Image_ZW2", {784, 519})},
         .hand = Vec2(780, 520)},
        {.number = 7,
         .words = words("biandui", 2),  // "Tap this card. Then let it join."
         .touch = GuideStep::OnlyArea,
         .area = {145, 130, 330, 506},
         .holes = {{.file = "kapai_0.csb", .widget = "bnt_BG", .place = Vec2(145, 130)}},
         .hand = Vec2(260, 380),
         .z = aboveCardPicker},
        {.number = 8,  // the button that adds the card to the team
         .touch = GuideStep::OnlyArea,
         .area = {1113, 50, 200, 98},
         .holes = {{.file = "shangzhen.csb", .place = Vec2(1213, 99)}},
         .hand = Vec2(1213, 99),
         .z = aboveCardPicker},
        {.number = 9,
         .words = words("biandui", 3),  // "The first card strikes, and it is struck. Drag Osric ..."
         .touch = GuideStep::OnlyArea,
         .area = {150, 400, 830, 240},
         .holes = {teamPlace("Image_ZW1", {354, 519}), teamPlace("Image_ZW2", {784, 519})},
         .drag = GuideStep::Drag{{354, 520}, {430, 0}}},
        {.number = 10,  // the button that starts the battle
         .touch = GuideStep::OnlyArea,
         .area = {1060, 145, 150, 120},
         .holes = {{.file = "btn_001.png", .place = Vec2(1135, 205), .scale = 1.5f}},
         .hand = Vec2(1135, 205)},
        {.number = 11, .end = GuideStep::IsOver},
    };
}

// --- Choosing a capital

int NewBieCity::firstStep() const {
    // The player already has a capital, but the server has not been told that the guide is over.
    if (!CGameData::getInstance()->capitalCity.empty()) return 6;
    return stage() == Stage::WorldMap ? 1 : 3;
}
std::vector<GuideStep> NewBieCity::steps() const {
    return {
        tapFirstCity(words("chengshi", 0)),  // "The city is yours! Tap it and look inside."
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        {.number = 3,
         .words = words("chengshi", 1),  // "Tap the city hall to see what your city offers."
         .touch = GuideStep::OnlyArea,
         .area = {285, 280, 578, 409},
         .holes = {{.file = "chengshinei0.csb", .widget = "Image_DT0", .place = Vec2(500, 480)}},
         .hand = Vec2(480, 460)},
        {.number = 4, .words = words("chengshi", 2)},  // "Only your capital sends gifts and earns ..."
        {.number = 5,                                  // the button that makes the city the capital
         .touch = GuideStep::OnlyArea,
         .area = {270, 120, 242, 124},
         .holes = {{.file = "City_Details_Right.csb", .widget = "Image_DQZC"}},
         .hand = Vec2(391, 182)},
        {.number = 6, .end = GuideStep::IsOver},
    };
}

// --- The city war

// The screen of the city war opens twice: before the search for an opponent and after it.
int NewBieCityFight::firstStep() const {
    const auto* war = CGameData::getInstance()->cityWarInfo.get();
    const bool isFound = war && secondsUntil(war->opponent.expireTime) > 0;
    const bool isBeforeSearch = stage() == Stage::CityWar && !isFound;
    return isBeforeSearch ? 1 : 4;
}
std::vector<GuideStep> NewBieCityFight::steps() const {
    constexpr Vec2 search{670, 160};
    return {
        {.number = 1, .words = words("chengzhan", 0)},  // "Here you attack the cities of other ..."
        {.number = 2,                                   // the button that searches for an opponent
         .touch = GuideStep::OnlyArea,
         .area = {595, 100, 150, 120},
         .holes = {{.file = "btn_001.png", .place = Vec2(670, 176)}},
         .hand = search,
         .isDark = true},
        {.number = 3, .end = GuideStep::ContinuesElsewhere},
        {.number = 4, .words = words("chengzhan", 1)},  // "There is your opponent. Win, and take home ..."
        {.number = 5,  // the button that starts the attack; a tap anywhere else ends the guide
         .area = {930, 125, 150, 120},
         .hand = Vec2(1005, 185)},
        {.number = 6, .end = GuideStep::IsOver},
    };
}

// --- Challenge rooms

std::vector<GuideStep> NewBieChallenge::steps() const {
    return {
        {.number = 1,
         .words = translated("挑战城内手指。。。"),  // "Challenge rooms await you. This way!"
         .area = {891, 42, 416, 196},                // the entrance to the rooms
         .hand = Vec2(1120, 170),
         .wordsPlace = {0, 580}},
        {.number = 2, .touch = GuideStep::Anything, .hand = Vec2(1120, 170)},
        {.number = inTheRooms, .end = GuideStep::IsOver},  // 3; the challenge rooms start this step
    };
}

// --- The second city

// If the player cannot open the second city yet, the guide ends at once.
NewBieOpenCity::NewBieOpenCity() {
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(1);
    isPossible = city && city->status == CityStatus::Closed &&
                 city->needUserLevel <= CGameData::getInstance()->myMaster->lv;
    secondsUntilFirstStep = isPossible ? 1 : 0;
}
int NewBieOpenCity::firstStep() const {
    return isPossible ? 1 : 4;  // 4 ends the guide
}
std::vector<GuideStep> NewBieOpenCity::steps() const {
    constexpr Vec2 city{380, 421};
    return {
        // The map scrolls to the second city. Without an area, all touches are ignored.
        {.number = 1, .touch = GuideStep::OnlyArea, .lasts = 0.6f, .message = "cmd_maptotwocity"},
        {.number = 2,
         .touch = GuideStep::OnlyArea,
         .area = {289, 330, 182, 182},
         .holes = {{.file = "tuteng_1.png", .place = city}},
         .hand = city},
        {.number = 3, .words = translated("开城"), .isOverAll = true},  // "Open this city!"
        {.number = 4, .end = GuideStep::IsOver},
    };
}
