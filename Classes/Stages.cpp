// The table of all screens, by their number (`Stage`). Some screens have several numbers.
#include "Stages.h"

#include <array>

#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "SceneManager.h"
#include "UI/ActivityUI/DailyActiveLayer.h"
#include "UI/ActivityUI/NoticeUI.h"
#include "UI/Arena/ArenaAndPvpEnter.h"
#include "UI/Arena/pvpArenaArmLayer.h"
#include "UI/Arena/pvpEnterLayer.h"
#include "UI/Chests/ChestLadderLayer.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/CityConstruction/CityAssemble.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/CityConstruction/CityHistoryReview.h"
#include "UI/CityConstruction/CityInterface.h"
#include "UI/CityConstruction/CityTalk.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "UI/CityConstruction/CityTollgate.h"
#include "UI/CityConstruction/GuideTalk.h"
#include "UI/CityConstruction/War/CityWar.h"
#include "UI/Collection/Handbook.h"
#include "UI/Draws/GachaCard.h"
#include "UI/Hub/ChooseRoleLayer.h"
#include "UI/Hub/LoginLayer.h"
#include "UI/Hub/PlayLoading.h"
#include "UI/Hub/StartLoading.h"
#include "UI/Hub/mainlayer.h"
#include "UI/Profile/UserDataShowLayer.h"
#include "UI/Store/StoreInterface.h"
#include "UI/Tasks/TasksLayer.h"
#include "UI/Team/LoseLayer.h"
#include "UI/Team/WinLayer.h"
#include "UI/Team/armyflaglayer.h"
#include "Updater/UpgradeNew.h"

namespace {

// Gives the static `create` of each screen class one common signature. A pointer to a function
// that returns `PlayLayer*` does not convert to one that returns `Layer*`, so the table cannot
// hold `PlayLayer::create` itself. A null result passes through to `RunScece`, which then keeps
// the old screen.
template <class Class>
Layer* create() {
    return Class::create();
}

constexpr int firstLineOfStory = 0;

Layer* storyAfterStage() {
    return CityTalk::create(CityTalk::afterVictory, firstLineOfStory);
}
Layer* storyAfterRoom() {
    return CityTalkChallenge::create(CityTalkChallenge::AfterFight, firstLineOfStory);
}
Layer* guideStory() {
    return GuideTalk::create(GuideTalk::BeforeBattle, firstLineOfStory);
}
// `m_armyMode` must be set before this screen is opened.
Layer* team() {
    // Read at the moment of opening, not when the table is built. `RunScece` resets the mode only
    // for screens outside a fight, so the value set beforehand survives until here.
    return armyflaglayer::create(SceneManager::getInctanse()->m_armyMode);
}

struct Screen {
    Stage::Value number;
    // A plain function pointer without parameters, so the table can be `constexpr`. A screen that
    // needs arguments gets its own function above.
    Layer* (*open)();
};

// In the order of their numbers.
constexpr auto screens = std::to_array<Screen>({
    {Stage::TestBattle, create<PlayLayer>},
    {Stage::Login, create<LoginLayer>},
    {Stage::Login2, create<LoginLayer>},
    {Stage::Login3, create<LoginLayer>},
    {Stage::Battle, create<PlayLayer>},
    {Stage::Handbook, create<Handbook>},
    {Stage::Profile, create<UserDataShowLayer>},
    {Stage::TeamFormation, team},
    {Stage::WorldMapOld, create<CityAssemble>},
    {Stage::Hub, create<mainlayer>},
    {Stage::CardDraw, create<GachaCard>},
    {Stage::Victory, create<WinLayer>},
    {Stage::Defeat, create<LoseLayer>},
    {Stage::ArenaDraft, create<pvpArenaArmLayer>},
    {Stage::Challenge, create<CityChallengeModeNew>},
    {Stage::CityHub, create<CityInterface>},
    {Stage::CityWar, create<CityWar>},
    {Stage::Tasks, create<TasksLayer>},
    {Stage::OpenCity, create<CityConquer>},
    {Stage::ArenaEntrance, create<ArenaAndPvpEnter>},
    {Stage::ArenaTicket, create<pvpEnterLayer>},
    {Stage::ConquestMap, create<CityTollgate>},
    {Stage::Replays, create<CityHistoryReview>},
    {Stage::Store, create<StoreInterface>},
    {Stage::RoleCreation, create<ChooseRoleLayer>},
    {Stage::BattleLoading, create<PlayLoading>},
    {Stage::LoginLoading, create<StartLoading>},
    {Stage::Notices, create<NoticeUI>},
    {Stage::Start, create<UpgradeNew>},
    {Stage::StoryAfterStage, storyAfterStage},
    {Stage::Activities, create<DailyActiveLayer>},
    {Stage::LadderChests, create<ChestLadderLayer>},
    {Stage::Updater, create<UpgradeNew>},
    {Stage::StoryAfterRoom, storyAfterRoom},
    {Stage::WorldMap, create<CityAssemble>},
    {Stage::GuideStory, guideStory},
});

// `createStage` uses the number as an index, so each row must stand at the position of its number.
// Without the row of `Login2`, for example, index 2 would hold `Login3`, whose number is 3, and
// the build would stop.
consteval bool isInOrder() {
    for (size_t i = 0; i < screens.size(); ++i) {
        if (screens[i].number != static_cast<int>(i)) return false;
    }
    return true;
}
static_assert(isInOrder());
// Catches rows missing at the end, which `isInOrder` cannot notice. `GuideStory` is 35, so there
// must be 36 rows. A row added after it needs its number here instead.
static_assert(screens.size() == Stage::GuideStory + 1);  // the last number

}  // namespace

// Accepts 0 to 35. `RunScece` asks this before it changes any state, so a wrong number leaves the
// current fight and screen as they are.
bool isStage(int number) {
    return number >= 0 && number < static_cast<int>(screens.size());
}

bool isLogin(int stage) {
    return stage == Stage::Login || stage == Stage::Login2 || stage == Stage::Login3;
}

// Check the number with `isStage` first. Outside the table, `at` throws `std::out_of_range`, also
// for negative numbers, because the cast turns them into huge indexes.
Layer* createStage(int stage) {
    return screens.at(static_cast<size_t>(stage)).open();
}
