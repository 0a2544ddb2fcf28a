#pragma once

#include <functional>
#include <map>
#include <memory>
#include <queue>
#include <string>
#include <vector>

#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/Debuff.h"
#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Node.h"

class RequestText;

// Everything that belongs to a single duel. `HelperPVP::connect` replaces all of it, so no value can remain
// from the previous duel.
struct DuelData {
    enum DuelState {
        Idle = 0,
        Asked = 1,          // the request for an opponent has been sent
        Searching = 2,      // the server has put the player into the queue
        OpponentFound = 3,  // both games confirm that they are ready
        OpponentKnown = 4,
        Fighting = 5,
        Over = 7,
    };
    int m_state = Idle;  // a `DuelState`
    std::unique_ptr<WebSocket> m_socket;
    int m_heartMiss = 0;  // heartbeats that the server has not answered

    // --- The battle

    // True from the start of the player's turn until the opponent's device starts the next one. Actions that
    // arrive in between belong to the opponent's last turn and are too late.
    bool isTurnOurs = false;
    bool m_isFreshTable = false;  // the board has been shuffled, and the next report must say so
    std::string heldReport;       // the report that `reportSoon` will send
    int m_cmdCount = 0;           // random numbers sent so far

    // --- Received from the opponent
    std::queue<std::string> m_commandList;          // not executed yet
    std::map<std::string, int> m_freshTableAction;  // the new places of the gems on a shuffled board
    std::vector<std::unique_ptr<CardSendData>> m_myCardList,
        m_enemyCardList;                                  // both teams in the last report
    std::vector<std::unique_ptr<buffsimple>> m_buffList;  // statuses that have changed

    // --- The end. The first result counts: the server's, or a defeat without a reply.
    enum class Result { None, Victory, Defeat };
    Result result = Result::None;
    bool m_isEndRequested = false;  // the game has reported the winner, or the player has given up
    bool hasGivenUp = false;        // the server may not have confirmed it yet
    bool isReportRefused = false;   // the game server has refused the result, so it must be sent again

    bool hasResult() const { return result != Result::None; }
    bool hasWon() const { return result == Result::Victory; }
};

// The connection to the duel server: finds an opponent, sends the player's actions, and plays the opponent's
// actions on this device.
//
// The opponent's commands are queued and executed one at a time, so that the player can follow them.
// Functions that send commands do nothing unless the player is in a duel against another player. A command
// identifies the sender's cards by their slot, and the receiver's cards by their slot + 10.
//
// Each connection is used for one duel. The delays at the end of a duel are actions of this node, so they
// only run after a battle has added the node to its screen (`initNode`).
class HelperPVP : public SocketDelegate, public Node, public DuelData {
public:
    static HelperPVP* getInstance();

    // --- HelperPVP.cpp: the connection, from the search for an opponent to the battle
    void setUrlPath(bool ladder);
    bool connect();
    void close(bool);  // the argument has no effect
    void initNode(Node* battleLayer);

    void send_heartcheck();
    void reqSeedArray(Ref*);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;

    // --- HelperPVPResult.cpp: the end of the duel
    void reqFightEnd(bool iWon, const std::string& reason);
    void reqFightCancal();  // gives up; the player has lost even if the server does not reply

    // --- HelperPVPCommands.cpp: the commands of a battle
    void delayLogic(float seconds);
    void fight_command_moveCell(int cell, int tocell);
    // Reports the values of all cards, and the new board if it has been shuffled.
    void fight_command_moveActionOver(Army* own, Army* enemy, const std::map<std::string, int>& board);
    // Like `fight_command_moveActionOver`, but for an extra turn: sends the report half a second later, or
    // before the next command.
    void reportSoon(Army* own, Army* enemy, const std::map<std::string, int>& board);
    void fight_synControlRight();
    void fight_command_setturnstage();
    void fight_changeStage(enum_GameStageType stage);
    void fight_command_buffUpdate(const std::vector<buffsimple*>& changes);
    void fight_command_fightSkill(int csIndex, int tcsIndex, int tsushIndex);
    void fight_command_sendRanNum(int number);
    void fight_command_parsemoveCell(Json json);

    int m_heartMaxMiss = 18;  // unanswered heartbeats after which the connection counts as lost
    bool m_isOpenTimer = true;
    bool m_isFirstAction = false;  // true until the end of a duel's first action, which earns no extra turn
    float m_delayTime = 0.5f;      // seconds between two of the opponent's commands
    float m_delayCount = 0;        // seconds since the last of these commands

private:
    HelperPVP();
    ~HelperPVP() override;

    // The name of a message or command, and the function that reads it.
    struct Reader {
        const char* name;
        void (HelperPVP::*read)(Json data);
    };
    static const Reader messages[];
    static std::string createMessage(const char* type, const RequestText& data);
    void send(const char* type, const RequestText& data);
    void terminalProcess(DuelState next);

    void reqPVP();
    void queued(Json);
    void readying(Json);
    void getOpponentData(Json data);
    void startFightData(Json data);
    void addSeedArray(Json data);
    void heartBeat(Json);

    static bool isBattleLoading();
    void endWithoutServer();
    void FightEndBack(Json data);
    static void takeChanges(Json changes);
    void loseWithoutReply(const char* reason);
    void endFight(const std::string& reason);
    std::string messageFor(const std::string& reason) const;
    void showResult();
    void sendResult();
    void reportRefused(Ref*);
    void refusalRead(Ref*);
    void sendRefusedResult();

    static const Reader commands[];
    // Returns false if this is not a duel against another player. Returns true even if the command is lost
    // because there is no connection.
    bool sendCommand(const RequestText& data);
    RequestText takeReport(const Army* own, const Army* enemy, const std::map<std::string, int>& board);
    void sendHeldReport();
    bool executeNext();
    static bool isUrgent(const std::string& command);
    void readMove(Json data);
    void readReport(Json data);
    void readTurn(Json data);
    void readStage(Json data);
    void readStatuses(Json data);
    void readCast(Json data);
    void readPercentage(Json data);
};
