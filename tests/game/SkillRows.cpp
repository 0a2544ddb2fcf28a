/*
 * Turns the rows of a test into the text format of the game's skill table and appends them to that
 * table, so that they are parsed like the game's own skills.
 */
#include "SkillRows.h"

#include "ProjectFile.h"
#include "WritableFolder.h"
#include "engine/base/Format.h"

namespace {

std::string asText(const SkillRow& row) {
    constexpr const char* noFilters = "-1,-1,-1,-1,-1,-1";
    const char* notCaster = row.to.withoutCaster ? "0,-1" : "-1,-1";
    return engine::format("[%d,%d,%s,%s,%d,%d,%d,%d,%d,%d,%d,\"%s\",\"%s\",%d]", row.to.side, row.to.choice,
                          noFilters, notCaster, row.kind, row.to.arePicked, row.logic, row.codes[0],
                          row.codes[1], row.codes[2], row.codes[3], row.amount, row.secondAmount,
                          row.isShared);
}

}  // namespace

std::string skillTableWith(const std::map<int, std::vector<SkillRow>>& skills) {
    static const std::string gameTable = contentOf(projectFile("build/pack/tables/skill_config.json"));
    // Drops the last closing brace, so that more skills can follow. Each one brings its own
    // leading comma, which requires a table that already has an entry.
    std::string text = gameTable.substr(0, gameTable.rfind('}'));
    for (const auto& [number, rows] : skills) {
        std::string rowTexts;
        for (const SkillRow& row : rows) rowTexts += (rowTexts.empty() ? "" : ",") + asText(row);
        text += engine::format(R"(,"%d_skill":{"parms":[%s]})", number, rowTexts);
    }
    return text + "}";
}
