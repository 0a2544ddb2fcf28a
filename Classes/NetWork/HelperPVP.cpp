// The connection of a duel, from the search for an opponent to the battle. A duel goes through these steps,
// with the state (`DuelState`) in brackets:
//
// 1. `connect` opens the connection, and `onOpen` requests an opponent (`Asked`).
// 2. The server puts the player into a queue (`Searching`).
// 3. It finds an opponent and asks both games whether they are ready (`OpponentFound`). Then it sends the
//    opponent's team (`OpponentKnown`).
// 4. `startFightData` receives the first board, which is the same for both players, and the battle is loaded
//    (`Fighting`).
// 5. During the battle, the devices exchange commands (`HelperPVPCommands.cpp`), and heartbeats test the
//    connection.
// 6. The server sends the result (`Over`, see `HelperPVPResult.cpp`).
//
// If the connection is lost during the battle, the state also becomes `Over`, but there may be no result yet
// (`hasResult`).
//
// There is one object for all duels. Each battle adds it to its screen, so that its timers and actions run.
#include "NetWork/HelperPVP.h"

#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "NetWork/Opponents.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "Tools/ParseData.h"
#include "Tools/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

const HelperPVP::Reader HelperPVP::messages[] = {
    {"rsp_pvp", &HelperPVP::queued},
    {"inf_readying_pvp", &HelperPVP::readying},
    {"inf_opponent_information", &HelperPVP::getOpponentData},
    {"inf_start_fight", &HelperPVP::startFightData},
    {"inf_random_sequence", &HelperPVP::addSeedArray},
    {"inf_heart_beat", &HelperPVP::heartBeat},
    {"inf_fight_result", &HelperPVP::FightEndBack},
};

HelperPVP::HelperPVP() {
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &HelperPVP::reqSeedArray, "cmd_addseedarray");
    center->addObserver(this, &HelperPVP::reportRefused, "cmd_connecterrornotback");
    center->addObserver(this, &HelperPVP::refusalRead, "cmd_refusalread");
}

HelperPVP::~HelperPVP() = default;

HelperPVP* HelperPVP::getInstance() {
    static auto* connection = new HelperPVP;
    return connection;
}

// --- The connection

void HelperPVP::setUrlPath(bool ladder) {
    CGameData::getInstance()->pvpUrl = Settings::current().socketServer + (ladder ? "/ladder/" : "/arena/");
}

// Opens a connection for a new duel.
bool HelperPVP::connect() {
    stopAllActions();                            // cancels the delays at the end of the previous duel
    static_cast<DuelData&>(*this) = DuelData();  // forgets the previous duel
    m_socket = std::make_unique<WebSocket>();
    return m_socket->open(this, CGameData::getInstance()->pvpUrl);
}

// Drops the connection, the commands that have not been executed, and the report that has not been sent.
void HelperPVP::terminalProcess(DuelState next) {
    m_socket.reset();
    m_commandList = {};
    heldReport.clear();
    m_state = next;
}

void HelperPVP::close(bool) {
    log("WebSocketDelegate::close m_socket=%p", static_cast<void*>(m_socket.get()));
    isReportRefused = false;  // if the player leaves the battle, `StartLoading` sends the report again
    if (!m_socket) return;
    m_socket->close();  // calls `onClose` before it returns
    terminalProcess(Over);
}

// Moves this node to the battle that is starting.
void HelperPVP::initNode(Node* battleLayer) {
    removeFromParent(false);
    battleLayer->addChild(this);
    schedule(&HelperPVP::delayLogic);
}

void HelperPVP::onOpen(WebSocket* socket) {
    if (socket != m_socket.get()) return;
    reqPVP();
    log("websocket send");
}

void HelperPVP::onClose(WebSocket* socket) {
    if (socket != m_socket.get()) return;
    log(" websocket closed");
    if (m_state == Fighting) m_state = Over;
    if (!hasResult()) endWithoutServer();  // ends the search, or the player loses the duel
}

void HelperPVP::onError(WebSocket* socket, int code) {
    if (socket == m_socket.get()) log("websocket error %d", code);
}

// --- Messages

