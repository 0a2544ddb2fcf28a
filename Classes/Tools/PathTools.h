#pragma once

#include <string>

#include "Numbers.h"

// Returns the full paths of downloaded and unpacked files. All functions are thread-safe.
class PathTools {
public:
    static PathTools* getInstance();

    std::string convertRealPath(const std::string& name, Path_Type_Enum kind);
    std::string getRealPath(const std::string& name);
};
