#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <fstream>
#include <sstream>

#include "Bench.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Json.h"
#include "host/Places.h"

namespace {

constexpr size_t leastTableBytes = 60000;

std::string toText(const rapidjson::Document& document) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    document.Accept(writer);
    return buffer.GetString();
}

// Returns a table of the game as JSON. If it is short, its rows are repeated, because the tables of a game
// grow over the years.
std::string enlargedTable(const std::string& name) {
    std::ifstream file(Places::pack() + "/tables/" + name + ".json");
    std::stringstream text;
    text << file.rdbuf();
    rapidjson::Document table;
    table.Parse(text.str().c_str());
    auto& memory = table.GetAllocator();
    const size_t rows = table.IsArray() ? table.Size() : table.MemberCount();
    for (int copy = 1; rows > 0 && toText(table).size() < leastTableBytes; ++copy) {
        for (size_t i = 0; i < rows; ++i) {
            if (table.IsArray()) {
                table.PushBack(rapidjson::Value(table[rapidjson::SizeType(i)], memory), memory);
                continue;
            }
            auto row = table.MemberBegin() + long(i);
            std::string key = row->name.GetString() + std::to_string(copy);
            rapidjson::Value value(row->value, memory);
            table.AddMember(rapidjson::Value(key.c_str(), memory), value, memory);
        }
    }
    return toText(table);
}

}  // namespace

// Compares the time to load the tables from a login reply, as the loading screen does it, with the time to
// parse them once. The step that saves the tables is left out, because it depends on the speed of the disk.
BENCH(LoginTables) {
    constexpr int savingStep = 10, stepAfterSaving = 20;
    std::vector<std::string> texts;
    rapidjson::Document reply(rapidjson::kObjectType);
    auto& memory = reply.GetAllocator();
    rapidjson::Value configs(rapidjson::kObjectType), data(rapidjson::kObjectType);
    for (const NamedTable& config : configTables()) {
        texts.push_back(enlargedTable(config.replyName));
        configs.AddMember(rapidjson::StringRef(config.replyName),
                          rapidjson::Value(texts.back().c_str(), memory), memory);
    }
    data.AddMember("update_configs", configs, memory);
    reply.AddMember("data", data, memory);
    const std::string replyText = toText(reply);

    RequestData* requests = RequestData::getInstance();
    auto logIn = [&] {
        requests->loginReplyText = replyText;
        requests->loadingStep = 0;
        while (!requests->loginReplyText.empty()) {
            if (requests->loadingStep == savingStep) requests->loadingStep = stepAfterSaving;
            requests->loadingDisplyLogic();
        }
    };
    auto parse = [&] {
        for (const std::string& text : texts) {
            rapidjson::Document document;
            document.Parse(text.c_str());
        }
    };
    Bench::report("login_tables_per_parse", Bench::ratio(21, logIn, parse), 3);
}

// A table is parsed on its first use. Later uses must be much faster.
BENCH(TableLookUp) {
    CGameData* data = CGameData::getInstance();
    const std::string text = enlargedTable("conquer_config");
    data->conquerConfig = text;
    data->getCurrentConquerStamina("0", 1);
    auto lookUp = [&] { data->getCurrentConquerStamina("0", 1); };
    auto parse = [&] {
        rapidjson::Document document;
        document.Parse(text.c_str());
    };
    Bench::report("table_look_up_per_parse", Bench::ratio(21, lookUp, parse), 0.05);
}
