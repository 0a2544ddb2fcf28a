// The player of the session tests: logs in, finds the way to every type of fight, and fights.
#include "SessionTest.h"

#include <filesystem>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/Files.h"
#include "host/Game.h"

namespace {

// A guest's uid is their password, so it must never appear in the log.
void expectNoUid(const std::string& line) {
    // An empty uid is found at position 0 of every line, so without the first condition each line
    // would fail while the player has no uid.
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    EXPECT_TRUE(uid.empty() || line.find(uid) == line.npos) << line;
}

}  // namespace

// The status is written as its number, and `cur_conquer` stays out of the patch. For city "1" and
// a status with the number 1, the result is {"cities":{"1":{"status":1}}}.
std::string withCity(const char* city, CityStatus::Value status) {
    return format(R"({"cities":{"%s":{"status":%d}}})", city, status);
}

std::string withCity(const char* city, CityStatus::Value status, int nextStage) {
    return format(R"({"cities":{"%s":{"status":%d,"cur_conquer":%d}}})", city, status, nextStage);
}

// The base classes are built first, then `session`, and this body runs last. The initialiser of
// `session` already reads the ports of `server`, so the server has to belong to a base class.
Player::Player() {
    reachLogin();
}

Player::Player(int httpPort, int chatPort) : ServerControl(httpPort, chatPort) {
    reachLogin();
}

void Player::reachLogin() {
    // Set first, so that the lines logged on the way to the login are checked, too.
    setLogSink(expectNoUid);
    EXPECT_TRUE(session.reachLogin([] { play(0.1f); }));
    // Unpacking 50 MB for each test would keep the disk busy for minutes.
    EXPECT_FALSE(std::filesystem::exists(Files::getWritablePath() + "CardBigIcon"))
        << "The pack was unpacked, although the game can read it in place.";
}

Player::~Player() {
    // Runs before `session` and the base classes are destroyed, so whatever they log no longer
    // reaches a check that reads the player's data.
    setLogSink(nullptr);
}

// --- Logging in

void Player::logInAs(std::initializer_list<std::string> patches) {
    EXPECT_EQ(logInNewPlayer(patches), "");
}

void Player::changeAndLogIn(const std::string& patch) {
    change(patch);
    logInAgain();
}

void Player::pressLogin() {
    // A fixed time instead of `awaitStage`, because a test may expect a message here and not
    // another screen.
    constexpr float secondsUntilHubOrMessage = 3;
    tap(loginButton);
    play(secondsUntilHubOrMessage);
}

// --- Opening screens

void Player::open(enum_LyaerStage stage) {
    SceneManager::getInctanse()->RunScece(stage);
    letPanelsSlideIn();
}

void Player::openCity(const char* city, enum_LyaerStage stage) {
    game->currentCityId = city;
    open(stage);
}

void Player::skipStory(int next) {
    // The stage is read again after the tap, because a tap lets 0.2 s pass, in which the next
    // screen may open. The result is dropped, since the assertion below also prints both stage
    // numbers.
    playUntil([next] {
        if (stage() != next && isShown(skipStoryButton)) tap(skipStoryButton);
        return stage() == next;
    });
    ASSERT_EQ(stage(), next);
}

// Writes the choice of the fight straight into the game's state before the screen opens.
// `openTeamForFight` gets there by taps on the map instead.
void Player::openTeamForStage() {
    game->fightType = FightType::Conquest;
    game->currentStage = 1;
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    openCity("0", Stage::TeamFormation);
}

// Each case only starts the way. `skipStory` then taps through the stories in between and ends the
// test if the team screen does not open.
void Player::openTeamForFight(int type) {
    switch (type) {
        case FightType::Conquest:
            openCity("1", Stage::ConquestMap);
            // The second button fits `traveller`, whose city "1" has `cur_conquer` 2.
            tap(stageButtons[1]);
            break;
        case FightType::Replay:
            openCity("0", Stage::Replays);
            tap(stageButtons[0]);
            break;
        case FightType::ChallengeRoom:
            openCity("0", Stage::CityHub);
            tap(challengeButton);
            awaitShown(fightRoomButton);
            tap(fightRoomButton);
            break;
        case FightType::CityWar:
            requests->send_CityWarInfo();
            awaitShown(searchVictimButton);
            tap(searchVictimButton);
            awaitShown(raidButton);
            tap(raidButton);
            break;
        case FightType::Arena: requests->send_checkArena("pve"); break;
        case FightType::Ladder:
            // Set before the request, so that the short wait applies as soon as the search begins.
            game->pvpBotWaitSeconds = 4;
            requests->send_checkPvp();
            break;
        default: FAIL() << "unknown type of fight: " << type;
    }
    skipStory(Stage::TeamFormation);
    letPanelsSlideIn();
}

