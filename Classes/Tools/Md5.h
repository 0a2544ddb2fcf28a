#pragma once

#include <string>

// As 32 small hexadecimal digits.
std::string md5(const std::string& text);
