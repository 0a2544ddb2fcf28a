// Builds the JSON texts of requests with rapidjson.
#include "NetWork/RequestText.h"

#include "Parse/CGameData.h"
#include "Tools/ParseData.h"

RequestText fromPlayer() {
    RequestText text;
    text.player();
    return text;
}

std::vector<std::string> fourOf(std::vector<std::string> ids) {
    constexpr size_t slots = 4;
    ids.resize(slots);  // the id of an empty slot is ""
    return ids;
}

// Adds "uid" and "timestamp".
RequestText& RequestText::player() {
    ParseData::getInstance()->createOther(document, document.GetAllocator());
    return *this;
}

RequestText& RequestText::battle() {
    const int number = CGameData::getInstance()->battleNumber;
    return number > 0 ? add("battle", number) : *this;
}

RequestText& RequestText::add(const char* name, rapidjson::Value& value) {
    document.AddMember(rapidjson::StringRef(name), value, document.GetAllocator());
    return *this;
}

RequestText& RequestText::add(const char* name, const std::string& text) {
    rapidjson::Value value(text.c_str(), document.GetAllocator());
    return add(name, value);
}

RequestText& RequestText::add(const char* name, int number) {
    rapidjson::Value value(number);
    return add(name, value);
}

RequestText& RequestText::add(const char* name, bool yes) {
    rapidjson::Value value(yes);
    return add(name, value);
}

RequestText& RequestText::add(const char* name, const std::vector<std::string>& texts) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (const std::string& text : texts) {
        rapidjson::Value entry(text.c_str(), document.GetAllocator());
        list.PushBack(entry, document.GetAllocator());
    }
    return add(name, list);
}

RequestText& RequestText::addByIndex(const char* name, const std::vector<int>& numbers) {
    rapidjson::Value members(rapidjson::kObjectType);
    for (size_t i = 0; i < numbers.size(); ++i) {
        rapidjson::Value key(std::to_string(i).c_str(), document.GetAllocator());
        members.AddMember(key, rapidjson::Value(numbers[i]), document.GetAllocator());
    }
    return add(name, members);
}

RequestText& RequestText::add(const char* name, const RequestText& members) {
    rapidjson::Value copy(members.document, document.GetAllocator());
    return add(name, copy);
}

RequestText& RequestText::addList(const char* name, const std::vector<int>& numbers) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (int number : numbers) list.PushBack(number, document.GetAllocator());
    return add(name, list);
}

RequestText& RequestText::addList(const char* name, const std::vector<RequestText>& objects) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (const RequestText& object : objects) {
        rapidjson::Value copy(object.document, document.GetAllocator());
        list.PushBack(copy, document.GetAllocator());
    }
    return add(name, list);
}
