/*
 * Checks that nothing a player leaves unfinished reaches the next one. One function reads the
 * long-lived objects into a map from a description to a number. The test takes this snapshot once
 * for a player who follows nobody, as the reference. Then it breaks off one activity after
 * another, logs in the next player the same way each time and compares the new snapshot with the
 * reference, entry by entry. All visits share the same objects and run in a fixed order, so
 * something left by one could also disturb those after it.
 */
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

// The state of all objects that outlive a screen. Values that a login or the start of a battle sets are not
// included.
std::map<std::string, long> lastingState() {
    const auto* game = CGameData::getInstance();
    const auto* scenes = SceneManager::getInctanse();
    const auto* mask = MaskLayer::getInstance();
    const auto* requests = RequestData::getInstance();
    const auto* duel = HelperPVP::getInstance();
    auto* room = GuankaManager::getInstance();
    auto* skills = SkillManage::getInstance();
    const auto* system = SystemManager::getInstance();
    const auto* command = CommandData::getInstance();
    const auto* chat = ChatNetWork::getInstance();
    // The cast is needed because the entries below are built in braces, where an unsigned size may
    // not be narrowed to long implicitly.
    const auto size = [](const auto& list) { return static_cast<long>(list.size()); };
    // Pointers and callbacks are recorded only as set or not set, and lists by their length, so
    // the comparison does not depend on addresses. Each description must be unique, because a map
    // keeps just one of several entries with the same key and the others would go unchecked.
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

        {"room", room->levelId.empty() ? 0 : 1},
        {"room's script", room->script != nullptr},
        {"room's story", size(room->talkList)},
        {"room's second wave", room->isNewWave},
        {"room is active", room->isOpen},
        {"callback for the battle's end", static_cast<bool>(room->decideFight)},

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

// Players stop in the middle of something and give the phone to the next player.
class BrokenOffTest : public SessionTest {
protected:
    // The destructor also runs after an assertion has ended the test early, so the tests that
    // follow do not inherit this one's payment setup.
    ~BrokenOffTest() override { usePayment(""); }

    void search(const char* button) {
        play(3.5f);  // until the reminder of tasks no longer covers the button
        tap(button);
        // The question about an incomplete team needs a moment to appear. If it does not come, the
        // search has already begun and there is nothing to confirm.
        play(0.5f);
        if (isShown(okButton)) tap(okButton);  // fights without a full team
        play(1);
    }
    // The report of a victory is lost, and the player cancels it.
    void loseReport() {
        // This must come before the report is sent, as it is the reply to that report which gets
        // lost.
        spoil("api/dungeon/end", loseReply);
        // No battle is played to its end here, so the victory is set by hand to match the report.
        game->isFightWin = true;
        requests->send_fightEnd(true, false);
        play(1);
        tap(cancelButton);
        play(1);
        ASSERT_EQ(stage(), Stage::Login);
    }
    std::map<std::string, long> stateForNextPlayer() {
        // A lost report already ends at the login screen, while the other visits stop on some
        // other screen.
        if (stage() != Stage::Login) open(Stage::Login);
        // The next player has the same record each time, so a difference between two snapshots
        // comes from the visit and not from the player.
        logInAs({guidesSeen(), traveller});
        open(Stage::Hub);
        return lastingState();
    }
};

TEST_F(BrokenOffTest, TheNextPlayerFindsAFreshGame) {
    // After the reference snapshot, each visit starts on the hub of the player before it. It must
    // stop in the middle and not tidy up, since the cleaning up is what is being tested.
    const struct {
        const char* what;
        std::function<void()> visit;
    } visits[] = {
        {"the team screen of a stage", [this] { chooseFight(FightType::Conquest); }},
        {"a stage's battle",
         [this] {
             chooseFight(FightType::Conquest);
             startFight();
         }},
        {"a victory whose report is lost",
         [this] {
             chooseFight(FightType::Conquest);
             startFight();
             loseReport();
         }},
        {"a replay",
         [this] {
             chooseFight(FightType::Replay);
             startFight();
         }},
        {"a room's lent team", [this] { chooseFight(FightType::ChallengeRoom); }},
        {"a room's battle",
         [this] {
             chooseFight(FightType::ChallengeRoom);
             startFight();
         }},
        {"the search for a victim in the city war",
         [this] {
             requests->send_CityWarInfo();
             play(1.5f);
             tap(searchVictimButton);
             // The wait is kept this short so that the search is still running when the player
             // leaves.
             play(0.1f);
         }},
        {"a raid",
         [this] {
             chooseFight(FightType::CityWar);
             startFight();
         }},
        {"an arena battle",
         [this] {
             chooseFight(FightType::Arena);
             search(startButton);
             play(6);
             // The visit is worth something only if the battle has really begun, so this is
             // checked before the players change.
             EXPECT_EQ(stage(), Stage::Battle);
         }},
        {"a search on the ladder",
         [this] {
             requests->send_checkPvp();
             play(1);
             search(startButton);
             // The player must still be waiting for an opponent here. The next visit starts in the
             // same way but goes on until the battle.
             EXPECT_TRUE(game->pvpWaiting);
         }},
        {"a duel with the computer",
         [this] {
             chooseFight(FightType::Ladder);
             search(startButton);
             awaitBattle();
             play(3);
         }},
        {"a payment",
         [this] {
             // From here on, the game is told that every Java method it asks about exists.
             JavaStandIn::setMethodExists([](const JavaCall&) { return true; });
             game->storeTab = 1;
             requests->send_getStoreConfig();
             play(1.5f);
             constexpr Vec2 firstOffer{325, 67};
             tap(firstOffer);
             play(0.5f);
             // An open order shows that the payment has begun and is not yet settled when the
             // player leaves.
             EXPECT_FALSE(game->openOrder.empty());
         }},
        {"a guide",
         [this] {
             // This visit needs a player of its own, who has two coins for packs and a different
             // set of guides seen from the one used for the next player.
             logInAs({guidesSeen("gacha"), traveller, R"({"items":{"gachacoin_item":2}})"});
             open(Stage::Login);
             // The hub is opened anew so that it is built for the record that has just been logged
             // in.
             open(Stage::Hub);
             tap(packsButton);
             play(2);
             EXPECT_NE(SceneManager::getInctanse()->m_guider, nullptr);
         }},
        {"a tutorial battle",
         [this] {
             // Without a uid, the login leads to a new player, who chooses a role and then goes
             // straight into the tutorial battle.
             game->myMaster->uid = "";
             logIn();
             requests->send_chooseRoleOk("Tansy", 1);
             awaitBattle();
             play(6);
         }},
        {"the chat",
         [] {
             tap(chatButton);
             // Leaving before the connection is open would leave nothing to close, and the visit
             // would prove nothing.
             EXPECT_TRUE(until([] { return !ChatNetWork::getInstance()->isSocketClosed; }));
         }},
    };
    // The reference must be taken before the first visit. It uses the same login and the same hub
    // as the later snapshots, so whatever these two set is equal on both sides.
    const std::map<std::string, long> fresh = stateForNextPlayer();
    for (const auto& one : visits) {
        SCOPED_TRACE(one.what);
        // A visit that fails fatally ends the test, because the comparison after it would describe
        // a situation that was never reached.
        ASSERT_NO_FATAL_FAILURE(one.visit());
        // Both maps come from the same function and have the same keys, so the lookup finds each
        // entry. A mismatch does not stop the loop, so one run lists everything that a visit has
        // left behind.
        for (const auto& [what, value] : stateForNextPlayer()) EXPECT_EQ(value, fresh.at(what)) << what;
    }
}

}  // namespace
