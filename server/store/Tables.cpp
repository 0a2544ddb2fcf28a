// The game's tables, which `tools/pack` has written as JSON files. Clients get a copy of most of them at
// login.
#include "store/Tables.h"

#include <sys/stat.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace {

// The tables for clients, in the order that they expect. `Json` keeps this order.
constexpr const char* clientTables[] = {"card_config",       "skill_config",        "city_config",
                                        "common_config",     "conversation_config", "conquer_config",
                                        "userlv_config",     "challenge_config",    "challation_config",
                                        "language_config",   "cardup_config",       "reputationshop_config",
                                        "invadeshop_config", "item_config",         "other_config",
                                        "ani_config",        "sign_config"};

constexpr const char* serverTable = "server";  // the only table that clients never get
constexpr const char* essentialTables[] = {"card_config", "common_config", "userlv_config", serverTable};

// Members whose names start with "_" are only for the server.
Json withoutServerMembers(const Json& json) {
    if (json.isList()) {
        Json list = Json::list();
        for (const Json& item : json.items()) list.add(withoutServerMembers(item));
        return list;
    }
    if (!json.isObject()) return json;
    Json::Object kept;
    for (const auto& [name, item] : json.members()) {
        if (!name.starts_with('_')) kept.emplace_back(name, withoutServerMembers(item));
    }
    return kept;
}

std::string readFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream.is_open()) throw std::runtime_error("Cannot read the table " + file.string() + ".");
    std::ostringstream text;
    text << stream.rdbuf();
    return text.str();
}

Seconds timeOf(const std::filesystem::path& file) {
    struct stat info{};
    if (::stat(file.c_str(), &info) != 0) throw std::runtime_error("Cannot read " + file.string() + ".");
    return info.st_mtime;
}

}  // namespace

// If the folder is missing, `requireEssentialTables` throws, because no table has been loaded.
Tables::Tables(const std::filesystem::path& folder) {
    if (std::filesystem::is_directory(folder)) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            if (entry.path().extension() == ".json") load(entry.path());
        }
    }
    requireEssentialTables(folder);
    readCards();
}

void Tables::load(const std::filesystem::path& file) {
    bool isBroken = false;
    Table table;
    table.content = Json::parse(readFile(file), &isBroken);
    if (isBroken) throw std::runtime_error("The table " + file.string() + " is not valid JSON.");
    table.clientText = withoutServerMembers(table.content).write();
    table.time = timeOf(file);
    const bool isForClients = file.stem() != serverTable;
    if (isForClients) times.insert(table.time);
    tables[file.stem()] = std::move(table);
}

void Tables::requireEssentialTables(const std::filesystem::path& folder) const {
    for (const char* name : essentialTables) {
        if (!tables.contains(name)) {
            throw std::runtime_error("The table " + (folder / name).string() + ".json is missing.");
        }
    }
    // The sources in assets/tables have the same file names, but they contain formulas instead of a row for
    // each level.
    if (!(*this)["userlv_config"].has("1")) {
        throw std::runtime_error(folder.string() +
                                 " contains the sources of the tables. Use the tables in build/pack/tables.");
    }
}

void Tables::readCards() {
    for (const Json& card : (*this)["card_config"].items()) {
        allCards.push_back({.id = card["id"].text(),
                            .quality = card["quality"].integer(),
                            .camp = card["camp"].integer(),
                            .upgradeCosts = card["lvup_consume_id"].text(),
                            .name = card["name"].text(),
                            .skills = card["skill"].texts()});
    }
}

const Json& Tables::operator[](const std::string& table) const {
    static const Json none;
    const auto found = tables.find(table);
    return found == tables.end() ? none : found->second.content;
}

const CardInfo* Tables::card(const std::string& id) const {
    const auto found = std::ranges::find(allCards, id, &CardInfo::id);
    return found == allCards.end() ? nullptr : &*found;
}

std::vector<std::string> Tables::cards(const std::function<bool(const CardInfo&)>& fits) const {
    std::vector<std::string> found;
    for (const CardInfo& card : allCards) {
        if (card.canBeOwned() && fits(card)) found.push_back(card.id);
    }
    return found;
}

Json Tables::configs(Seconds since) const {
    // `since` is the time of the newest table that the client has, and works like a version number. If no
    // table has this time, the client's tables come from another server or have been replaced, so the client
    // needs all tables.
    const bool wantsAll = !times.contains(since);
    Json texts = Json::object();
    for (const char* name : clientTables) {
        const auto found = tables.find(name);
        if (found != tables.end() && (wantsAll || found->second.time > since)) {
            texts.set(name, found->second.clientText);
        }
    }
    return texts;
}
