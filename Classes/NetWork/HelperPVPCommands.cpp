// The commands that the two devices of a duel send each other during the battle. The receiver sees the battle
// mirrored: the sender's team appears as the enemy team, and the sender's turn as the enemy's turn.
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

constexpr int boardCells = 64;
constexpr int none = -1;  // the index that means "no card" or "no cell"
constexpr float secondsBeforeReport = 0.5f;
constexpr int reportTag = 1;

// The names of the commands.
constexpr const char *moveCell = "CMD_MoveCell", *moveActionOver = "CMD_MoveActionOver",
                     *synControlRight = "CMD_SynControlRight", *setTurnStage = "CMD_SetTurnStage",
                     *changeStage = "CMD_ChangeStage", *buffUpdate = "CMD_BuffUpdate",
                     *fightSkill = "CMD_FightSkill", *createRan = "CMD_CreateRan";

RequestText startCommand(const char* name) {
    RequestText data;
    data.add("command", name);
    return data;
}

// True in a duel against another player, whose device must receive the commands.
bool isInDuel() {
    return CGameData::getInstance()->isRealPvp;
}

// Returns the card to which a received command refers, or null. The sender's cards are numbered from 0, and
// the receiver's cards from 10.
CardSprite* cardAt(int index) {
    constexpr int firstOfReceiver = 10;
    const auto* skills = SkillManage::getInstance();
    Army* army = index < firstOfReceiver ? skills->enemyArmy : skills->myArmy;
    return index == none || !army ? nullptr : army->getTargetArrayID(index % firstOfReceiver);
}

// The values of a card in a report. "debuffArray" follows as the last member.
constexpr struct {
    const char* name;
    int CardSendData::* member;
} cardValues[] = {{"arrayID", &CardSendData::arrayID},   {"c_hp", &CardSendData::c_hp},
                  {"c_attack", &CardSendData::c_attack}, {"c_arror", &CardSendData::c_arror},
                  {"c_magic", &CardSendData::c_magic},   {"c_cast", &CardSendData::c_cast}};

std::vector<RequestText> statesOf(const Army* army) {
    std::vector<RequestText> states;
    if (!army) return states;
    for (CardSprite* card : army->cards) {
        if (!card->isLive || card->getCurrentHp(true) <= 0) continue;
        CardSendData state;
        state.setCardSendData(card);
        RequestText& text = states.emplace_back();
        for (const auto& [name, member] : cardValues) text.add(name, state.*member);
        text.addList("debuffArray", state.debuffArray);
    }
    return states;
}

std::vector<std::unique_ptr<CardSendData>> readStates(Json list) {
    std::vector<std::unique_ptr<CardSendData>> cards;
    for (Json entry : list.items()) {
        if (!entry.isObject()) continue;
        auto& card = *cards.emplace_back(std::make_unique<CardSendData>());
        for (const auto& [name, member] : cardValues) entry.get(name, card.*member);
        entry.get("debuffArray", card.debuffArray);
    }
    return cards;
}

std::vector<int> takeAll(std::queue<int>& numbers) {
    std::vector<int> all;
    for (; !numbers.empty(); numbers.pop()) all.push_back(numbers.front());
    return all;
}

// Drops the random numbers that were drawn before the stage or the statuses changed. They do not belong to
// the next cast, but `fight_command_fightSkill` would send them with it.
void dropSkillNumbers() {
    CommandData::getInstance()->skillRanQueue = {};
}

}  // namespace

const HelperPVP::Reader HelperPVP::commands[] = {
    {moveCell, &HelperPVP::readMove},        {moveActionOver, &HelperPVP::readReport},
    {setTurnStage, &HelperPVP::readTurn},    {changeStage, &HelperPVP::readStage},
    {buffUpdate, &HelperPVP::readStatuses},  {fightSkill, &HelperPVP::readCast},
    {createRan, &HelperPVP::readPercentage},
};

// --- Sending

// Returns false if the player is not in a duel. If a report is waiting (`reportSoon`), sends that first,
// because the opponent must receive everything in order.
bool HelperPVP::sendCommand(const RequestText& data) {
    if (!isInDuel()) return false;
    sendHeldReport();
    send("req_fight_command", data);
    return true;
}

