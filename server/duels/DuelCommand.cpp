// Checks that the opponent's client can play the commands of a duel, because a modified client could send
// invalid values. DuelTurns.cpp checks whether a command is allowed at this time.
#include "duels/DuelCommand.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <limits>

namespace {

constexpr int side = 8, cells = side * side;
// The maximum length of a list. A skill that changes nearly all gems sends hundreds of random numbers.
constexpr std::size_t maxEntries = 4096;

bool isBetween(const Json& value, int least, int most) {
    return value.isInt() && value.int64() >= least && value.int64() <= most;
}

bool isAnyNumber(const Json& value) {
    return isBetween(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
}

bool isOwnCard(const Json& value) {
    return isBetween(value, 0, 3);
}

bool isCardOrNone(const Json& value) {
    const bool isNone = value == -1;
    const bool isOpponentsCard = isBetween(value, 10, 13);
    return isNone || isOwnCard(value) || isOpponentsCard;
}

bool isListOf(const Json& list, bool (*fits)(const Json&)) {
    return list.isList() && list.size() <= maxEntries && std::ranges::all_of(list.items(), fits);
}

bool isCell(const Json& value) {
    return isBetween(value, 0, cells - 1);
}

bool isMove(const Json& command) {
    const Json &from = command["cell"], &to = command["tocell"];
    if (!isCell(from) || !isCell(to)) return false;
    const int rows = std::abs(from.integer() / side - to.integer() / side);
    const int columns = std::abs(from.integer() % side - to.integer() % side);
    return rows + columns == 1;
}

bool isCardState(const Json& card) {
    for (const char* value : {"c_hp", "c_attack", "c_arror", "c_magic", "c_cast"}) {
        if (!isAnyNumber(card[value])) return false;
    }
    return isCardOrNone(card["arrayID"]) && isListOf(card["debuffArray"], isAnyNumber);
}

bool isCellNumber(const std::string& text) {
    int cell = -1;
    const char* end = text.data() + text.size();
    return std::from_chars(text.data(), end, cell).ptr == end && isCell(cell);
}

// A board without a possible move is shuffled: {"0": 17} puts the gem from cell 17 into cell 0.
bool isShuffle(const Json& cellsByName) {
    return cellsByName.isObject() &&
           std::ranges::all_of(cellsByName.members(), [](const Json::Member& entry) {
               return isCellNumber(entry.first) && isCell(entry.second);
           });
}

bool isReport(const Json& command) {
    const Json& isShuffled = command["IsFreshTable"];
    return isListOf(command["EnMyCSDArray"], isCardState) && isListOf(command["MyCSDArray"], isCardState) &&
           isShuffled.isBool() && (!isShuffled.flag() || isShuffle(command["FreshTableAction"]));
}

bool isExtraTurn(const Json&) {
    return true;  // this command has no members that the client reads
}

// True if the command starts the player's turn. Its "stage" is then false instead of a number.
bool isStartOfTurn(const Json& command) {
    return command["stage"] == false;
}

bool isStartOfStage(const Json& command) {
    return isBetween(command["stage"], duelCommands::firstStage, duelCommands::lastStage);
}

// A card ("csIndex") casts its skill on another card ("tcsIndex") or a gem ("tsushIndex", -1 for none).
bool isCast(const Json& command) {
    return isOwnCard(command["csIndex"]) && isCardOrNone(command["tcsIndex"]) &&
           isBetween(command["tsushIndex"], -1, cells - 1) && isListOf(command["ranNUM"], isAnyNumber);
}

bool isStatusChange(const Json& change) {
    return isCardOrNone(change["ArrayID"]) && isAnyNumber(change["BuffID"]) && change["ISRelieve"].isBool() &&
           change["ISTrigger"].isBool();
}

bool isStatusUpdate(const Json& command) {
    return isListOf(command["buffsimpleArray"], isStatusChange);
}

bool isRandomNumber(const Json& command) {
    return isAnyNumber(command["Num"]) && isAnyNumber(command["CMDCount"]);
}

constexpr struct {
    const char* name;
    bool (*fits)(const Json&);
} commands[] = {
    {duelCommands::move, isMove},
    {duelCommands::cast, isCast},
    {duelCommands::report, isReport},
    {duelCommands::takeTurn, isStartOfTurn},
    {duelCommands::startStage, isStartOfStage},
    {duelCommands::randomNumber, isRandomNumber},
    {duelCommands::extraTurn, isExtraTurn},
    {duelCommands::statusUpdate, isStatusUpdate},
};

}  // namespace

bool isPlayableCommand(const Json& command) {
    const std::string& name = command["command"].text();
    return std::ranges::any_of(commands,
                               [&](const auto& known) { return name == known.name && known.fits(command); });
}

bool isAction(const Json& command) {
    const std::string& name = command["command"].text();
    return name == duelCommands::move || name == duelCommands::cast;
}
