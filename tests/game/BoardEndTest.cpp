#include "BoardFixture.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Parse/GameRecords.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"

namespace {

// One battle of each kind: where its outcome is noted, and who is told of it.
struct Ending {
    const char* what;
    int fightType;
    int arenaSubMode;
    bool isRealPvp, isPvpAiFight;
    bool& (*won)(CGameData*);
    const char* judge;  // path of the report to the game server; or one of these
    static constexpr const char *duelServer = "duel server", *nobody = "nobody";
};

void PrintTo(const Ending& ending, std::ostream* out) {
    *out << ending.what;
}

class EndingTest : public BoardTest, public testing::WithParamInterface<Ending> {
protected:
    EndingTest() {
        data->fightType = GetParam().fightType;
        data->arenaSubMode = GetParam().arenaSubMode;
        data->isRealPvp = GetParam().isRealPvp;
        data->isPvpAiFight = GetParam().isPvpAiFight;
        data->pvpMaxRound = 50;
        if (!data->cityWarInfo) data->cityWarInfo = std::make_unique<CityWarAttribute>();
        for (int cell = 0; cell < board::cells; ++cell)
            data->pvpInitBoard[static_cast<size_t>(cell)] = (cell % 8 + 3 * (cell / 8)) % 7;
        NetworkManager::getInstance()->urlPath.clear();
        ParseData::getInstance()->requestText.clear();
    }
    ~EndingTest() override { NetworkManager::getInstance()->forgetRequests(); }
    bool showsResult() { return battle->getChildren().plain().back()->getLocalZOrder() == 20000; }

