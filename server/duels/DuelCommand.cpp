#include "duels/DuelCommand.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <limits>

namespace {

constexpr int side = 8, cells = side * side;
constexpr std::size_t maxEntries = 4096;  // changing nearly all gems takes hundreds of random numbers

bool isBetween(const Json& value, int least, int most) {
    return value.isInt() && value.whole() >= least && value.whole() <= most;
}

bool isAnyNumber(const Json& value) {
    return isBetween(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
}

// -1 for no card, 0 to 3 for the sender's cards, 10 to 13 for the opponent's.
bool isCard(const Json& value) {
    return isBetween(value, -1, 3) || isBetween(value, 10, 13);
}

bool isListOf(const Json& list, bool (*fits)(const Json&)) {
    return list.isList() && list.size() <= maxEntries && std::ranges::all_of(list.items(), fits);
}

bool isMove(const Json& command) {
    const Json &from = command["cell"], &to = command["tocell"];
    if (!isBetween(from, 0, cells - 1) || !isBetween(to, 0, cells - 1)) return false;
    const int rows = std::abs(from.integer() / side - to.integer() / side);
    const int columns = std::abs(from.integer() % side - to.integer() % side);
    return rows + columns == 1;
}

bool isCardState(const Json& card) {
    for (const char* value : {"c_hp", "c_attack", "c_arror", "c_magic", "c_cast"}) {
        if (!isAnyNumber(card[value])) return false;
    }
    return isCard(card["arrayID"]) && isListOf(card["debuffArray"], isAnyNumber);
}

// The new place of each gem on a board that has no possible move: {"cell": other cell}.
bool isShuffle(const Json& cellsByName) {
    return cellsByName.isObject() &&
           std::ranges::all_of(cellsByName.members(), [](const Json::Member& entry) {
               int cell = -1;
               const char* end = entry.first.data() + entry.first.size();
               const bool isNumber = std::from_chars(entry.first.data(), end, cell).ptr == end;
               return isNumber && cell >= 0 && cell < cells && isBetween(entry.second, 0, cells - 1);
           });
}

bool isReport(const Json& command) {
    const Json& isFresh = command["IsFreshTable"];
    return isListOf(command["EnMyCSDArray"], isCardState) && isListOf(command["MyCSDArray"], isCardState) &&
           isFresh.isBool() && (!isFresh.flag() || isShuffle(command["FreshTableAction"]));
}

bool isStatusChange(const Json& change) {
    return isCard(change["ArrayID"]) && isAnyNumber(change["BuffID"]) && change["ISRelieve"].isBool() &&
           change["ISTrigger"].isBool();
}

bool isCast(const Json& command) {
    return isBetween(command["csIndex"], 0, 3) && isCard(command["tcsIndex"]) &&
           isBetween(command["tsushIndex"], -1, cells - 1) && isListOf(command["ranNUM"], isAnyNumber);
}

constexpr struct {
    const char* name;
    bool (*fits)(const Json&);
} commands[] = {
    {duelCommands::move, isMove},
    {duelCommands::report, isReport},
    {"CMD_SynControlRight", [](const Json&) { return true; }},
    {duelCommands::takeTurn, [](const Json& command) { return command["stage"] == false; }},
    {duelCommands::startStage, [](const Json& command) { return isBetween(command["stage"], 5, 7); }},
    {"CMD_BuffUpdate",
     [](const Json& command) { return isListOf(command["buffsimpleArray"], isStatusChange); }},
    {duelCommands::cast, isCast},
    {duelCommands::randomNumber,
     [](const Json& command) { return isAnyNumber(command["Num"]) && isAnyNumber(command["CMDCount"]); }},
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
