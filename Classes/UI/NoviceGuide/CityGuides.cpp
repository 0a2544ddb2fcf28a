// The guides to the cities: conquering a city, choosing a capital, the city war and the challenge rooms.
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
            .touch = GuideStep::Area,
            .area = {364, 214, 182, 182},
            .holes = {{.picture = "tuteng_0.png", .place = Vec2(455, 305)}},
            .hand = Vec2(455, 305),
            .isDark = true};
}

GuideStep::Hole teamPlace(const char* widget, Vec2 place) {
    return {.picture = "youbiankuang_0.csb", .widget = widget, .place = place};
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
        {.number = 3,
         .touch = GuideStep::Area,
         .area = {202, 133, 90, 90},
         .holes = {{.picture = "zhengfuguanka0.csb", .widget = "btn_1_0"}},
         .hand = Vec2(247, 178)},
        {.number = 4, .end = GuideStep::ContinuesElsewhere},
        {.number = 5, .words = words("biandui", 0)},  // "Up to four cards fight for you. Here you choose ..."
        {.number = 6,
         .words = words("biandui", 1),  // "This place is free. Tap it to choose a card."
         .touch = GuideStep::Area,
         .area = {585, 400, 395, 240},
         .holes = {teamPlace("Image_ZW2", {784, 519})},
         .hand = Vec2(780, 520)},
        {.number = 7,
         .words = words("biandui", 2),  // "Tap this card. Then let it join."
         .touch = GuideStep::Area,
         .area = {145, 130, 330, 506},
         .holes = {{.picture = "kapai_0.csb", .widget = "bnt_BG", .place = Vec2(145, 130)}},
         .hand = Vec2(260, 380),
         .z = aboveCardPicker},
        {.number = 8,
         .touch = GuideStep::Area,
         .area = {1113, 50, 200, 98},
         .holes = {{.picture = "shangzhen.csb", .place = Vec2(1213, 99)}},
         .hand = Vec2(1213, 99),
         .z = aboveCardPicker},
        {.number = 9,
         .words = words("biandui", 3),  // "The first card strikes, and it is struck. Drag Osric ..."
         .touch = GuideStep::Area,
         .area = {150, 400, 830, 240},
         .holes = {teamPlace("Image_ZW1", {354, 519}), teamPlace("Image_ZW2", {784, 519})},
         .drag = GuideStep::Drag{{354, 520}, {430, 0}}},
        {.number = 10,
         .touch = GuideStep::Area,
         .area = {1060, 145, 150, 120},
         .holes = {{.picture = "btn_001.png", .place = Vec2(1135, 205), .scale = 1.5f}},
         .hand = Vec2(1135, 205)},
        {.number = 11, .end = GuideStep::IsTheLast},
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
         .touch = GuideStep::Area,
         .area = {285, 280, 578, 409},
         .holes = {{.picture = "chengshinei0.csb", .widget = "Image_DT0", .place = Vec2(500, 480)}},
         .hand = Vec2(480, 460)},
        {.number = 4, .words = words("chengshi", 2)},  // "Only your capital sends gifts and earns ..."
        {.number = 5,
         .touch = GuideStep::Area,
         .area = {270, 120, 242, 124},
         .holes = {{.picture = "City_Details_Right.csb", .widget = "Image_DQZC"}},
         .hand = Vec2(391, 182)},
        {.number = 6, .end = GuideStep::IsTheLast},
    };
}

// --- The city war

// The screen of the city war opens twice: before the search for an opponent and after it.
int NewBieCityFight::firstStep() const {
    const auto* war = CGameData::getInstance()->cityWarInfo.get();
    const bool isFound = war && secondsUntil(war->opponent.expireTime) > 0;
    return stage() == Stage::CityWar && !isFound ? 1 : 4;
}
std::vector<GuideStep> NewBieCityFight::steps() const {
    constexpr Vec2 search{670, 160};
    return {
        {.number = 1, .words = words("chengzhan", 0)},  // "Here you attack the cities of other ..."
        {.number = 2,
         .touch = GuideStep::Area,
         .area = {595, 100, 150, 120},
         .holes = {{.picture = "btn_001.png", .place = Vec2(670, 176)}},
         .hand = search,
         .isDark = true},
        {.number = 3, .end = GuideStep::ContinuesElsewhere},
        {.number = 4, .words = words("chengzhan", 1)},  // "There is your opponent. Win, and take home ..."
        {.number = 5,
         .area = {930, 125, 150, 120},  // the button that starts the attack
         .hand = Vec2(1005, 185)},
        {.number = 6, .end = GuideStep::IsTheLast},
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
        {.number = inTheRooms, .end = GuideStep::IsTheLast},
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
    return isPossible ? 1 : 4;
}
std::vector<GuideStep> NewBieOpenCity::steps() const {
    constexpr Vec2 city{380, 421};
    return {
        {.number = 1, .touch = GuideStep::Area, .lasts = 0.6f, .message = "cmd_maptotwocity"},
        {.number = 2,
         .touch = GuideStep::Area,
         .area = {289, 330, 182, 182},
         .holes = {{.picture = "tuteng_1.png", .place = city}},
         .hand = city},
        {.number = 3, .words = translated("开城"), .isOverAll = true},  // "Open this city!"
        {.number = 4, .end = GuideStep::IsTheLast},
    };
}
