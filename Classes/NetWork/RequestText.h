#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

// The JSON text of a request, for example `fromPlayer().add("card_id", id)`. The members are written in the
// order in which they are added. Their names are not copied, so pass literals.
class RequestText {
public:
    RequestText() : document(rapidjson::kObjectType) {}

    // Adds "uid" and "timestamp", which every request needs. Most requests begin with them (`fromPlayer`),
    // some end with them. This order is part of the protocol.
    RequestText& player();
    RequestText& battle();  // adds the number of the battle, so that a late report cannot end another one
    RequestText& add(const char* name, const std::string& text);
    RequestText& add(const char* name, const char* text) {  // otherwise, literals would become `true`
        return add(name, std::string(text));
    }
    RequestText& add(const char* name, int number);
    RequestText& add(const char* name, bool yes);
    RequestText& add(const char* name, const std::vector<std::string>& texts);
    RequestText& add(const char* name, const RequestText& members);
    RequestText& addList(const char* name, const std::vector<int>& numbers);     // [5, 7]
    RequestText& addByIndex(const char* name, const std::vector<int>& numbers);  // {"0": 5, "1": 7}
    RequestText& addList(const char* name, const std::vector<RequestText>& objects);

    rapidjson::Document document;

private:
    RequestText& add(const char* name, rapidjson::Value& value);
};

// Returns a request that starts with the members of `player()`.
RequestText fromPlayer();

// Returns the ids for the four slots of a team. It fills up a shorter list with empty slots and cuts off a
// longer one.
std::vector<std::string> fourOf(std::vector<std::string> ids);
