#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

// The JSON text of a request, for example `fromPlayer().add("card_id", id)`. The members are written in the
// order in which they are added.
class RequestText {
public:
    RequestText() : document(rapidjson::kObjectType) {}

    // Adds "uid" and "timestamp", which every request needs. Most requests begin with them (`fromPlayer`),
    // some end with them. This order is part of the protocol.
    RequestText& addPlayer();
    // Adds the server's number for the unfinished battle, if there is one, so that a late report cannot end
    // another battle.
    RequestText& addBattle();

    RequestText& add(const char* name, const std::string& text);
    RequestText& add(const char* name, const char* text) {  // without this, "text" would become `true`
        return add(name, std::string(text));
    }
    RequestText& add(const char* name, int number);
    RequestText& add(const char* name, bool flag);
    RequestText& add(const char* name, const RequestText& object);

    RequestText& addList(const char* name, const std::vector<std::string>& texts);  // ["a", "b"]
    RequestText& addList(const char* name, const std::vector<int>& numbers);        // [5, 7]
    RequestText& addList(const char* name, const std::vector<RequestText>& objects);
    RequestText& addByIndex(const char* name, const std::vector<int>& numbers);  // {"0": 5, "1": 7}

    rapidjson::Document document;

private:
    RequestText& add(const char* name, rapidjson::Value& value);
};

// Returns a request that starts with the members of `addPlayer`.
RequestText fromPlayer();

// Returns the JSON text of a list of objects.
std::string listText(const std::vector<RequestText>& objects);

// Returns the card ids for the four slots of a team. Fills up a shorter list with empty slots and cuts off a
// longer one.
std::vector<std::string> teamSlots(std::vector<std::string> cardIds);
