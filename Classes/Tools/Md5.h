#pragma once

#include <string>

// Returns the MD5 hash of a text as 32 lower-case hexadecimal digits.
std::string md5(const std::string& text);
