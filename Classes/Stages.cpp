#include "Stages.h"

#include <array>

#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "Pending/PlainScreen.h"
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

using Factory = Layer* (*)();

struct Entry {
    const char* name;
    Factory create;  // null: not built yet, a plain screen shows the name
};

template <class Screen>
Layer* made() {
    return Screen::create();
}

Layer* storyAfterStage() {
    return CityTalk::create(false, 0);
}
Layer* storyAfterRoom() {
    return CityTalkChallenge::create(2, 0);
}
Layer* team() {
    return armyflaglayer::create(SceneManager::getInctanse()->m_armyMode);
}
Layer* guideStory() {
    return GuideTalk::create(0, 0);
}

// By number.
const std::array<Entry, 36> stages{{
    {"Test battle", made<PlayLayer>},
    {"Login", made<LoginLayer>},
    {"Login", made<LoginLayer>},
    {"Login", made<LoginLayer>},
    {"Battle", made<PlayLayer>},
    {"Handbook", made<Handbook>},
    {"Profile", made<UserDataShowLayer>},
    {"Team", team},
    {"World map", made<CityAssemble>},
    {"Hub", made<mainlayer>},
    {"Card packs", made<GachaCard>},
    {"Victory", made<WinLayer>},
    {"Defeat", made<LoseLayer>},
    {"Arena draft", made<pvpArenaArmLayer>},
    {"City challenges", made<CityChallengeModeNew>},
    {"City", made<CityInterface>},
    {"City war", made<CityWar>},
    {"Tasks", made<TasksLayer>},
    {"Open a city", made<CityConquer>},
    {"Arena and ladder", made<ArenaAndPvpEnter>},
    {"Arena ticket", made<pvpEnterLayer>},
    {"Conquest", made<CityTollgate>},
    {"Replays", made<CityHistoryReview>},
    {"Shop", made<StoreInterface>},
    {"New player", made<ChooseRoleLayer>},
    {"Into the battle", made<PlayLoading>},
    {"Loading", made<StartLoading>},
    {"Notices", made<NoticeUI>},
    {"Start", made<UpgradeNew>},
    {"Story", storyAfterStage},
    {"Events", made<DailyActiveLayer>},
    {"Chests", made<ChestLadderLayer>},
    {"Updater", made<UpgradeNew>},
    {"Story", storyAfterRoom},
    {"World map", made<CityAssemble>},
    {"Story", guideStory},
}};

}  // namespace

Layer* createStage(int stage) {
    const Entry& entry = stages.at(static_cast<size_t>(stage));
    return entry.create ? entry.create() : PlainScreen::create(entry.name);
}
