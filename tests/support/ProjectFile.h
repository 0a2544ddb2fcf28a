#pragma once

#include <string>

// The full path of what stands in the project: projectFile("build/pack/tables"). Only the source behind this
// header knows where things are, so that the compiler's cache serves every copy of the project.
std::string projectFile(const std::string& path);

// What this build has made: two programs, and the tables of assets/.
extern const char* const serverProgram;
extern const char* const driverProgram;
extern const char* const madeTables;
