#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

// What a request says, member by member in the order in which they are added:
// `fromPlayer().add("card_id", id)`.
class RequestText {
public:
    RequestText() : document(rapidjson::kObjectType) {}

    RequestText& player();  // "uid" and "timestamp", which every request has somewhere
    RequestText& battle();  // which one is over: a late report must end no other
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

// The beginning of nearly every request.
RequestText fromPlayer();

// The four places of a team: a longer list is cut, a shorter one filled with empty places.
std::vector<std::string> fourOf(std::vector<std::string> ids);
