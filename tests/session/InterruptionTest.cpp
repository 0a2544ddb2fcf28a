// A player stops in the middle of something and hands the phone to the next player, whose game must not
// contain anything of the first player's state.
#include <functional>
#include <map>

#include "CoreFight/CommandData.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/ChatNetWork.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SystemManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/java/JavaMethod.h"
#include "host/Payment.h"

namespace {

// Returns the state that must be reset for the next player. Defined at the end of this file.
std::map<std::string, long> lastingState();

// --- What the player was doing

struct Interruption {
    const char* name;
    void (*begin)(Player&);  // starts in the hub
};

void startFight(Player& player, int type) {
    player.openTeamForFight(type);
    Player::startFight();
}

void loseReportOfVictory(Player& player) {
    startFight(player, FightType::Conquest);
    player.spoil("api/dungeon/end", loseReply);
    player.reportFight(Outcome::Victory);
    Player::cancelRequest();
}

void searchForVictim(Player& player) {
    player.requests->send_CityWarInfo();
    Player::awaitShown(searchVictimButton);
    Player::tap(searchVictimButton);
}

void searchOnLadder(Player& player) {
    player.requests->send_checkPvp();
    Player::awaitShown(startButton);
    Player::pressStart();
    EXPECT_TRUE(Player::playUntil([&] { return player.game->pvpWaiting; }));
}

void pay(Player& player) {
    constexpr Vec2 firstOffer{325, 67};
    constexpr float secondsUntilGoodsRest = 1.5f;
    // The phone's payment service accepts the payment, but never reports a result.
    JavaStandIn::setMethodExists([](const JavaCall&) { return true; });
    JavaStandIn::setListener(nullptr);
    player.game->storeTab = ShopTab::Diamonds;
    player.requests->send_getStoreConfig();
    Player::awaitStage(Stage::Store);
    Player::play(secondsUntilGoodsRest);
    Player::tapAndWait(firstOffer);
    EXPECT_FALSE(player.game->openOrder.empty());
}

// True if the guide has shown its first step.
bool isGuideShown() {
    return MaskLayer::getInstance()->guideStep > 1;
}

void startGuide(Player& player) {
    player.logInAs({guidesSeen("gacha"), Player::traveller, R"({"items":{"gachacoin_item":2}})"});
    Player::open(Stage::Login);  // closes the previous player's hub
    Player::open(Stage::Hub);
    Player::tap(packsButton);
    EXPECT_TRUE(Player::playUntil(isGuideShown));
}

// Without a uid, the server creates a new player, who has not seen the tutorial.
void logInAsNewcomer(const Player& player) {
    player.game->myMaster->uid = "";
    logInAgain();
}

void startTutorial(Player& player) {
    logInAsNewcomer(player);
    player.requests->send_chooseRoleOk("Tansy", 1);
    Player::awaitBattle();
    EXPECT_TRUE(Player::playUntil(isGuideShown));
}

void openChat(Player&) {
    Player::tap(chatButton);
    EXPECT_TRUE(Player::playInRealTimeUntil([] { return !ChatNetWork::getInstance()->isSocketClosed; }));
}

const Interruption interruptions[] = {
    {"TeamScreen", [](Player& player) { player.openTeamForFight(FightType::Conquest); }},
    {"BattleForAStage", [](Player& player) { startFight(player, FightType::Conquest); }},
    {"LostReportOfAVictory", loseReportOfVictory},
    {"Replay", [](Player& player) { startFight(player, FightType::Replay); }},
    {"LentTeamOfARoom", [](Player& player) { player.openTeamForFight(FightType::ChallengeRoom); }},
    {"BattleInARoom", [](Player& player) { startFight(player, FightType::ChallengeRoom); }},
    {"SearchForAVictim", searchForVictim},
    {"Raid", [](Player& player) { startFight(player, FightType::CityWar); }},
    {"ArenaBattle", [](Player& player) { startFight(player, FightType::Arena); }},
    {"SearchOnTheLadder", searchOnLadder},
    {"DuelWithTheComputer", [](Player& player) { startFight(player, FightType::Ladder); }},
    {"Payment", pay},
    {"Guide", startGuide},
    {"TutorialBattle", startTutorial},
    {"Chat", openChat},
};

// --- The test

class InterruptionTest : public SessionTest, public testing::WithParamInterface<Interruption> {
protected:
    ~InterruptionTest() override { usePayment(""); }  // removes the payment service that `pay` sets

