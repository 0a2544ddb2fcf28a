// The guides to the cities: conquering a city, choosing a capital, the city war, the second city and the
// challenge rooms. Each guide is a table of steps: see `GuideStep`. Unless `touch` says otherwise, a tap
// outside `area` starts the next step. If a guide leads the player through several screens, `firstStep`
// returns the step with which the current screen starts. The constants above `firstStep` are the numbers of
// these steps. If you insert a step, raise the constants of the steps after it; an assertion checks them.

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

// The player has to tap on a city of the map.
GuideStep tapCity(const char* emblem, Vec2 city) {
    constexpr float edge = 182;
    return tapArea({city - Vec2(edge, edge) / 2, {edge, edge}}, {.holes = {{.file = emblem, .place = city}}});
}

GuideStep tapFirstCity(std::string words) {
    GuideStep step = tapCity("tuteng_0.png", {455, 305});
    step.words = std::move(words);
    step.isDark = true;
    return step;
}

GuideStep::Hole teamPlace(const char* widget, Vec2 place) {
    return {.file = "youbiankuang_0.csb", .widget = widget, .place = place};
}

}  // namespace

// --- Conquering a city

constexpr int onStageList = 3, onTeamScreen = 5;

int NewBieConquer::firstStep() const {
    switch (stage()) {
        case Stage::WorldMap: return 1;
        case Stage::ConquestMap: return onStageList;
        default: return onTeamScreen;
    }
}

std::vector<GuideStep> NewBieConquer::steps() const {
    constexpr int aboveCardPicker = 10002;
    return {
        tapFirstCity(words("zhengfu", 0)),  // "This city is waiting for you. Tap it!"
        {.end = GuideStep::ContinuesElsewhere},

        // The first stage of the city
        tapArea({202, 133, 90, 90},
                {.number = onStageList, .holes = {{.file = "zhengfuguanka0.csb", .widget = "btn_1_0"}}}),
        {.end = GuideStep::ContinuesElsewhere},

        {.number = onTeamScreen,
         .words = words("biandui", 0)},  // "Up to four cards fight for you. Here you choose ..."
        tapArea({585, 400, 395, 240},
                {.words = words("biandui", 1),  // "This place is free. Tap it to choose a card."
                 .holes = {teamPlace("Image_ZW2", {784, 519})},
                 .hand = Vec2(780, 520)}),
        tapArea({145, 130, 330, 506},
                {.words = words("biandui", 2),  // "Tap this card. Then let it join."
                 .holes = {{.file = "kapai_0.csb", .widget = "bnt_BG", .place = Vec2(145, 130)}},
                 .hand = Vec2(260, 380),
                 .z = aboveCardPicker}),
        // The button that adds the card to the team
        tapArea({1113, 50, 200, 98},
                {.holes = {{.file = "shangzhen.csb", .place = Vec2(1213, 99)}}, .z = aboveCardPicker}),
        {.words = words("biandui", 3),  // asks the player to drag the first card to the second place
         .touch = GuideStep::OnlyArea,
         .area = {150, 400, 830, 240},
         .holes = {teamPlace("Image_ZW1", {354, 519}), teamPlace("Image_ZW2", {784, 519})},
         .drag = GuideStep::Drag{{354, 520}, {430, 0}}},
        // The button that starts the battle
        tapArea({1060, 145, 150, 120},
                {.holes = {{.file = "btn_001.png", .place = Vec2(1135, 205), .scale = 1.5f}}}),
        {.end = GuideStep::IsOver},
    };
}

// --- Choosing a capital

constexpr int inTheCity = 3, capitalIsChosen = 6;

int NewBieCity::firstStep() const {
    // If the player already has a capital, the guide only has to tell the server that it is over.
    if (!CGameData::getInstance()->capitalCity.empty()) return capitalIsChosen;
    return stage() == Stage::WorldMap ? 1 : inTheCity;
}

std::vector<GuideStep> NewBieCity::steps() const {
    return {
        tapFirstCity(words("chengshi", 0)),  // "The city is yours! Tap it and look inside."
        {.end = GuideStep::ContinuesElsewhere},

        tapArea({285, 280, 578, 409},
                {.number = inTheCity,
                 .words = words("chengshi", 1),  // "Tap the city hall to see what your city offers."
                 .holes = {{.file = "chengshinei0.csb", .widget = "Image_DT0", .place = Vec2(500, 480)}},
                 .hand = Vec2(480, 460)}),
        {.words = words("chengshi", 2)},  // "Only your capital sends gifts and earns ..."
        // The button that makes the city the capital
        tapArea({270, 120, 242, 124},
                {.holes = {{.file = "City_Details_Right.csb", .widget = "Image_DQZC"}}}),
        {.number = capitalIsChosen, .end = GuideStep::IsOver},
    };
}

// --- The city war

constexpr int opponentIsFound = 4;

// The screen of the city war opens twice: before the search for an opponent and after it.
int NewBieCityFight::firstStep() const {
    const auto* war = CGameData::getInstance()->cityWarInfo.get();
    const bool isFound = war && secondsUntil(war->opponent.expireTime) > 0;
    const bool isBeforeSearch = stage() == Stage::CityWar && !isFound;
    return isBeforeSearch ? 1 : opponentIsFound;
}

std::vector<GuideStep> NewBieCityFight::steps() const {
    return {
        {.words = words("chengzhan", 0)},  // "Here you attack the cities of other ..."
        // The button that searches for an opponent
        tapArea({595, 100, 150, 120},
                {.holes = {{.file = "btn_001.png", .place = Vec2(670, 176)}}, .isDark = true}),
        {.end = GuideStep::ContinuesElsewhere},

        {.number = opponentIsFound,
         .words = words("chengzhan", 1)},  // "There is your opponent. Win, and take home ..."
        // The button that starts the attack. A tap anywhere else ends the guide.
        {.area = {930, 125, 150, 120}, .hand = Vec2(1005, 185)},
        {.end = GuideStep::IsOver},
    };
}

// --- Challenge rooms

std::vector<GuideStep> NewBieChallenge::steps() const {
    constexpr Rect entrance{891, 42, 416, 196};
    constexpr Vec2 handAtEntrance{1120, 170};
    return {
        {.words = translated("挑战城内手指。。。"),  // "Challenge rooms await you. This way!"
         .area = entrance,
         .hand = handAtEntrance,
         .wordsPlace = {0, 580}},
        {.touch = GuideStep::Anything, .hand = handAtEntrance},
        {.number = inTheRooms, .end = GuideStep::IsOver},  // the screen of the rooms starts this step
    };
}

// --- The second city

constexpr int cityIsOpen = 4;

// If the player cannot open the second city yet, the guide ends at once.
NewBieOpenCity::NewBieOpenCity() {
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(1);
    isPossible = city && city->status == CityStatus::Closed &&
                 city->needUserLevel <= CGameData::getInstance()->myMaster->lv;
    secondsUntilFirstStep = isPossible ? 1 : 0;
}

int NewBieOpenCity::firstStep() const {
    return isPossible ? 1 : cityIsOpen;
}

std::vector<GuideStep> NewBieOpenCity::steps() const {
    return {
        // The map scrolls to the second city. Without an area, all touches are ignored.
        {.touch = GuideStep::OnlyArea, .lasts = 0.6f, .message = "cmd_maptotwocity"},
        tapCity("tuteng_1.png", {380, 421}),
        {.words = translated("开城"), .isOverAll = true},  // "Open this city!"
        {.number = cityIsOpen, .end = GuideStep::IsOver},
    };
}
