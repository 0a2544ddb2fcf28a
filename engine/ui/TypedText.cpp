// Edits the text of a text field while the player types. Input methods for East Asian languages compose a
// syllable from several letters and send it when it is finished. The key that finishes a syllable can arrive
// before or after it. If the player types "한" and a space, the calls are:
//
//     usually:                      compose("한"), type("한"), type(" ")
//     some Korean input methods:    compose("한"), type(" "), type("한")
//
// The text is "한 " in both cases.
#include "engine/ui/TypedText.h"

#include <algorithm>
#include <utility>

#include "engine/base/Utf8.h"

namespace engine {
namespace {

int countCodePoints(const std::string& text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), beginsCharacter));
}

}  // namespace

void TypedText::set(const std::string& value) {
    isSuggested = false;
    missingSyllable.clear();
    text.clear();
    appendAll(value);
}

void TypedText::suggest(const std::string& value) {
    set(value);
    isSuggested = true;
}

void TypedText::dropSuggestion() {
    if (isSuggested) text.clear();
    isSuggested = false;
}

void TypedText::compose(const std::string& letters) {
    composedLetters = letters;
    // Empty letters mean that the syllable is finished or cancelled. A missing syllable may still arrive.
    if (letters.empty()) return;
    dropSuggestion();
    missingSyllable.clear();
}

// Returns true if the player has pressed Enter.
bool TypedText::type(const std::string& characters) {
    if (insertMissingSyllable(characters)) return false;
    for (std::string_view rest = characters; !rest.empty();) {
        const std::string_view grapheme = takeGrapheme(rest);
        const bool isEnter = grapheme == "\n" || grapheme == "\r";
        if (isEnter) return true;  // without clearing `composedLetters`, so that `finish` can add them
        const std::string unfinishedSyllable = std::exchange(composedLetters, "");
        if (grapheme == "\b") {
            isSuggested = false;  // the player edits the suggestion
            dropLastGrapheme(text);
            continue;
        }
        dropSuggestion();
        const bool isAppended = append(grapheme);
        // The key that finishes a syllable may arrive before the syllable, see the example at the top. A
        // single byte is such a key, unless it is the composed text itself, for example a Latin letter.
        const bool isSingleKey = characters.size() == 1 && characters != unfinishedSyllable;
        if (isAppended && isSingleKey) missingSyllable = unfinishedSyllable;
    }
    composedLetters.clear();  // even if there are no characters, as for the first half of an emoji
    return false;
}

// Returns false if these characters are not the missing syllable.
bool TypedText::insertMissingSyllable(const std::string& characters) {
    const bool isMissingSyllable = !missingSyllable.empty() && characters == missingSyllable;
    missingSyllable.clear();
    if (!isMissingSyllable) return false;
    const char key = text.back();  // the key that came before its syllable; always a single byte
    text.pop_back();
    appendAll(characters + key);
    composedLetters.clear();
    return true;
}

void TypedText::finish() {
    appendAll(composedLetters);
    composedLetters.clear();
    missingSyllable.clear();
}

bool TypedText::isAllowed(std::string_view grapheme) const {
    const std::u32string codePoints = readUtf8(grapheme);
    const bool isValid = codePoints.find(U'\ufffd') == codePoints.npos;
    if (!isValid || isInvisible(codePoints.front())) return false;  // line breaks are invisible, too
    if (!numeric) return true;
    const bool isDigit = grapheme.size() == 1 && grapheme[0] >= '0' && grapheme[0] <= '9';
    const bool isMinus = grapheme == "-" && text.empty();
    return isDigit || isMinus;
}

// Returns false if the grapheme is not allowed or makes the text too long.
bool TypedText::append(std::string_view grapheme) {
    if (!isAllowed(grapheme)) return false;
    std::string longer = text;
    longer += grapheme;
    if (maxGraphemes > 0 && countGraphemes(longer) > maxGraphemes) return false;
    if (maxCodePoints > 0 && countCodePoints(longer) > maxCodePoints) return false;
    text = std::move(longer);
    return true;
}

void TypedText::appendAll(std::string_view characters) {
    while (!characters.empty()) append(takeGrapheme(characters));
}

}  // namespace engine
