// Reads the records of a duel and finds out where they differ.
#include "host/soak/DuelRecord.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <string_view>

namespace {

std::string textAfter(std::string_view start, const std::string& line) {
    return line.substr(start.size());
}

bool isDisturbedAt(size_t event, const DuelRecord& record) {
    return event < record.events.size() && record.events[event] == duelrecord::badConnection;
}

// Compares the events until the connection is disturbed. The last event before that is ignored, because its
// message may be the one that was lost.
std::string findDifference(const DuelRecord& first, const DuelRecord& second) {
    const auto isDisturbed = [&](size_t event) {
        return isDisturbedAt(event, first) || isDisturbedAt(event, second);
    };
    // Only events that both games have recorded are compared.
    const size_t common = std::min(first.events.size(), second.events.size());
    for (size_t i = 0; i < common && !isDisturbed(i) && !isDisturbed(i + 1); ++i) {
        if (first.events[i] != second.events[i])
            return "the games got out of sync\n  " + first.events[i] + "\n  " + second.events[i];
    }
    return "";
}

}  // namespace

std::vector<DuelRecord> DuelRecord::readAll(const std::string& file) {
    std::vector<DuelRecord> records;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with(duelrecord::heading)) records.emplace_back();
        if (records.empty()) continue;  // the first duel has not started yet
        DuelRecord& record = records.back();
        const bool isReport = std::sscanf(line.c_str(), duelrecord::reportsFormat, &record.corrections,
                                          &record.contradictions) == 2;
        if (isReport) continue;
        record.lastLine = line;
        if (line.starts_with(duelrecord::winner)) {
            record.winner = textAfter(duelrecord::winner, line);
        } else if (line.starts_with(duelrecord::countedWinner)) {
            record.winnerOnServer = textAfter(duelrecord::countedWinner, line);
        } else {
            record.events.push_back(line);
        }
    }
    return records;
}

bool DuelRecord::contains(const std::string& event) const {
    return std::ranges::find(events, event) != events.end();
}

std::string findFault(const DuelRecord& first, const DuelRecord& second) {
    for (const DuelRecord* record : {&first, &second}) {
        if (record->winnerOnServer.empty())
            return record->lastLine;  // if a game gives up, this line contains the reason
    }
    if (first.winnerOnServer != second.winnerOnServer)
        return "the server has counted the duel for both players or for neither";
    // Two lost connections mean that the machine was too busy to run the server, so the records cannot be
    // compared.
    const bool wasServerFrozen =
        first.contains(duelrecord::lostConnection) && second.contains(duelrecord::lostConnection);
    if (wasServerFrozen) return "";
    if (first.winner != second.winner) return "the two games name different winners";
    if (first.winner != first.winnerOnServer) return "the server has counted the duel for the loser";
    return findDifference(first, second);
}
