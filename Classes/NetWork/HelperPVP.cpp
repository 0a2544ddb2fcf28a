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

enum State { idle, asked, waiting, preparing, opponentKnown, fighting, over = 7 };

constexpr int messageZ = 2000;
constexpr float untilBattleStands = 4, untilDefeat = 3;  // seconds, from a battle that begins on
constexpr float patience = 15;                           // for the answer to who gives up
constexpr float forReason = 2;                           // as long as its words stand there

// Why, in the server's words.
constexpr const char* lineLost = "network-error: msg is None";
constexpr const char* gaveUp = "cancel-fighting";
constexpr const char* fellAsleep = "Too long time no-msg-in-or-out";
constexpr const char* lastRound = "reach_max_round";

}  // namespace

const HelperPVP::Known HelperPVP::messages[] = {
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
    static auto* line = new HelperPVP;
    return line;
}

// --- The link

void HelperPVP::setUrlPath(bool ladder) {
    CGameData::getInstance()->pvpUrl = Settings::current().socketServer + (ladder ? "/ladder/" : "/arena/");
}

// What is left of an earlier duel must not reach into this one.
bool HelperPVP::connect() {
    terminalProcess();
    stopAllActions();
    hasResult = hasGivenUp = isReportRefused = m_isEndRequested = false;
    m_cmdCount = 0;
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
    m_state = idle;
}