// Tells the opponent's device to swap the same two gems.
void HelperPVP::fight_command_moveCell(int cell, int tocell) {
    const bool isDuel = sendCommand(startCommand(moveCell).add("cell", cell).add("tocell", tocell));
    if (isDuel) post("cmd_pvp_resettime");
}

// Returns the values of all cards, which the opponent's device compares with its own. If the board has been
// shuffled since the last report, the report also contains the new places of the gems.
RequestText HelperPVP::takeReport(const Army* own, const Army* enemy,
                                  const std::map<std::string, int>& board) {
    const bool isFresh = std::exchange(m_isFreshTable, false);
    RequestText data = startCommand(moveActionOver);
    data.addList("EnMyCSDArray", statesOf(own))  // the sender's team is the enemy for the receiver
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
    if (!isInDuel()) return;  // outside a duel, `m_isFreshTable` must not change
    sendCommand(takeReport(own, enemy, board));
}

// Reports an action that has earned an extra turn. The report is sent half a second later, when the extra
// turn starts.
void HelperPVP::reportSoon(Army* own, Army* enemy, const std::map<std::string, int>& board) {
    if (!isInDuel()) return;
    sendHeldReport();
    heldReport = createMessage("req_fight_command", takeReport(own, enemy, board));
    auto* sending = sequence(wait(secondsBeforeReport), call([this] { sendHeldReport(); }));
    sending->setTag(reportTag);
    runAction(sending);
}

void HelperPVP::sendHeldReport() {
    stopActionByTag(reportTag);
    if (!heldReport.empty() && m_socket) m_socket->send(heldReport);
    heldReport.clear();
}

// Receivers ignore this command.
void HelperPVP::fight_synControlRight() {
    sendCommand(startCommand(synControlRight));
}

// Called when the player's own turn starts. In this command, "stage" says whether the turn belongs to the
// receiver.
void HelperPVP::fight_command_setturnstage() {
    constexpr bool isReceiversTurn = false;
    const bool isDuel = sendCommand(startCommand(setTurnStage).add("stage", isReceiversTurn));
    if (!isDuel) return;
    // Unlike `isMyTurn`, `isTurnOurs` stays true until the opponent's device reports the start of its turn.
    // Until then, the battle ignores the opponent's actions, because they are too late.
    isTurnOurs = true;
    dropSkillNumbers();
    CommandData::getInstance()->percentRanQueue = {};
    log("HelperPVP__fight_command_setturnstage清空");
}

// Only sends the stages of the player's own turn. For the receiver, they are the stages of the enemy's turn.
void HelperPVP::fight_changeStage(enum_GameStageType stage) {
    if (stage < BattleStage::OwnStart || stage > BattleStage::OwnEnd) return;
    const int receiversStage = stage - BattleStage::OwnStart + BattleStage::EnemyStart;
    const bool isDuel = sendCommand(startCommand(changeStage).add("stage", receiversStage));
    if (isDuel) dropSkillNumbers();
}

void HelperPVP::fight_command_buffUpdate(const std::vector<buffsimple*>& changes) {
    std::vector<RequestText> list;
    for (const buffsimple* change : changes) {
        list.emplace_back()
            .add("ArrayID", change->ArrayID)
            .add("BuffID", change->BuffID)
            .add("ISRelieve", change->ISRelieve)
            .add("ISTrigger", change->ISTrigger);
    }
    const bool isDuel = sendCommand(startCommand(buffUpdate).addList("buffsimpleArray", list));
    if (isDuel) dropSkillNumbers();
}

void HelperPVP::fight_command_fightSkill(int csIndex, int tcsIndex, int tsushIndex) {
    if (!isInDuel() || !m_socket) return;  // the random numbers stay in the queue
    sendCommand(startCommand(fightSkill)
                    .add("csIndex", csIndex)
                    .add("tcsIndex", tcsIndex)
                    .add("tsushIndex", tsushIndex)
                    .addList("ranNUM", takeAll(CommandData::getInstance()->skillRanQueue)));
    post("cmd_pvp_resettime");
}

