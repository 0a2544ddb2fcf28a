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

using Creator = Layer* (*)();

template <class Screen>
Layer* create() {
    return Screen::create();
}

Layer* storyAfterStage() {
    return CityTalk::create(CityTalk::afterVictory, 0);
}
Layer* storyAfterRoom() {
    return CityTalkChallenge::create(CityTalkChallenge::AfterFight, 0);
}
Layer* team() {
    return armyflaglayer::create(SceneManager::getInctanse()->m_armyMode);
}
Layer* guideStory() {
    return GuideTalk::create(GuideTalk::BeforeBattle, 0);
}

// The functions that create the screens, in the order of their numbers (`Stage`).
const auto stages = std::to_array<Creator>({
    create<PlayLayer>,
    create<LoginLayer>,
    create<LoginLayer>,
    create<LoginLayer>,
    create<PlayLayer>,
    create<Handbook>,
    create<UserDataShowLayer>,
    team,
    create<CityAssemble>,
    create<mainlayer>,
    create<GachaCard>,
    create<WinLayer>,
    create<LoseLayer>,
    create<pvpArenaArmLayer>,
    create<CityChallengeModeNew>,
    create<CityInterface>,
    create<CityWar>,
    create<TasksLayer>,
    create<CityConquer>,
    create<ArenaAndPvpEnter>,
    create<pvpEnterLayer>,
    create<CityTollgate>,
    create<CityHistoryReview>,
    create<StoreInterface>,
    create<ChooseRoleLayer>,
    create<PlayLoading>,
    create<StartLoading>,
    create<NoticeUI>,
    create<UpgradeNew>,
    storyAfterStage,
    create<DailyActiveLayer>,
    create<ChestLadderLayer>,
    create<UpgradeNew>,
    storyAfterRoom,
    create<CityAssemble>,
    guideStory,
});

}  // namespace

bool isStage(int number) {
    return number >= 0 && number < static_cast<int>(stages.size());
}

Layer* createStage(int stage) {
    return stages.at(static_cast<size_t>(stage))();
}
