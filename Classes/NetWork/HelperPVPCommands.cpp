// What the two devices of a duel tell each other while they fight.
#include <utility>

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int none = -1, ofOtherArmy = 10, lastCell = 63;
constexpr float reportWaits = 0.5f;
constexpr int reportTag = 1;

// Seen from here the sender's cards are the enemy's.
CardSprite* cardOf(int index) {
    const auto* skills = SkillManage::getInstance();
    Army* army = index < ofOtherArmy ? skills->enemyArmy : skills->myArmy;
    return index == none || !army ? nullptr : army->getTargetArrayID(index % ofOtherArmy);
}

std::vector<RequestText> statesOf(const Army* army) {
    std::vector<RequestText> states;
    for (CardSprite* card : army ? army->cards : std::vector<CardSprite*>()) {
        if (!card->isLive || card->getCurrentHp(true) <= 0) continue;
        CardSendData state;
        state.setCardSendData(card);
        states.emplace_back()
            .add("arrayID", state.arrayID)
            .add("c_hp", state.c_hp)
            .add("c_attack", state.c_attack)
            .add("c_arror", state.c_arror)
            .add("c_magic", state.c_magic)
            .add("c_cast", state.c_cast)
            .addList("debuffArray", state.debuffArray);
    }
    return states;
}

std::vector<std::unique_ptr<CardSendData>> readStates(Json list) {
    std::vector<std::unique_ptr<CardSendData>> cards;
    for (Json entry : list.items()) {
        if (!entry.isObject()) continue;
        auto& card = *cards.emplace_back(std::make_unique<CardSendData>());
        entry.get("arrayID", card.arrayID);
        entry.get("c_hp", card.c_hp);
        entry.get("c_attack", card.c_attack);
        entry.get("c_arror", card.c_arror);
        entry.get("c_magic", card.c_magic);
        entry.get("c_cast", card.c_cast);
        entry.get("debuffArray", card.debuffArray);
    }
    return cards;
}

std::vector<int> takeAll(std::queue<int>& numbers) {
    std::vector<int> all;
    for (; !numbers.empty(); numbers.pop()) all.push_back(numbers.front());
    return all;
}

}  // namespace

const HelperPVP::Known HelperPVP::commands[deeds] = {
    {"CMD_MoveCell", &HelperPVP::readMove},      {"CMD_MoveActionOver", &HelperPVP::readReport},
    {"CMD_SynControlRight", &HelperPVP::ignore}, {"CMD_SetTurnStage", &HelperPVP::readTurn},
    {"CMD_ChangeStage", &HelperPVP::readStage},  {"CMD_BuffUpdate", &HelperPVP::readStatuses},
    {"CMD_FightSkill", &HelperPVP::readCast},    {"CMD_CreateRan", &HelperPVP::readRoll},
};

// --- Sending

RequestText HelperPVP::command(Deed deed) {
    RequestText data;
    data.add("command", commands[deed].name);
    return data;
}

void HelperPVP::sendCommand(const RequestText& data) {
    if (!CGameData::getInstance()->isRealPvp) return;
    sendHeldReport();
    send("req_fight_command", data);
}

void HelperPVP::fight_command_moveCell(int cell, int tocell) {
    if (!CGameData::getInstance()->isRealPvp) return;
    sendCommand(command(MoveCell).add("cell", cell).add("tocell", tocell));
    post("cmd_pvp_resettime");
}

RequestText HelperPVP::report(const Army* own, const Army* enemy, const std::map<std::string, int>& board) {
    const bool isFresh = std::exchange(m_isFreshTable, false);
    RequestText data = command(MoveActionOver);
    data.addList("EnMyCSDArray", statesOf(own))
        .addList("MyCSDArray", statesOf(enemy))
        .add("IsFreshTable", isFresh);
    if (!isFresh) return data;
    RequestText sources;
    for (const auto& [cell, source] : board) sources.add(cell.c_str(), source);
    data.add("FreshTableAction", sources);
    return data;
}

void HelperPVP::fight_command_moveActionOver(Army* own, Army* enemy,
                                             const std::map<std::string, int>& board) {
    if (CGameData::getInstance()->isRealPvp) sendCommand(report(own, enemy, board));
}

void HelperPVP::reportSoon(Army* own, Army* enemy, const std::map<std::string, int>& board) {
    if (!CGameData::getInstance()->isRealPvp) return;
    sendHeldReport();
    heldReport = createMessage("req_fight_command", report(own, enemy, board));
    auto* sending = sequence(wait(reportWaits), call([this] { sendHeldReport(); }));
    sending->setTag(reportTag);
    runAction(sending);
}

void HelperPVP::sendHeldReport() {
    stopActionByTag(reportTag);
    if (!heldReport.empty() && m_socket) m_socket->send(heldReport);
    heldReport.clear();
}

void HelperPVP::fight_synControlRight() {
    sendCommand(command(SynControlRight));
}

void HelperPVP::fight_command_setturnstage() {
    if (!CGameData::getInstance()->isRealPvp) return;
    isTurnOurs = true;
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
    log("HelperPVP__fight_command_setturnstage清空");
    sendCommand(command(SetTurnStage).add("stage", !CGameData::getInstance()->isMyTurn));
}

// A stage of our turn is one of his enemy's.
void HelperPVP::fight_changeStage(enum_GameStageType stage) {
    if (stage < BattleStage::OwnStart || stage > BattleStage::OwnEnd || !CGameData::getInstance()->isRealPvp)
        return;
    sendCommand(command(ChangeStage).add("stage", stage + BattleStage::OwnEnd));
    CommandData::getInstance()->skillRanQueue = {};
}

