#pragma once

#include <string>

// Returns the full path of a file in the project: projectFile("build/pack/tables"). Only ProjectFile.cpp
// contains the project's folder, so the compiler cache can share all other files between several clones.
std::string projectFile(const std::string& path);

// The paths of two programs and of the game's tables, all made by this build.
extern const char* const serverProgram;
extern const char* const driverProgram;
extern const char* const madeTables;