    void logInNextPlayer() {
        if (stage() != Stage::Login) open(Stage::Login);  // some interruptions already end there
        logInAs({guidesSeen(), traveller});
        open(Stage::Hub);
    }
};

TEST_P(InterruptionTest, AnInterruptionDoesNotAffectTheNextPlayer) {
    logInNextPlayer();
    const std::map<std::string, long> beforeInterruption = lastingState();
    GetParam().begin(*this);
    logInNextPlayer();
    for (const auto& [what, value] : lastingState()) {
        EXPECT_EQ(value, beforeInterruption.at(what)) << what;
    }
}

INSTANTIATE_TEST_SUITE_P(, InterruptionTest, testing::ValuesIn(interruptions),
                         [](const auto& info) { return std::string(info.param.name); });

// --- What must not be left over

// The state of all objects that outlive a screen. If you add a member to one of these classes, add it here,
// too, unless a login or the start of a battle sets it.
std::map<std::string, long> lastingState() {
    const auto* game = CGameData::getInstance();
    const auto* scenes = SceneManager::getInctanse();
    const auto* mask = MaskLayer::getInstance();
    const auto* requests = RequestData::getInstance();
    const auto* duel = HelperPVP::getInstance();
    auto* level = GuankaManager::getInstance();
    auto* skills = SkillManage::getInstance();
    const auto* system = SystemManager::getInstance();
    const auto* command = CommandData::getInstance();
    const auto* chat = ChatNetWork::getInstance();
    const auto size = [](const auto& list) { return static_cast<long>(list.size()); };
    return {
        {"team screen's mode", scenes->m_armyMode},
        {"stage after the loading", scenes->m_nextStage},
        {"is in the tutorial", scenes->m_isNewBie},
        {"tutorial battle", scenes->m_newBieStep},
        {"guide", scenes->m_guider != nullptr},
        {"guided screens", size(scenes->m_guideLayers)},

        {"guide's step", mask->guideStep},
        {"guide's shown step", mask->currentStep},
        {"guide's counter", mask->battleGuideCounter},
        {"guide waits for falling gems", mask->dropHookArmed},
        {"tutorial team", mask->tutorialMaster != nullptr},
        {"guide's highlights", size(mask->highlights)},
        {"guide takes touches", mask->canClick},
        {"guide blocks touches", mask->eatOutsideTouches},
        {"guide's callback", static_cast<bool>(mask->stepCallback)},

        {"stamina's callback", static_cast<bool>(requests->staminaCallback)},
        {"tutorial continues", game->isNoviceContinue},
        {"tutorial battle's report", game->isNoviceEnd},
        {"tutorial battle's reply", game->isNoviceEndBack},
        {"requests", NetworkManager::getInstance()->waiting()},

        {"duel's connection", duel->m_socket != nullptr},
        {"duel's commands", size(duel->m_commandList)},
        {"duel's end", duel->m_isEndRequested},
        {"duel's cards", size(duel->m_myCardList) + size(duel->m_enemyCardList)},
        {"duel's statuses", size(duel->m_buffList)},
        {"duel's random numbers", size(command->skillRanQueue) + size(command->percentRanQueue)},
        {"chat's connection", !chat->isSocketClosed},

        {"level", !level->levelId.empty()},
        {"level's script", level->script != nullptr},
        {"level's story", size(level->talkList)},
        {"level's second wave", level->isNewWave},
        {"level is active", level->isOpen},
        {"callback for the battle's end", static_cast<bool>(level->decideFight)},

        {"skills", size(skills->skillArray)},
        {"waiting skills", size(skills->eventSkillList)},
        {"skills are idle", skills->isIdle},
        {"skills' armies", skills->myArmy != nullptr || skills->enemyArmy != nullptr},
        {"skills' board", skills->table != nullptr},

        {"spinner", system->waitOverlay != nullptr},
        {"story", system->dialogue != nullptr},
        {"settings", system->settingsLayer != nullptr},
        {"question about leaving", game->exitDialogShown},
        {"type of fight", game->fightType},
    };
}

}  // namespace
