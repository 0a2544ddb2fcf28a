#include "UI/ActivityUI/DayWords.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"

std::string dayWords(const char* key, int day) {
    constexpr int firstWord = 16, words = 8;  // "key16" to "key23"
    const int word = day >= 1 && day <= words ? day - 1 : 0;
    return format(textOf(key), textOf("key" + std::to_string(firstWord + word)));
}

float sizeForNames(const std::vector<itemMap>& awards, float largestSize) {
    std::size_t longest = 1;
    for (const itemMap& award : awards)
        longest = std::max(longest, CGameData::getInstance()->getNameFromItemMap(award).size());
    // Names of up to five letters get the full font size, names of ten or more letters get 75%.
    const float room = std::clamp(5.f / static_cast<float>(longest), 0.5f, 1.f);
    return largestSize * (0.5f + room / 2);
}

void setAwardName(Node* root, const std::string& text, const itemMap& award, float fontSize) {
    const std::string words = CGameData::getInstance()->getNameFromItemMap(award);
    if (auto* name = dynamic_cast<Text*>(setText(root, text, words))) name->setFontSize(fontSize);
}