std::string HelperPVP::createMessage(const char* type, const RequestText& data) {
    RequestText message;
    message.add("msgtype", type)
        .add("timestamp", static_cast<int>(CGameData::getInstance()->getTimeStampStr()))
        .add("errorcode", 0)
        .add("errormsg", "")
        .add("data", data);
    return ParseData::getInstance()->changeJsonSTR(message.document);
}

void HelperPVP::send(const char* type, const RequestText& data) {
    if (!m_socket) return log("%s has not been sent: there is no connection", type);
    m_socket->send(createMessage(type, data));
}

void HelperPVP::onMessage(WebSocket* socket, const char* bytes, size_t length, bool) {
    if (socket != m_socket.get()) return;
    const std::string text(bytes, length);
    const JsonDocument message("duel", text);
    if (!message.isValid()) return log("GetParseError %d", message.errorCode());
    log("getdata__________%s", ParseData::forLog(text).c_str());
    // The server only sends this member if there is an error. (The game always sends it.)
    if (message.root().hasMember("errormsg")) {
        return log("ERROR__________%s", message["errormsg"].text().c_str());
    }
    const std::string type = message["msgtype"].text();
    if (type == "inf_fight_command") return m_commandList.push(text);  // `delayLogic` executes it later
    for (const Reader& reader : messages) {
        if (type == reader.name) return (this->*reader.read)(message["data"]);
    }
}

// --- Looking for an opponent

void HelperPVP::reqPVP() {
    m_state = Asked;
    send("req_pvp", RequestText().add("uid", CGameData::getInstance()->myMaster->uid));
}

// The server repeats this message if it has found an opponent who then did not confirm.
void HelperPVP::queued(Json) {
    m_state = Searching;
    post("cmd_pvpsearchgoeson");
}

void HelperPVP::readying(Json) {
    m_state = OpponentFound;
    send("ans_readying_pvp", {});
    post("cmd_pvpreadyfighthideback");
}

void HelperPVP::getOpponentData(Json data) {
    Master* opponent = CGameData::getInstance()->enemyMaster;
    createOpponentPlayer(opponent, data);
    opponent->uid = data["uid"].text();
    opponent->name = data["name"].text();
    opponent->lv = data["lv"].number();
    opponent->picture = data["picture"].number();
    opponent->capital = data["capital"].text();
    m_state = OpponentKnown;
    std::vector<int> colours(board::cells);  // a proposal for the first board, which the server may ignore
    AI::getInstance()->createTable(colours.data());
    send("ans_opponent_information", RequestText().addList("init_beads", colours));
}

// Both devices must start with the same board, so an invalid board ends the search. `WebSocket` allows its
// callbacks to close the connection.
void HelperPVP::startFightData(Json data) {
    auto* game = CGameData::getInstance();
    const auto gems = data["init_beads"].places<int>();
    const auto isColour = [](int gem) { return gem >= 0 && gem < GemColour::all; };
    const bool isBoard = gems.size() == game->pvpInitBoard.size() && std::ranges::all_of(gems, isColour);
    if (!isBoard) {
        log("the first board is invalid (%zu gems)", gems.size());
        return close(true);
    }
    m_state = Fighting;
    game->isMyTurn = data["attacker"].text() == game->myMaster->uid;
    std::ranges::copy(gems, game->pvpInitBoard.begin());
    game->ranSeedArray->reset();
    addSeedArray(data);
    log("start game");
    post("cmd_pvpreadytofight");
}

void HelperPVP::reqSeedArray(Ref*) {
    send("req_random_sequence", {});
}

// Receives the colours of the next gems.
void HelperPVP::addSeedArray(Json data) {
    for (Json gem : data["sequence"].items()) {
        if (int colour; gem.to(colour)) CGameData::getInstance()->ranSeedArray->addseed(colour);
    }
    log("add seed");
}

// --- Heartbeats

// The battle calls this every two seconds. If too many heartbeats have not been answered, the battle tells
// the player that the connection is lost, and returns to the login screen.
void HelperPVP::send_heartcheck() {
    if (!CGameData::getInstance()->isRealPvp || hasResult()) return;
    if (m_heartMiss > m_heartMaxMiss) return post("CMD_BackToArmLayer");
    send("req_heart_beat", RequestText().add("chc", m_heartMiss));
    ++m_heartMiss;
}

void HelperPVP::heartBeat(Json) {
    m_heartMiss = 0;
}
