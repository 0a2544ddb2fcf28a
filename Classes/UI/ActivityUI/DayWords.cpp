#include "UI/ActivityUI/DayWords.h"

#include <algorithm>

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"

std::string dayWords(const char* key, int day) {
    constexpr int firstWord = 16, words = 8;  // "key16" to "key23"
    const int word = day >= 1 && day <= words ? day - 1 : 0;
    return format(textOf(key), textOf("key" + std::to_string(firstWord + word)));
}

void setFittedText(Node* root, const std::string& text, const std::string& words, float points) {
    auto* widget = dynamic_cast<Text*>(setText(root, text, words));
    if (!widget) return;
    const float room = words.empty() ? 1 : std::min(5.f / static_cast<float>(words.size()), 1.f);
    widget->setFontSize(points * (room < 0.5f ? 0.75f : 0.5f + room / 2));
}
