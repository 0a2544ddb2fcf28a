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

using Writer = rapidjson::Writer<rapidjson::StringBuffer>;

std::string written(const rapidjson::Document& document) {
    rapidjson::StringBuffer buffer;
    Writer writer(buffer);
    document.Accept(writer);
    return buffer.GetString();
}

// A table of the game, its rows repeated until it has the size that it has in a grown game.
std::string grownTable(const std::string& name) {
    std::ifstream file(Places::pack() + "/tables/" + name + ".json");
    std::stringstream text;
    text << file.rdbuf();
    rapidjson::Document table;
    table.Parse(text.str().c_str());
    auto& memory = table.GetAllocator();
    size_t rows = table.IsArray() ? table.Size() : table.MemberCount();
    for (int copy = 1; rows && written(table).size() < 60000; ++copy) {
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
    return written(table);
}

}  // namespace

// A login reply taken in as the loading screen does it, step by step, beside one bare parse of its tables.
// The step that stores them for the next start takes the disk's time and is left out.
BENCH(LoginTables) {
    constexpr int storingStep = 10, nextStep = 20;
    std::vector<std::string> texts;
    rapidjson::Document reply(rapidjson::kObjectType);
    auto& memory = reply.GetAllocator();
    rapidjson::Value configs(rapidjson::kObjectType), data(rapidjson::kObjectType);
    for (const NamedTable& one : configTables()) {
        texts.push_back(grownTable(one.replyName));
        configs.AddMember(rapidjson::StringRef(one.replyName), rapidjson::Value(texts.back().c_str(), memory),
                          memory);
    }
    data.AddMember("update_configs", configs, memory);
    reply.AddMember("data", data, memory);
    const std::string replyText = written(reply);

    RequestData* requests = RequestData::getInstance();
    auto logIn = [&] {
        requests->loginReplyText = replyText;
        requests->loadingStep = 0;
        while (!requests->loginReplyText.empty()) {
            if (requests->loadingStep == storingStep) requests->loadingStep = nextStep;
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

BENCH(TableLookUp) {
    CGameData* data = CGameData::getInstance();
    std::string text = grownTable("conquer_config");
    data->conquerConfig = text;
    data->getCurrentConquerStamina("0", 1);
    auto lookUp = [&] { data->getCurrentConquerStamina("0", 1); };
    auto parse = [&] {
        rapidjson::Document document;
        document.Parse(text.c_str());
    };
    Bench::report("table_look_up_per_parse", Bench::ratio(21, lookUp, parse), 0.05);
}