void HelperPVP::fight_command_buffUpdate(const std::vector<buffsimple*>& changes) {
    if (!CGameData::getInstance()->isRealPvp) return;
    std::vector<RequestText> list;
    for (const buffsimple* change : changes) {
        list.emplace_back()
            .add("ArrayID", change->ArrayID)
            .add("BuffID", change->BuffID)
            .add("ISRelieve", change->ISRelieve)
            .add("ISTrigger", change->ISTrigger);
    }
    sendCommand(command(BuffUpdate).addList("buffsimpleArray", list));
    CommandData::getInstance()->skillRanQueue = {};
}

void HelperPVP::fight_command_fightSkill(int csIndex, int tcsIndex, int tsushIndex) {
    if (!CGameData::getInstance()->isRealPvp || !m_socket) return;
    sendCommand(command(FightSkill)
                    .add("csIndex", csIndex)
                    .add("tcsIndex", tcsIndex)
                    .add("tsushIndex", tsushIndex)
                    .addList("ranNUM", takeAll(CommandData::getInstance()->skillRanQueue)));
    post("cmd_pvp_resettime");
}

void HelperPVP::fight_command_sendRanNum(int number) {
    if (!CGameData::getInstance()->isRealPvp) return;
    log("发送随机数————————————————————%d", number);
    sendCommand(command(CreateRan).add("Num", number).add("CMDCount", m_cmdCount++));
}

// --- Receiving

// Rolls are wanted while the board still falls: they wait for what stands before them, not for the board. Nor
// does his turn, if it has begun here: the rolls for what it has set off come behind it.
void HelperPVP::delayLogic(float seconds) {
    m_delayCount += seconds;
    while (!m_commandList.empty() && CGameData::getInstance()->isRealPvp) {
        const std::string text = m_commandList.front();
        const JsonDocument message("duel command", text);
        const std::string deed = message["data"]["command"].text();
        const bool isWanted = deed == commands[CreateRan].name ||
                              (deed == commands[SetTurnStage].name && !CGameData::getInstance()->isMyTurn);
        if (!isWanted && (m_delayCount <= m_delayTime || !PlayLayer::m_isTouchEnable)) return;
        m_commandList.pop();
        fight_command_parsemoveCell(message["data"]);
        if (isWanted) continue;
        m_delayCount = 0;
        return;
    }
}

void HelperPVP::fight_command_parsemoveCell(Json data) {
    const std::string name = data["command"].text();
    for (const Known& known : commands) {
        if (name == known.name) return (this->*known.read)(data);
    }
}

void HelperPVP::ignore(Json) {}

void HelperPVP::readMove(Json data) {
    CommandData::getInstance()->cell = data["cell"].number(none);
    CommandData::getInstance()->tocell = data["tocell"].number(none);
    post("cmd_movecell");
    post("cmd_pvp_resettime");
}

void HelperPVP::readReport(Json data) {
    const bool isFresh = CommandData::getInstance()->IsFreshTable = data["IsFreshTable"].flag();
    m_enemyCardList = readStates(data["EnMyCSDArray"]);
    m_myCardList = readStates(data["MyCSDArray"]);
    if (isFresh) {
        m_freshTableAction.clear();
        for (auto [cell, source] : data["FreshTableAction"].members())
            m_freshTableAction[std::string(cell)] = source.number(none);
        post("cmd_rebulidtable");
    }
    post("cmd_synpvpdata");
    post("cmd_pvp_resettime");
}

void HelperPVP::readTurn(Json data) {
    post("cmd_pvpchangeturn");
    CGameData::getInstance()->isMyTurn = data["stage"].flag();
    isTurnOurs = CGameData::getInstance()->isMyTurn;
}

void HelperPVP::readStage(Json data) {
    const int stage = data["stage"].number();
    if (stage < BattleStage::EnemyStart || stage > BattleStage::EnemyEnd) {
        return log("a stage %d was left out", stage);
    }
    post("cmd_changegamestage", numberAsObject(stage));
}

void HelperPVP::readStatuses(Json data) {
    for (Json entry : data["buffsimpleArray"].items()) {
        if (!entry.isObject()) continue;
        auto& change = *m_buffList.emplace_back(std::make_unique<buffsimple>());
        entry.get("ArrayID", change.ArrayID);
        entry.get("BuffID", change.BuffID);
        entry.get("ISRelieve", change.ISRelieve);
        entry.get("ISTrigger", change.ISTrigger);
    }
    post("cmd_updatebuffer");
}

// The battle leaves out what nobody casts, or nobody who can.
void HelperPVP::readCast(Json data) {
    if (CGameData::getInstance()->isMyTurn) return log("a cast out of turn was left out");
    const int gem = data["tsushIndex"].number(none);
    CardSprite* caster = gem < none || gem > lastCell ? nullptr : cardOf(data["csIndex"].number(none));
    auto& numbers = CommandData::getInstance()->skillRanQueue;
    numbers = {};
    for (Json number : data["ranNUM"].items()) numbers.push(number.number());
    auto* skills = SkillManage::getInstance();
    skills->haveCardSprite = caster;
    skills->twoclickCardSprite = cardOf(data["tcsIndex"].number(none));
    if (skills->table) skills->twoclickSushiSprite = !caster || gem == none ? nullptr : skills->table[gem];
    skills->SynSkillArray(true);
    post("cmd_enemyfightskill");
    post("cmd_pvp_resettime");
    log("接受技能————————————————————");
}

void HelperPVP::readRoll(Json data) {
    const int number = data["Num"].number();
    CommandData::getInstance()->percentRanQueue.push(number);
    log("接受随机数————————————————————%d___顺序%d", number, data["CMDCount"].number());
}
