// Builds the JSON texts of requests, member by member.
#include "NetWork/RequestText.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/ParseData.h"

namespace {

// Copies the text into the document's memory.
rapidjson::Value textValue(const std::string& text, rapidjson::Document& document) {
    return {text.c_str(), document.GetAllocator()};
}

// Copies the objects into a list in the document's memory.
rapidjson::Value listValue(const std::vector<RequestText>& objects, rapidjson::Document& document) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (const RequestText& object : objects) {
        rapidjson::Value copy(object.document, document.GetAllocator());
        list.PushBack(copy, document.GetAllocator());
    }
    return list;
}

}  // namespace

RequestText fromPlayer() {
    RequestText text;
    text.addPlayer();
    return text;
}

std::string listText(const std::vector<RequestText>& objects) {
    rapidjson::Document document;
    return toJsonText(listValue(objects, document));
}

std::vector<std::string> teamSlots(std::vector<std::string> cardIds) {
    constexpr size_t slots = 4;
    cardIds.resize(slots);  // the id of an empty slot is ""
    return cardIds;
}

RequestText& RequestText::addPlayer() {
    ParseData::getInstance()->createOther(document, document.GetAllocator());  // "uid" and "timestamp"
    return *this;
}

RequestText& RequestText::addBattle() {
    const int number = CGameData::getInstance()->battleNumber;
    if (number > 0) add("battle", number);
    return *this;
}

// --- Single values

// Moves the value into the document.
RequestText& RequestText::add(const char* name, rapidjson::Value& value) {
    document.AddMember(textValue(name, document), value, document.GetAllocator());
    return *this;
}

RequestText& RequestText::add(const char* name, const std::string& text) {
    rapidjson::Value value = textValue(text, document);
    return add(name, value);
}

RequestText& RequestText::add(const char* name, int number) {
    rapidjson::Value value(number);
    return add(name, value);
}

RequestText& RequestText::add(const char* name, bool flag) {
    rapidjson::Value value(flag);
    return add(name, value);
}

RequestText& RequestText::add(const char* name, const RequestText& object) {
    rapidjson::Value copy(object.document, document.GetAllocator());
    return add(name, copy);
}

// --- Lists

RequestText& RequestText::addList(const char* name, const std::vector<std::string>& texts) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (const std::string& text : texts) list.PushBack(textValue(text, document), document.GetAllocator());
    return add(name, list);
}

RequestText& RequestText::addList(const char* name, const std::vector<int>& numbers) {
    rapidjson::Value list(rapidjson::kArrayType);
    for (int number : numbers) list.PushBack(number, document.GetAllocator());
    return add(name, list);
}

RequestText& RequestText::addList(const char* name, const std::vector<RequestText>& objects) {
    rapidjson::Value list = listValue(objects, document);
    return add(name, list);
}

// Adds an object whose members are named after their index: {"0": 5, "1": 7}.
RequestText& RequestText::addByIndex(const char* name, const std::vector<int>& numbers) {
    RequestText members;
    for (size_t i = 0; i < numbers.size(); ++i) members.add(std::to_string(i).c_str(), numbers[i]);
    return add(name, members);
}
