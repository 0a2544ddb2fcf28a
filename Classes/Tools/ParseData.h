#pragma once

#include <rapidjson/fwd.h>

#include <string>

#include "Forward.h"

// Adds the members that every request needs, and reads the card table and the skill table. To build a
// request, use `RequestText`.
class ParseData {
public:
    static ParseData* getInstance();

    // Adds "uid" and "timestamp", which every request needs. No two requests have the same timestamp. So if
    // the server receives the same text twice, it knows that the request has been sent again.
    void createOther(rapidjson::Document& document,
                     rapidjson::MemoryPoolAllocator<rapidjson::CrtAllocator>& allocator);
    std::string changeJsonSTR(rapidjson::Document& document);  // also logs the text
    // Removes the player's uid from a text. The log must not contain it, because anybody can log in with it.
    static std::string forLog(std::string text);

    // Sets the text of the current request to "uid", "timestamp" and one more member. Only for apps that use
    // the game as a library.
    void createJson(const std::string& key, const std::string& value);
    void createJson(const std::string& key, int value);

    void parseCardData(const std::string& text);  // replaces all cards of the game state
    void parseCardData(Json table);               // the same, but reads a parsed table
    CardBase* getTarget(const std::string& id);   // reads one card, or returns null; the caller owns the card
    SkillData* getSkillData(const std::string& key);  // reads one skill, or returns null; the caller owns it
    std::string getJson(const char* name);            // returns the text of a file

    std::string requestText;  // the JSON text of the current request

private:
    void writeRequest(const std::string& key, rapidjson::Value& value);

    long lastTimestamp = 0;
};
