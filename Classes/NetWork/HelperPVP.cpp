// The connection of a duel. It goes through these steps (`DuelState`):
//
// 1. `connect` opens the connection, and `onOpen` requests an opponent.
// 2. The server puts the player into a queue, finds an opponent, and asks both games whether they are ready.
// 3. `startFightData` receives the first board, which is the same for both players, and the battle is loaded.
// 4. During the battle, commands are exchanged (`HelperPVPCommands.cpp`), and heartbeats test the connection.
// 5. `FightEndBack` receives the result, and `endFight` shows it.
#include "NetWork/HelperPVP.h"

#include <algorithm>
#include <utility>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "NetWork/Opponents.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseData.h"
#include "Tools/Settings.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

constexpr int messageZ = 2000;
constexpr float secondsForMessage = 2;
constexpr float secondsForSurrender = 15;  // the time that the server has to confirm it
// If a duel ends while the battle is still loading, the player first sees the battle for a few seconds.
constexpr float secondsBeforeResult = 4, secondsBeforeDefeat = 3;

// True from the moment when an opponent has been found until the battle has been loaded. The flag's name is
// misleading.
bool isBattleLoading() {
    return CGameData::getInstance()->pvpEndReceived;
}

// The reasons for the end of a duel, as the server sends them.
constexpr const char* connectionLost = "network-error: msg is None";
constexpr const char* gaveUp = "cancel-fighting";
constexpr const char* turnTimedOut = "Too long time no-msg-in-or-out";
constexpr const char* lastRound = "reach_max_round";

}  // namespace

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

// Also clears everything that an earlier duel has left.
bool HelperPVP::connect() {
    terminalProcess();
    stopAllActions();
    hasResult = hasGivenUp = isReportRefused = m_isEndRequested = false;
    m_cmdCount = m_heartMiss = 0;
    m_isFreshTable = isTurnOurs = false;
    m_myCardList.clear();
    m_enemyCardList.clear();
    m_buffList.clear();
    m_freshTableAction.clear();
    m_socket = std::make_unique<WebSocket>();
    return m_socket->open(this, CGameData::getInstance()->pvpUrl);
}

void HelperPVP::terminalProcess() {
    m_socket.reset();
    m_commandList = {};
    heldReport.clear();
    m_state = Idle;
}

void HelperPVP::close(bool) {
    log("WebSocketDelegate::close m_socket=%p", static_cast<void*>(m_socket.get()));
    if (!m_socket) return;
    m_socket->close();
    terminalProcess();
    m_state = Over;
}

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

