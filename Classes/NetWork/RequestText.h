#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

// The JSON text of a request. The members are written in the order in which they are added, for example with
// `fromPlayer().add("card_id", id)`.
class RequestText {
public:
    RequestText() : document(rapidjson::kObjectType) {}

    RequestText& player();  // adds "uid" and "timestamp", which every request needs
    RequestText& battle();  // adds the number of the battle, so that a late report cannot end another one
    RequestText& add(const char* name, const std::string& text);
    RequestText& add(const char* name, const char* text) { return add(name, std::string(text)); }
    RequestText& add(const char* name, int number);
    RequestText& add(const char* name, bool yes);
    RequestText& add(const char* name, const std::vector<std::string>& texts);
    RequestText& add(const char* name, const std::vector<int>& numbers);  // as {"0": .., "1": ..}
    RequestText& add(const char* name, const RequestText& members);
    RequestText& addList(const char* name, const std::vector<int>& numbers);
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
