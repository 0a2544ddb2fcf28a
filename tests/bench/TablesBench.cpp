// Measures how long the game takes to load its tables and to look up values, relative to parsing the tables.
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

#include "Bench.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Json.h"
#include "host/Places.h"

namespace {

constexpr int rounds = 21;  // the more, the steadier the result

std::string toText(const rapidjson::Document& document) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    document.Accept(writer);
    return buffer.GetString();
}

void parse(const std::string& text) {
    rapidjson::Document document;
    document.Parse(text.c_str());
}

rapidjson::Document readTable(const std::string& name) {
    const std::string path = Places::pack() + "/tables/" + name + ".json";
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path + " is missing.");
    std::stringstream text;
    text << file.rdbuf();
    rapidjson::Document table;
    table.Parse(text.str().c_str());
    if (table.HasParseError()) throw std::runtime_error(path + " is invalid.");
    return table;
}

// Appends a copy of a row. If the rows have keys, the new key ends with the number of the copy.
void copyRow(rapidjson::Document& table, size_t row, int copy) {
    auto& memory = table.GetAllocator();
    if (table.IsArray()) {
        table.PushBack(rapidjson::Value(table[rapidjson::SizeType(row)], memory), memory);
    } else {
        const auto member = table.MemberBegin() + long(row);
        const std::string key = member->name.GetString() + std::to_string(copy);
        rapidjson::Value value(member->value, memory);
        table.AddMember(rapidjson::Value(key.c_str(), memory), value, memory);
    }
}

// Returns one of the game's tables as JSON. Repeats the rows of a short table, because tables grow over years
// of updates.
std::string enlargedTable(const std::string& name) {
    constexpr size_t leastBytes = 60000;
    rapidjson::Document table = readTable(name);
    const size_t rows = table.IsArray() ? table.Size() : table.MemberCount();
    for (int copy = 1; rows > 0 && toText(table).size() < leastBytes; ++copy) {
        for (size_t row = 0; row < rows; ++row) copyRow(table, row, copy);
    }
    return toText(table);
}

// Returns the reply to a login with these tables.
std::string loginReply(const std::map<std::string, std::string>& tables) {
    rapidjson::Document reply(rapidjson::kObjectType);
    auto& memory = reply.GetAllocator();
    rapidjson::Value configs(rapidjson::kObjectType), data(rapidjson::kObjectType);
    for (const auto& [name, text] : tables) {
        configs.AddMember(rapidjson::StringRef(name.c_str()), rapidjson::Value(text.c_str(), memory), memory);
    }
    data.AddMember("update_configs", configs, memory);
    reply.AddMember("data", data, memory);
    return toText(reply);
}

// Loads the tables from a login reply, like the loading screen. One step of `RequestData` saves the tables.
// It is skipped, because it depends on the speed of the disk.
void load(const std::string& reply) {
    constexpr int savingStep = 10, stepAfterSaving = 20;
    RequestData* requests = RequestData::getInstance();
    requests->loginReplyText = reply;
    requests->loadingStep = 0;
    while (!requests->loginReplyText.empty()) {  // the last step clears the reply
        if (requests->loadingStep == savingStep) requests->loadingStep = stepAfterSaving;
        requests->loadingDisplyLogic();
    }
}

}  // namespace

BENCH(LoginTables) {
    std::map<std::string, std::string> tables;
    for (const NamedTable& config : configTables())
        tables[config.replyName] = enlargedTable(config.replyName);
    const std::string reply = loginReply(tables);
    const auto loadAll = [&] { load(reply); };
    const auto parseAll = [&] {
        for (const auto& [name, text] : tables) parse(text);
    };
    constexpr double mostParses = 3;  // loading may take as long as parsing the tables three times
    Bench::reportBelow("login_tables_per_parse", Bench::ratio(rounds, loadAll, parseAll), mostParses);
}

// A table is parsed on its first use. Later uses must be much faster.
BENCH(TableLookUp) {
    CGameData* data = CGameData::getInstance();
    const std::string text = enlargedTable("conquer_config");
    data->conquerConfig = text;
    const auto lookUp = [&] { data->getCurrentConquerStamina("0", 1); };  // reads `conquerConfig`
    const auto parseTable = [&] { parse(text); };
    lookUp();  // the first use, which parses the table
    Bench::reportBelow("table_look_up_per_parse", Bench::ratio(rounds, lookUp, parseTable), 0.05);
}
