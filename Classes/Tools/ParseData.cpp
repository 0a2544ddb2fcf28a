// Adds the members that every request needs, and writes requests as text: for the chat and duel servers, for
// the log, and for apps that use the game as a library. `CardTables.cpp` contains the functions that read
// tables.
#include "Tools/ParseData.h"

#include <algorithm>
#include <climits>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"

ParseData* ParseData::getInstance() {
    static ParseData instance;
    return &instance;
}

// Adds "uid" and "timestamp". If two requests had the same text, the server would take the second one for a
// repetition, so no two timestamps are equal.
void ParseData::createOther(rapidjson::Document& document,
                            rapidjson::MemoryPoolAllocator<rapidjson::CrtAllocator>& allocator) {
    CGameData* game = CGameData::getInstance();
    document.AddMember("uid", rapidjson::Value(game->myMaster->uid.c_str(), allocator), allocator);
    const long now = std::min<long>(game->getTimeStampStr(), INT_MAX);  // the device's clock may be wrong
    lastTimestamp = std::max(lastTimestamp + 1, now);
    document.AddMember("timestamp", static_cast<int>(lastTimestamp), allocator);
}

// Removes the player's uid, because anybody who reads it in the log could log in with it.
std::string ParseData::forLog(std::string text) {
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    if (!uid.empty()) StringTools::__replace(text, uid, "...");
    return text;
}

// Writes a message to the chat or duel server as text, and logs it.
std::string ParseData::changeJsonSTR(rapidjson::Document& document) {
    std::string text = toJsonText(document);
    log("sendData________________%s", forLog(text).c_str());
    return text;
}

std::string ParseData::getJson(const char* name) {
    return Files::read(name);
}

// --- Requests of apps that use the game as a library. They read the text in `requestText`.

void ParseData::createJson(const std::string& key, const std::string& value) {
    rapidjson::Value text(rapidjson::StringRef(value.data(), value.size()));
    writeRequest(key, text);
}

void ParseData::createJson(const std::string& key, int value) {
    rapidjson::Value number(value);
    writeRequest(key, number);
}

void ParseData::writeRequest(const std::string& key, rapidjson::Value& value) {
    rapidjson::Document document(rapidjson::kObjectType);
    createOther(document, document.GetAllocator());
    document.AddMember(rapidjson::StringRef(key.data(), key.size()), value, document.GetAllocator());
    requestText = toJsonText(document);
}
