// Adds the members that every request needs, and writes requests for apps that use the game as a library.
// `CardTables.cpp` contains the other functions of this class.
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

void ParseData::createOther(rapidjson::Document& document,
                            rapidjson::MemoryPoolAllocator<rapidjson::CrtAllocator>& allocator) {
    CGameData* data = CGameData::getInstance();
    document.AddMember("uid", rapidjson::Value(data->myMaster->uid.c_str(), allocator), allocator);
    const long now = std::min<long>(data->getTimeStampStr(), INT_MAX);
    lastTimestamp = std::max(lastTimestamp + 1, now);  // different for every request
    document.AddMember("timestamp", static_cast<int>(lastTimestamp), allocator);
}

// Hides the player's uid, which may still be empty.
std::string ParseData::forLog(std::string text) {
    StringTools::__replace(text, CGameData::getInstance()->myMaster->uid, "...");
    return text;
}

std::string ParseData::changeJsonSTR(rapidjson::Document& document) {
    std::string text = toJsonText(document);
    log("sendData________________%s", forLog(text).c_str());
    return text;
}

// Both functions store the text in `requestText`.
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

std::string ParseData::getJson(const char* name) {
    return Files::read(name);
}
