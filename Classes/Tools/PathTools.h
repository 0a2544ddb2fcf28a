#pragma once

#include <string>

#include "Numbers.h"

// Full names of the files that were downloaded or unpacked. Usable from any thread.
class PathTools {
public:
    static PathTools* getInstance();

    std::string convertRealPath(const std::string& name, Path_Type_Enum kind);
    std::string getRealPath(const std::string& name);
};
