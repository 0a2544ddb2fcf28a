#pragma once

#include <rapidjson/fwd.h>

#include <string>

#include "Forward.h"

// Builds the JSON texts that go out, and reads the card and the skill table.
class ParseData {
public:
    static ParseData* getInstance();

    // Adds "uid" and "timestamp", with which every request begins. The timestamp is later than in the request
    // before, so that the server can take an equal text for the same request, sent again.
    void createOther(rapidjson::Document& document,
                     rapidjson::MemoryPoolAllocator<rapidjson::CrtAllocator>& allocator);
    std::string changeJsonSTR(rapidjson::Document& document);  // compact, and logged
    // Who knows the player's uid can play in his name: no line of the log holds it.
    static std::string forLog(std::string text);

    // Makes "uid", "timestamp" and one member the text of the current request.
    void createJson(const std::string& key, const std::string& value);
    void createJson(const std::string& key, int value);

    void parseCardData(const std::string& text);      // replaces all card definitions
    void parseCardData(Json table);                   // the same from the parsed table
    CardBase* getTarget(const std::string& id);       // one card out of the table: the caller's, or null
    SkillData* getSkillData(const std::string& key);  // the same for a skill
    std::string getJson(const char* name);            // text of a file

    std::string requestText;  // body of the current request

private:
    void writeRequest(const std::string& key, rapidjson::Value& value);

    long lastTimestamp = 0;
};