void HelperPVP::fight_command_sendRanNum(int number) {
    if (!isInDuel()) return;
    log("发送随机数————————————————————%d", number);
    sendCommand(startCommand(createRan).add("Num", number).add("CMDCount", m_cmdCount));
    ++m_cmdCount;
}

// --- Receiving

// Executes the queued commands in order: all urgent ones at once, but at most one other command per frame.
void HelperPVP::delayLogic(float seconds) {
    m_delayCount += seconds;
    bool mayContinue = true;
    while (mayContinue) mayContinue = executeNext();
}

// Returns true if another command may follow in this frame. A command that is not urgent waits until the
// board is at rest and `m_delayTime` has passed since the previous command.
bool HelperPVP::executeNext() {
    if (m_commandList.empty() || !isInDuel()) return false;
    const JsonDocument message("duel command", m_commandList.front());
    const bool isAtOnce = isUrgent(message["data"]["command"].text());
    const bool isReady = m_delayCount > m_delayTime && PlayLayer::m_isTouchEnable;
    if (!isAtOnce && !isReady) return false;
    m_commandList.pop();
    fight_command_parsemoveCell(message["data"]);
    if (!isAtOnce) m_delayCount = 0;
    return isAtOnce;
}

// The random percentages of surges are urgent, because falling gems need them. `setTurnStage` is urgent if
// the opponent's turn has already started on this device, because such percentages may be queued behind it.
bool HelperPVP::isUrgent(const std::string& command) {
    const bool isOpponentsTurn = !CGameData::getInstance()->isMyTurn;
    return command == createRan || (command == setTurnStage && isOpponentsTurn);
}

void HelperPVP::fight_command_parsemoveCell(Json data) {
    const std::string name = data["command"].text();
    for (const Reader& reader : commands) {
        if (name == reader.name) return (this->*reader.read)(data);
    }
}

void HelperPVP::readMove(Json data) {
    CommandData::getInstance()->cell = data["cell"].number(none);
    CommandData::getInstance()->tocell = data["tocell"].number(none);
    post("cmd_movecell");
    post("cmd_pvp_resettime");
}

void HelperPVP::readReport(Json data) {
    const bool isFresh = data["IsFreshTable"].flag();
    CommandData::getInstance()->IsFreshTable = isFresh;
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
    const bool isOurTurn = data["stage"].flag();
    post("cmd_pvpchangeturn");  // ends the old turn, which must happen before `isMyTurn` changes
    CGameData::getInstance()->isMyTurn = isOurTurn;
    isTurnOurs = isOurTurn;
}

void HelperPVP::readStage(Json data) {
    const int stage = data["stage"].number();
    if (stage < BattleStage::EnemyStart || stage > BattleStage::EnemyEnd) {
        return log("ignored the invalid stage %d", stage);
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

// If the command is invalid, the caster is null, and the battle ignores the cast.
void HelperPVP::readCast(Json data) {
    if (CGameData::getInstance()->isMyTurn) return log("ignored a cast outside the opponent's turn");
    const int cell = data["tsushIndex"].number(none);
    const bool hasCell = cell >= 0 && cell < boardCells;
    const bool isValid = hasCell || cell == none;  // many skills need no gem
    CardSprite* caster = isValid ? cardAt(data["csIndex"].number(none)) : nullptr;
    auto& numbers = CommandData::getInstance()->skillRanQueue;
    numbers = {};
    for (Json number : data["ranNUM"].items()) numbers.push(number.number());
    auto* skills = SkillManage::getInstance();
    skills->haveCardSprite = caster;
    skills->twoclickCardSprite = cardAt(data["tcsIndex"].number(none));
    if (skills->table) skills->twoclickSushiSprite = caster && hasCell ? skills->table[cell] : nullptr;
    skills->SynSkillArray(true);
    post("cmd_enemyfightskill");
    post("cmd_pvp_resettime");
    log("接受技能————————————————————");
}

void HelperPVP::readPercentage(Json data) {
    const int number = data["Num"].number();
    CommandData::getInstance()->percentRanQueue.push(number);
    log("接受随机数————————————————————%d___顺序%d", number, data["CMDCount"].number());
}
