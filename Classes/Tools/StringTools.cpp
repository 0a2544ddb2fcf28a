// Splits strings, replaces parts of them, and calculates the length of progress bars. `Placeholders.cpp` and
// `RichText.cpp` contain the other functions of this class.
#include "Tools/StringTools.h"

// Splits a string at each occurrence of the whole delimiter.
std::vector<std::string> StringTools::splitString(const std::string& text, const std::string& delimiter) {
    if (delimiter.empty()) return {text};
    std::vector<std::string> pieces;
    size_t start = 0, end = text.find(delimiter);
    while (end != std::string::npos) {
        pieces.push_back(text.substr(start, end - start));
        start = end + delimiter.size();
        end = text.find(delimiter, start);
    }
    pieces.push_back(text.substr(start));
    return pieces;
}

void StringTools::splitStr(const std::string& text, const std::string& separatorSet,
                           std::vector<std::string>* out) {
    size_t start = 0, end = text.find_first_of(separatorSet);
    while (end != std::string::npos) {
        out->push_back(text.substr(start, end - start));
        start = end + 1;
        end = text.find_first_of(separatorSet, start);
    }
    out->push_back(text.substr(start));
}

void StringTools::__replace(std::string& text, const std::string& from, const std::string& to) {
    if (from.empty()) return;
    size_t start = text.find(from);
    while (start != std::string::npos) {
        text.replace(start, from.size(), to);
        start = text.find(from, start + to.size());
    }
}

float StringTools::subValue(float value, float most, float length) {
    return value >= most ? length : length * value / most;
}
