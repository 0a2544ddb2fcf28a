#pragma once

#include <string>
#include <vector>

#include "NetWork/ChatNetWork.h"
#include "Parse/CGameData.h"

// True if the game is connected to the chat.
inline bool isConnected() {
    return !ChatNetWork::getInstance()->isSocketClosed;
}

// Returns what a player with this name has written in the chat.
inline std::vector<std::string> linesOf(const std::string& name) {
    std::vector<std::string> words;
    for (const ChatContent& line : CGameData::getInstance()->chatList) {
        if (line.name == name) words.push_back(line.words);
    }
    return words;
}