    void expectOutcome(bool won) {
        const std::string judge = GetParam().judge;
        const bool isServerTold = judge != Ending::duelServer && judge != Ending::nobody;
        EXPECT_EQ(NetworkManager::getInstance()->urlPath, isServerTold ? judge : "");
        const std::string& report = ParseData::getInstance()->requestText;
        EXPECT_EQ(report.find(won ? "\"win\":true" : "\"win\":false") != std::string::npos, isServerTold)
            << report;
        EXPECT_EQ(showsResult(), judge == Ending::nobody);
        EXPECT_EQ(report.find("\"get_city_jeton\":2") != std::string::npos,
                  isServerTold && data->fightType == FightType::Ladder)
            << report;
        EXPECT_FALSE(HelperPVP::getInstance()->m_isEndRequested);
        seconds(1.1);
        EXPECT_EQ(HelperPVP::getInstance()->m_isEndRequested, judge == Ending::duelServer);
        if (judge == Ending::duelServer) return;
        EXPECT_EQ(GetParam().won(data), won);
        if (judge == Ending::nobody || data->fightType == FightType::Ladder) return;
        NotificationCenter::getInstance()->postNotification("cmd_endfight");  // the server has noted it
        EXPECT_EQ(told(won ? "won" : "lost"), 1);
        EXPECT_TRUE(showsResult());
    }
    void start() {
        enter();
        seconds(1);
        data->ladderCityJeton = 2;
        HelperPVP::getInstance()->m_isEndRequested = false;
    }
    void finish(bool won) {
        start();
        GetParam().won(data) = !won;
        const auto losers = (won ? battle->enemyMaster->army : battle->ownArmy)->cards;
        for (CardSprite* card : losers) {
            card->isLeave = true;  // at once, without a show
            NotificationCenter::getInstance()->postNotification("cmd_fightremovedeadcard", card);
        }
        EXPECT_FALSE(battle->isFightActive);
        expectOutcome(won);
    }
};

TEST_P(EndingTest, WhoHasNoCardsLeftHasLost) {
    finish(false);
}
TEST_P(EndingTest, WhoStandsAloneHasWon) {
    finish(true);
}
TEST_P(EndingTest, WhoQuitsHasLost) {
    start();
    battle->QuitGame(nullptr);
    expectOutcome(false);
}

TEST_F(BoardTest, WhoFallsWithHisLastEnemyHasLost) {
    for (const bool givesUp : {false, true}) {  // while they fall
        begin();
        auto& request = ParseData::getInstance()->requestText;
        request.clear();
        for (const Army* army : {battle->enemyMaster->army, battle->ownArmy}) {
            for (CardSprite* card : std::vector(army->cards)) kill(card);
        }
        seconds(givesUp ? 0.6 : 5);
        if (givesUp) battle->QuitGame(nullptr);
        EXPECT_NE(request.find("\"win\":false"), std::string::npos) << request;
        NetworkManager::getInstance()->forgetRequests();
        battle->removeFromParent();
        seconds(0.1);
    }
}

// Whoever gives up while the last blow is still being shown has won all the same.
TEST_F(BoardTest, NobodyGivesUpWhatHeHasWon) {
    begin();
    const auto losers = battle->enemyMaster->army->cards;
    for (CardSprite* card : losers) kill(card);
    ASSERT_FALSE(battle->enemyMaster->army->cards.empty());
    auto& request = ParseData::getInstance()->requestText;
    request.clear();
    battle->QuitGame(nullptr);
    EXPECT_EQ(request, "");
    seconds(5);
    EXPECT_NE(request.find("\"win\":true"), std::string::npos) << request;
    NetworkManager::getInstance()->forgetRequests();
}

// The battle stands still while somebody speaks.
TEST_F(BoardTest, AResultWaitsForTheLastWord) {
    begin();
    battle->pause();
    NotificationCenter::getInstance()->postNotification("cmd_endfight");
    seconds(1);
    EXPECT_EQ(told("lost"), 0);
    battle->resume();
    seconds(1);
    EXPECT_EQ(told("lost"), 1);
}

// A server that does not take the report leaves a battle that can be left.
TEST_F(BoardTest, ARefusedReportIsSentAgain) {
    auto refuse = [] { NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback"); };
    auto& request = ParseData::getInstance()->requestText;
    begin();
    battle->QuitGame(nullptr);
    refuse();
    seconds(1);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable);  // he can play on

    while (!battle->enemyMaster->army->cards.empty()) {
        enemy(0)->isLeave = true;
        NotificationCenter::getInstance()->postNotification("cmd_fightremovedeadcard", enemy(0));
    }
    refuse();
    request.clear();
    battle->QuitGame(nullptr);
    EXPECT_NE(request.find("\"win\":true"), std::string::npos) << request;
    request.clear();
    battle->QuitGame(nullptr);  // once
    EXPECT_EQ(request, "");
    NetworkManager::getInstance()->forgetRequests();
}

// The last scripted battle goes on after a loss: its guide takes over. Only a win is told to the server.
TEST_F(BoardTest, TheLastLessonCannotBeLost) {
    begin();
    SceneManager::getInctanse()->m_isNewBie = true;
    SceneManager::getInctanse()->m_newBieStep = 7;
    for (bool won : {false, true}) {
        MaskLayer::getInstance()->guideStep = 0;
        ParseData::getInstance()->requestText.clear();
        battle->reportResult(won);
        EXPECT_EQ(MaskLayer::getInstance()->guideStep, won ? 0 : 100);
        EXPECT_EQ(ParseData::getInstance()->requestText.empty(), !won);
    }
    NetworkManager::getInstance()->forgetRequests();
}

bool& fight(CGameData* game) {
    return game->isFightWin;
}
bool& war(CGameData* game) {
    return game->cityWarInfo->fightWon;
}
bool& arena(CGameData* game) {
    return game->arenaFightWon;
}
bool& ladder(CGameData* game) {
    return game->ladderFightWon;
}

INSTANTIATE_TEST_SUITE_P(
    Kinds, EndingTest,
    testing::Values(Ending{"city stage", FightType::Conquest, 1, false, false, fight, "api/dungeon/end"},
                    Ending{"room", FightType::ChallengeRoom, 1, false, false, fight, "api/dungeon/end"},
                    Ending{"replay", FightType::Replay, 1, false, false, fight, "api/dungeon/end"},
                    Ending{"city war", FightType::CityWar, 1, false, false, war, "api/invade/end_invade"},
                    Ending{"arena", FightType::Arena, 1, false, false, arena, "api/arena/end_fight"},
                    Ending{"arena duel", FightType::Arena, 2, true, false, arena, Ending::duelServer},
                    Ending{"arena, computer", FightType::Arena, 2, false, true, arena, Ending::nobody},
                    Ending{"ladder", FightType::Ladder, 1, true, false, ladder, Ending::duelServer},
                    Ending{"ladder, computer", FightType::Ladder, 1, false, true, ladder,
                           "api/pvp/end_ladder"}));

}  // namespace
