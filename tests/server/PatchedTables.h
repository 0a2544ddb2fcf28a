#pragma once

#include "ProjectFile.h"
#include "TestFolder.h"
#include "server/store/Json.h"

// A copy of the game's tables, with a merge patch applied to server.json.
struct PatchedTables : TestFolder {
    explicit PatchedTables(const char* patch) {
        std::filesystem::copy(madeTables, path, std::filesystem::copy_options::recursive);
        Json table = Json::parse(contentOf(path / "server.json"));
        table.merge(Json::parse(patch));
        write("server.json", table.write());
    }
};