// --- Fighting

// After a battle, a list of the daily tasks with progress covers the team screen for some seconds.
void Player::awaitEndOfTaskReminder() {
    ASSERT_TRUE(playUntil([] { return game->remindTaskList.empty(); }));
    letPanelsSlideIn();
}

void Player::pressStart(const char* button) {
    awaitEndOfTaskReminder();
    tap(button);
    // The question is optional: without it, the tap has already started the fight and there is
    // nothing to confirm.
    if (!isShown("Your team has room for more cards. Fight anyway?")) return;
    awaitShown(okButton);
    tap(okButton);
}

void Player::startFight() {
    ASSERT_EQ(stage(), Stage::TeamFormation);
    pressStart();
    awaitBattle();
    constexpr int noStageYet = 0;
    // The battle screen is open before the fight leaves stage 0. `awaitBattle` has to come first,
    // because `battle()` is null on other screens.
    ASSERT_TRUE(playUntil([] { return battle()->gameStage != noStageYet; }));
}

void Player::awaitBattle() {
    constexpr float secondsUntilCardsAreInPlace = 1;
    awaitStage(Stage::Battle);
    play(secondsUntilCardsAreInPlace);
}

PlayLayer* Player::battle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

void Player::endBattle(Outcome outcome) {
    // For a defeat, `battle()` is dereferenced, so a battle must be on the screen.
    const Army* loser = outcome == Outcome::Victory ? game->enemyMaster->army : battle()->ownArmy;
    for (const auto& card : cardsOf(loser)) {
        // Set before the notification, so that its receivers find the card already marked as gone.
        card->isLeave = true;  // without the animation of a death
        post("cmd_fightremovedeadcard", card);
    }
    settle();  // The game reports the result, unless another wave of enemies follows.
}

void Player::reportFight(Outcome outcome) {
    const bool isWon = outcome == Outcome::Victory;
    game->isFightWin = isWon;
    // A city war has its own request, which takes no argument, so the result goes into
    // `cityWarInfo` first.
    if (game->fightType == FightType::CityWar) {
        game->cityWarInfo->fightWon = isWon;
        requests->send_CityWarFightEnd();
    } else {
        requests->send_fightEnd(isWon, false);
    }
    settle();
}

void Player::seeResult(Outcome outcome) {
    const Stage::Value result = outcome == Outcome::Victory ? Stage::Victory : Stage::Defeat;
    open(result);
    playUntil([result] {
        // Boxes are closed before anything else is tapped, one for each round, because several
        // awards may follow each other. The last branch checks the stage, so that no tap lands on
        // the screen that opens afterwards.
        if (isShown(closeGiftButton)) {
            tap(closeGiftButton);
        } else if (isShown("OK")) {
            tap("OK");
        } else if (stage() == result) {
            tap(besideButtons);
        }
        return stage() != result;
    });
    letPanelsSlideIn();
}

void Player::returnToTeam() {
    playUntil([] {
        // Takes only two frames, so the many taps that skip animations cost little game time.
        tapWithoutWaiting(besideButtons);
        if (isShown("OK")) tap("OK");  // a finished task
        return stage() == Stage::TeamFormation;
    });
    ASSERT_EQ(stage(), Stage::TeamFormation);
    awaitEndOfTaskReminder();
}

// --- Awards

void Player::closeAward() {
    awaitShown(closeGiftButton);
    tapAndWait(closeGiftButton);
}

int Player::claimRunReward() {
    // Read before the tap, because the reward is the difference: 9000 before and 9150 after give
    // 150.
    const int gold = game->myMaster->coin;
    tap(claimRunButton);
    awaitShown(closeNoticeButton);
    return game->myMaster->coin - gold;
}

// --- Failed requests

void Player::closeRefusal() {
    closeMessage("Not now.");
}

void Player::sendAgain() {
    awaitShown(connectionLost);
    tapAndWait(okButton);
}

void Player::cancelRequest() {
    awaitShown(connectionLost);
    tapAndWait(cancelButton);
    ASSERT_EQ(stage(), Stage::Login);
}

// --- The server

void Player::killAndRestartServer(const std::function<void()>& whileItIsDown) {
    // The callback runs before the new addresses are set below, so the game still uses the old
    // ones in it.
    server.killAndRestart(whileItIsDown);
    Game::useServers(httpAddress(), std::to_string(server.socketPort()));  // The ports have changed.
    NetworkManager::getInstance()->setUrlFirst();
}

std::string Player::httpAddress() const {
    return format("127.0.0.1:%d", server.httpPort());
}