// If the connection is lost during a battle, this does nothing, because the missing heartbeats end the
// battle.
void HelperPVP::onClose(WebSocket* socket) {
    if (socket != m_socket.get()) return;
    log(" websocket closed");
    if (m_state == Fighting) m_state = Over;
    if (hasResult) return;
    if (hasGivenUp) return loseWithoutReply(gaveUp);
    if (isBattleLoading()) {
        runAction(sequence(wait(secondsBeforeDefeat), call([this] { loseWithoutReply(connectionLost); })));
    } else if (CGameData::getInstance()->pvpWaiting) {
        post("cmd_pvpWaitStop");  // ends the search
    }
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
    // Unlike the game, the server only sends this member if there is an error.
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

// The server sends this message again if an opponent has been found but did not confirm.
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

// Both devices must start with the same board, so an invalid board ends the search. `WebSocket` allows
// closing the connection here, inside its own call.
void HelperPVP::startFightData(Json data) {
    auto* game = CGameData::getInstance();
    const auto beads = data["init_beads"].places<int>();
    const auto isColour = [](int bead) { return bead >= 0 && bead < GemColour::all; };
    const bool isBoard = beads.size() == game->pvpInitBoard.size() && std::ranges::all_of(beads, isColour);
    if (!isBoard) {
        log("the first board is invalid (%zu gems)", beads.size());
        return close(true);
    }
    m_state = Fighting;
    game->isMyTurn = data["attacker"].text() == game->myMaster->uid;
    std::ranges::copy(beads, game->pvpInitBoard.begin());
    game->ranSeedArray->reset();
    addSeedArray(data);
    log("start game");
    post("cmd_pvpreadytofight");
}

void HelperPVP::reqSeedArray(Ref*) {
    send("req_random_sequence", {});
}

void HelperPVP::addSeedArray(Json data) {
    for (Json colour : data["sequence"].items()) {
        if (int seed; colour.to(seed)) CGameData::getInstance()->ranSeedArray->addseed(seed);
    }
    log("add seed");
}

// --- Heartbeats

// The battle calls this every two seconds. If too many heartbeats have not been answered, the battle ends.
void HelperPVP::send_heartcheck() {
    if (!CGameData::getInstance()->isRealPvp || hasResult) return;
    if (m_heartMiss > m_heartMaxMiss) {
        post("CMD_BackToArmLayer");
        return;
    }
    send("req_heart_beat", RequestText().add("chc", m_heartMiss));
    ++m_heartMiss;
}

void HelperPVP::heartBeat(Json) {
    m_heartMiss = 0;
}

// --- The end

void HelperPVP::reqFightEnd(bool iWon, const std::string& reason) {
    if (hasResult) return sendRefusedResult();
    const auto* game = CGameData::getInstance();
    const std::string winner = iWon ? game->myMaster->uid : game->enemyMaster->uid;
    send("req_end_fight", RequestText().add("winner", winner).add("end_reason", reason));
}

void HelperPVP::reqFightCancal() {
    if (hasResult) return sendRefusedResult();
    hasGivenUp = true;
    send("req_cancel_pvp", {});
    if (!m_socket || !m_socket->isOpen()) return loseWithoutReply(gaveUp);
    runAction(sequence(wait(secondsForSurrender), call([this] { loseWithoutReply(gaveUp); })));
}

void HelperPVP::loseWithoutReply(const char* reason) {
    if (hasResult) return;
    hasResult = true;
    endFight(false, reason);
}

void HelperPVP::FightEndBack(Json data) {
    m_state = Over;
    if (Json changes = data["update_userInfo"]) takeChanges(changes);
    if (!hasResult) {
        hasResult = true;
        const auto* game = CGameData::getInstance();
        const bool iWon = data["winner"].text() == game->myMaster->uid;
        const std::string reason = data["end_reason"].text();
        runAction(sequence(wait(isBattleLoading() ? secondsBeforeResult : 0),
                           call([this, iWon, reason] { endFight(iWon, reason); })));
    }
    send("ans_fight_result", {});
}

// In the Elite Arena, the duel server also sends the player's rewards. On the ladder, they are in the reply
// to `send_PvpEnd`.
void HelperPVP::takeChanges(Json changes) {
    auto* game = CGameData::getInstance();
    RequestData::getInstance()->pare_userinfo(game->myMaster, changes, true);
    game->expGained = game->myMaster->exp;
}

void HelperPVP::endFight(bool iWon, const std::string& reason) {
    auto* game = CGameData::getInstance();
    game->pvpEndReceived = false;
    game->ladderFightWon = hasWon = iWon;
    const std::string message = messageFor(reason);
    if (message.empty()) return showResult();
    Scene* scene = Director::getInstance()->getRunningScene();
    if (scene) scene->addChild(TIPLayer::create(message, TIPLayer::Tip), messageZ);
    runAction(sequence(wait(secondsForMessage), call([this] { showResult(); })));
}

void HelperPVP::showResult() {
    if (CGameData::getInstance()->fightType == FightType::Ladder) return sendResult();
    post(hasWon ? "cmd_fightWinLayer" : "cmd_fightLoseLayer");
}

void HelperPVP::sendResult() {
    auto* game = CGameData::getInstance();
    game->ladderFightWon = hasWon;  // the player may have tried to give up after the end of the duel
    RequestData::getInstance()->send_PvpEnd(game->ladderCityJeton, false, hasWon);
}

// If the server refuses the result of a ladder duel, the battle stays open, and the result is sent again
// after the player has closed the message box. In the Elite Arena, no result is sent.
void HelperPVP::reportRefused(Ref*) {
    isReportRefused = hasResult && CGameData::getInstance()->fightType == FightType::Ladder;
}

void HelperPVP::refusalRead(Ref*) {
    sendRefusedResult();
}

void HelperPVP::sendRefusedResult() {
    if (!isReportRefused) return;
    isReportRefused = false;
    sendResult();
}

// Returns "" if the player knows the reason: a team has been defeated, or they have given up.
std::string HelperPVP::messageFor(const std::string& reason) const {
    if (reason == turnTimedOut) return textOf("key638");
    if (reason == lastRound) return textOf("key640");
    if (hasWon && (reason == connectionLost || reason == gaveUp)) return textOf("key639");
    return reason == connectionLost ? translated("Your connection timed out. You lost the duel.") : "";
}
