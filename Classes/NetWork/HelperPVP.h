#pragma once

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

// The line to the duel server: finds an opponent, tells him each move and plays his moves here.
//
// His commands wait in a list and are carried out one at a time, so that they are seen. Outside a duel
// against a person the senders do nothing. Cards have their slot as a number, + 10 for the sender's enemy.
//
// One link is one duel and has one result: the server's, or a defeat when the line is gone. The delays of its
// end run on this node, which is held until a battle has taken it in.
class HelperPVP : public SocketDelegate, public Node {
public:
    static HelperPVP* getInstance();

    // --- HelperPVP.cpp: the link, from the search to the result
    void setUrlPath(bool ladder);
    bool connect();
    void close(bool);
    void initNode(Node* battleLayer);

    void send_heartcheck();
    void reqFightEnd(bool iWon, const std::string& reason);
    void reqFightCancal();  // gives up: without an answer he has lost all the same
    void reqSeedArray(Ref*);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;

    // --- HelperPVPCommands.cpp: the fight
    void delayLogic(float seconds);
    void fight_command_moveCell(int cell, int tocell);
    void fight_command_moveActionOver(Army* own, Army* enemy, const std::map<std::string, int>& board);
    // The same, made now and sent half a second later, but never behind another command.
    void reportSoon(Army* own, Army* enemy, const std::map<std::string, int>& board);
    void fight_synControlRight();
    void fight_command_setturnstage();
    void fight_changeStage(enum_GameStageType stage);
    void fight_command_buffUpdate(const std::vector<buffsimple*>& changes);
    void fight_command_fightSkill(int csIndex, int tcsIndex, int tsushIndex);
    void fight_command_sendRanNum(int number);
    void fight_command_parsemoveCell(Json json);

    int m_state = 0;  // 0 idle, 1 asked, 2 queued, 3 readying, 4 opponent known, 5 fighting, 7 over
    std::unique_ptr<WebSocket> m_socket;
    int m_cmdCount = 0;
    int m_heartMaxMiss = 18, m_heartMiss = 0;
    bool m_isOpenTimer = true;
    bool isTurnOurs = false;       // until he takes it over: what he still told of his last one is late
    bool m_isFirstAction = false;  // the opening move of a duel earns no further turn
    bool m_isEndRequested = false;
    bool m_isFreshTable = false;  // our board was rebuilt; the next report says so
    std::map<std::string, int> m_freshTableAction;
    std::vector<std::unique_ptr<CardSendData>> m_myCardList, m_enemyCardList;  // of our cards, of his
    std::vector<std::unique_ptr<buffsimple>> m_buffList;
    std::queue<std::string> m_commandList;
    float m_delayTime = 0.5f, m_delayCount = 0;

private:
    HelperPVP();
    ~HelperPVP() override;

    // What can come, and who reads it.
    struct Known {
        const char* name;
        void (HelperPVP::*read)(Json data);
    };
    static const Known messages[];
    static std::string createMessage(const char* type, const RequestText& data);
    void send(const char* type, const RequestText& data);
    void terminalProcess();

    void reqPVP();
    void queued(Json);
    void readying(Json);
    void getOpponentData(Json data);
    void startFightData(Json data);
    void addSeedArray(Json data);
    void heartBeat(Json);
    void FightEndBack(Json data);
    static void takeChanges(Json changes);
    void loseWithoutAnswer(const char* reason);
    void endFight(bool iWon, const std::string& reason);
    std::string wordsFor(const std::string& reason) const;
    void showResult();
    void report();
    void reportRefused(Ref*);
    void refusalRead(Ref*);
    void reportAgain();

    // The commands of both directions, in the order of their readers.
    enum Deed {
        MoveCell,
        MoveActionOver,
        SynControlRight,
        SetTurnStage,
        ChangeStage,
        BuffUpdate,
        FightSkill,
        CreateRan,
        deeds
    };
    static const Known commands[deeds];
    static RequestText command(Deed deed);
    void sendCommand(const RequestText& data);
    RequestText report(const Army* own, const Army* enemy, const std::map<std::string, int>& board);
    void sendHeldReport();
    void readMove(Json data);
    void readReport(Json data);
    void readTurn(Json data);
    void readStage(Json data);
    void readStatuses(Json data);
    void readCast(Json data);
    void readRoll(Json data);
    void ignore(Json);

    bool hasResult = false, hasWon = false;
    bool hasGivenUp = false;
    bool isReportRefused = false;
    std::string heldReport;  // waits for its half second
};
