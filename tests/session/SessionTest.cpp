#include "SessionTest.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Finger.h"
#include "host/Game.h"
#include "host/NodeTree.h"

Player::Player(ServerProcess& server)
    : server(server),
      session({.data = server.data.path / std::to_string(getpid()), .server = address(), .seed = 1}) {
    setLogSink([](const std::string& line) {
        const std::string& uid = CGameData::getInstance()->myMaster->uid;
        EXPECT_TRUE(uid.empty() || line.find(uid) == line.npos) << "The uid is a guest's password: " << line;
    });
    EXPECT_TRUE(session.reachLogin([] { play(0.1f); }));
    // Unpacking 50 MB for each test would keep the disk busy for minutes.
    EXPECT_FALSE(std::filesystem::exists(Files::getWritablePath() + "CardBigIcon"))
        << "The pack was unpacked, although the game can read it in place.";
}

Player::~Player() {
    setLogSink(nullptr);
}

void Player::play(float seconds) {
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
        settle();
        Director::getInstance()->step(1.f / 60);
    }
}

void Player::playWithoutReplies(float seconds) {
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames)
        Director::getInstance()->step(1.f / 60);
}

bool Player::until(const std::function<bool()>& isDone) {
    for (int i = 0; i < 6000 && !isDone(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Director::getInstance()->step(0.01f);
    }
    return isDone();
}

Node* Player::shown(const std::string& nameOrText) {
    return findShown(Director::getInstance()->getRunningScene(), nameOrText);
}

void Player::tap(const std::string& nameOrText) {
    const Node* node = shown(nameOrText);
    ASSERT_TRUE(node) << nameOrText;
    tap(middleOf(node));
}

void Player::tap(Vec2 place) {
    Input::touch(0, TouchPhase::Began, place);
    play(0.1f);
    Input::touch(0, TouchPhase::Ended, place);
    play(0.1f);
}

void Player::finger(TouchPhase phase, Vec2 place, int id) {
    Input::touch(id, phase, place);
    Director::getInstance()->step(1.f / 60);
}

void Player::click(const std::string& nameOrText) {
    const Node* node = shown(nameOrText);
    ASSERT_TRUE(node) << nameOrText;
    const Vec2 place = middleOf(node);
    finger(TouchPhase::Began, place);
    finger(TouchPhase::Ended, place);
}

void Player::drag(Vec2 from, Vec2 to, TouchPhase end) {
    finger(TouchPhase::Began, from);
    finger(TouchPhase::Moved, (from + to) * 0.5f);
    finger(TouchPhase::Moved, to);
    finger(end, to);
}

int Player::stage() {
    return SceneManager::getInctanse()->m_curStage;
}

void Player::open(enum_LyaerStage stage) {
    SceneManager::getInctanse()->RunScece(stage);
    play(1.5f);
}

void Player::openCity(const char* city, enum_LyaerStage stage) {
    game->currentCityId = city;
    open(stage);
}

void Player::skipStory(int next) {
    for (int i = 0; i < 20 && stage() != next; ++i) {
        if (isShown(skipStoryButton)) tap(skipStoryButton);
        play(0.5f);
    }
    ASSERT_EQ(stage(), next);
}

void Player::chooseStage() {
    auto* game = CGameData::getInstance();
    game->fightType = FightType::Conquest;
    game->currentCityId = "0";
    game->currentStage = 1;
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
    play(1);
}

void Player::chooseFight(int type) {
    switch (type) {
        case FightType::Conquest:
            openCity("1", Stage::ConquestMap);
            tap(stageButtons[1]);
            return skipStory(Stage::TeamFormation);
        case FightType::Replay:
            openCity("0", Stage::Replays);
            tap(stageButtons[0]);
            return skipStory(Stage::TeamFormation);
        case FightType::ChallengeRoom:
            openCity("0", Stage::CityHub);
            tap(challengeButton);
            play(2);
            tap(fightRoomButton);
            return skipStory(Stage::TeamFormation);
        case FightType::CityWar:
            requests->send_CityWarInfo();
            play(1.5f);
            tap(searchVictimButton);
            for (int i = 0; i < 20 && !isShown(raidButton); ++i) play(0.5f);
            tap(raidButton);
            return play(2);
        case FightType::Arena: requests->send_checkArena("pve"); return play(1);
        case FightType::Ladder:
            game->pvpBotWaitSeconds = 4;
            requests->send_checkPvp();
            return play(1);
        default: FAIL() << "unknown type of fight: " << type;
    }
}

void Player::awaitBattle() {
    for (int i = 0; i < 60 && stage() != Stage::Battle; ++i) play(0.5f);
    ASSERT_EQ(stage(), Stage::Battle);
}

void Player::startFight() {
    ASSERT_EQ(stage(), Stage::TeamFormation);
    play(3.5f);  // until the reminder of tasks no longer covers the button
    tap(startButton);
    play(0.5f);
    if (isShown(okButton)) tap(okButton);  // starts although a slot of the team is empty
    awaitBattle();
    play(1);
}

PlayLayer* Player::battle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

void Player::defeat(const Army* side) {
    for (const auto& card : cardsOf(side)) {
        card->isLeave = true;  // without the animation of a death
        post("cmd_fightremovedeadcard", card);
    }
    play(0.3f);
}

void Player::returnToTeam() {
    constexpr Vec2 besideButtons{30, 30};
    for (int i = 0; i < 60 && stage() != Stage::TeamFormation; ++i) {
        finger(TouchPhase::Began, besideButtons);
        finger(TouchPhase::Ended, besideButtons);
        play(0.5f);
        if (isShown("OK")) tap("OK");  // a finished task
    }
    ASSERT_EQ(stage(), Stage::TeamFormation);
    play(4);  // the progress of daily tasks is shown first
}

void Player::logIn() {
    requests->send_getConfig();
    settle();
    readLoginReply();
}

void Player::readLoginReply() {
    while (requests->isLoginReply) requests->loadingDisplyLogic();
}

void Player::logInAs(std::initializer_list<std::string> patches) {
    EXPECT_EQ(logInNewPlayer(patches), "");
}

std::string Player::control(const std::string& what, const std::string& json) {
    std::string result = server.post("test/" + what, json);
    EXPECT_FALSE(result.starts_with(R"({"error")")) << what << json;
    return result;
}

void Player::spoil(const std::string& path, const std::string& fault) {
    control("fault", R"({"on":")" + path + R"(",)" + fault.substr(1));
}

void Player::change(std::string patch) {
    if (size_t me = patch.find("@me"); me != patch.npos) patch.replace(me, 3, game->myMaster->uid);
    control("player", R"({"uid":")" + game->myMaster->uid + R"(","set":)" + patch + "}");
}

JsonDocument Player::stored(std::string uid) {
    if (uid.empty()) uid = game->myMaster->uid;
    return {"player", control("player", R"({"uid":")" + uid + R"("})")};
}

void Player::expectBothSidesAgree() {
    Belongings here = ownedHere();
    for (const auto& [what, amount] : ownedThere()) EXPECT_EQ(here[what], amount) << what;
}

std::string Player::lastSeen() {
    constexpr std::string_view content = R"("content":)", time = R"("timestamp":)";
    std::string text = control("seen", "{}");
    text = text.substr(text.rfind(content) + content.size());
    text.resize(text.size() - 2);  // removes the end of the list and of its entry
    size_t begin = text.find(R"("uid")");
    size_t end = text.find_first_not_of("0123456789", text.find(time) + time.size());
    return text.replace(begin, end - begin, "U");
}

void Player::killServer(const std::function<void()>& meanwhile) {
    server.killAndRestart(meanwhile);
    Game::useServers(address().substr(0, address().find(',')));
    NetworkManager::getInstance()->setUrlFirst();
}

std::string Player::address() const {
    return format("127.0.0.1:%d,127.0.0.1:%d", server.httpPort(), server.socketPort());
}
