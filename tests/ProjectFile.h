#pragma once

#include <string>

// The full path of what stands in the project: projectFile("build/pack/tables"). Only the source behind it
// knows where that is, so that the compiler's cache serves every copy of the project.
std::string projectFile(const std::string& path);