void HelperPVP::close(bool) {
    log("WebSocketDelegate::close m_socket=%p", static_cast<void*>(m_socket.get()));
    if (!m_socket) return;
    m_socket->close();
    terminalProcess();
    m_state = over;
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

void HelperPVP::onClose(WebSocket* socket) {
    if (socket != m_socket.get()) return;
    log(" websocket closed");
    if (m_state == fighting) m_state = over;
    if (hasResult) return;
    if (hasGivenUp) return loseWithoutAnswer(gaveUp);
    auto* game = CGameData::getInstance();
    if (game->pvpEndReceived) {
        runAction(sequence(wait(untilDefeat), call([this] { loseWithoutAnswer(lineLost); })));
    } else if (game->pvpWaiting) {
        post("cmd_pvpWaitStop");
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
    if (!m_socket) return log("%s finds no line", type);
    m_socket->send(createMessage(type, data));
}

void HelperPVP::onMessage(WebSocket* socket, const char* bytes, size_t length, bool) {
    if (socket != m_socket.get()) return;
    const std::string text(bytes, length);
    const JsonDocument message("duel", text);
    if (!message.isWhole()) return log("GetParseError %d", message.errorCode());
    log("getdata__________%s", ParseData::forLog(text).c_str());
    if (message.root().isObject() && message.root().raw().HasMember("errormsg")) {
        return log("ERROR__________%s", message["errormsg"].text().c_str());
    }
    const std::string type = message["msgtype"].text();
    if (type == "inf_fight_command") return m_commandList.push(text);
    for (const Known& known : messages) {
        if (type == known.name) return (this->*known.read)(message["data"]);
    }
}

// --- Looking for an opponent

void HelperPVP::reqPVP() {
    m_state = asked;
    send("req_pvp", RequestText().add("uid", CGameData::getInstance()->myMaster->uid));
}

// Comes again when the one who was found has not answered.
void HelperPVP::queued(Json) {
    m_state = waiting;
    post("cmd_pvpsearchgoeson");
}

void HelperPVP::readying(Json) {
    m_state = preparing;
    send("ans_readying_pvp", {});
    post("cmd_pvpreadyfighthideback");
}

void HelperPVP::getOpponentData(Json data) {
    Master* opponent = CGameData::getInstance()->enemyMaster;
    meetPlayer(opponent, data);
    opponent->uid = data["uid"].text();
    opponent->name = data["name"].text();
    opponent->lv = data["lv"].number();
    opponent->picture = data["picture"].number();
    opponent->capital = data["capital"].text();
    m_state = opponentKnown;
    std::vector<int> colours(board::cells);
    AI::getInstance()->createTable(colours.data());
    send("ans_opponent_information", RequestText().addList("init_beads", colours));
}

// Both devices must begin alike: a board that is none ends the search.
void HelperPVP::startFightData(Json data) {
    auto* game = CGameData::getInstance();
    const auto beads = data["init_beads"].places<int>();
    const bool isBoard =
        beads.size() == game->pvpInitBoard.size() &&
        std::ranges::all_of(beads, [](int bead) { return bead >= 0 && bead < GemColour::all; });
    if (!isBoard) {
        log("a first board of %zu gems is none", beads.size());
        return close(true);
    }
    m_state = fighting;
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

// --- Whether the other end is there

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
    if (hasResult) return reportAgain();
    const auto* game = CGameData::getInstance();
    const std::string winner = iWon ? game->myMaster->uid : game->enemyMaster->uid;
    send("req_end_fight", RequestText().add("winner", winner).add("end_reason", reason));
}

void HelperPVP::reqFightCancal() {
    if (hasResult) return reportAgain();
    hasGivenUp = true;
    send("req_cancel_pvp", {});
    if (!m_socket || !m_socket->isOpen()) return loseWithoutAnswer(gaveUp);
    runAction(sequence(wait(patience), call([this] { loseWithoutAnswer(gaveUp); })));
}

void HelperPVP::loseWithoutAnswer(const char* reason) {
    if (std::exchange(hasResult, true)) return;
    endFight(false, reason);
}

void HelperPVP::FightEndBack(Json data) {
    m_state = over;
    if (Json changes = data["update_userInfo"]) takeChanges(changes);
    if (!std::exchange(hasResult, true)) {
        const auto* game = CGameData::getInstance();
        const bool iWon = data["winner"].text() == game->myMaster->uid;
        const std::string reason = data["end_reason"].text();
        runAction(sequence(wait(game->pvpEndReceived ? untilBattleStands : 0),
                           call([this, iWon, reason] { endFight(iWon, reason); })));
    }
    send("ans_fight_result", {});
}

// What it was worth in the elite arena. The ladder's duels are reported by a request, which brings its own.
void HelperPVP::takeChanges(Json changes) {
    auto* game = CGameData::getInstance();
    RequestData::getInstance()->pare_userinfo(game->myMaster, changes, true);
    game->expGained = game->myMaster->exp;
}

void HelperPVP::endFight(bool iWon, const std::string& reason) {
    auto* game = CGameData::getInstance();
    game->pvpEndReceived = false;
    game->ladderFightWon = hasWon = iWon;
    const std::string words = wordsFor(reason);
    if (words.empty()) return showResult();
    Scene* scene = Director::getInstance()->getRunningScene();
    if (scene) scene->addChild(TIPLayer::create(words, TIPLayer::Tip), messageZ);
    runAction(sequence(wait(forReason), call([this] { showResult(); })));
}

void HelperPVP::showResult() {
    if (CGameData::getInstance()->fightType == FightType::Ladder) return report();
    post(hasWon ? "cmd_fightWinLayer" : "cmd_fightLoseLayer");
}

void HelperPVP::report() {
    auto* game = CGameData::getInstance();
    game->ladderFightWon = hasWon;  // whoever leaves it later gives nothing up
    RequestData::getInstance()->send_PvpEnd(game->ladderCityJeton, false, hasWon);
}

// The battle stays open: the server keeps the result, and whoever has read the refusal asks for it again. In
// the elite arena nothing is reported.
void HelperPVP::reportRefused(Ref*) {
    isReportRefused = hasResult && CGameData::getInstance()->fightType == FightType::Ladder;
}

void HelperPVP::refusalRead(Ref*) {
    reportAgain();
}

void HelperPVP::reportAgain() {
    if (std::exchange(isReportRefused, false)) report();
}

// Whoever has fallen, or has given up himself, knows why it is over.
std::string HelperPVP::wordsFor(const std::string& reason) const {
    if (reason == fellAsleep) return textOf("key638");
    if (reason == lastRound) return textOf("key640");
    if (hasWon && (reason == lineLost || reason == gaveUp)) return textOf("key639");
    return reason == lineLost ? translated("Your connection timed out. You lost the duel.") : "";
}
