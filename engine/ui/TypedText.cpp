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
    // The input method has finished or cancelled the syllable. If it is missing, it may still arrive.
    if (letters.empty()) return;
    dropSuggestion();
    missingSyllable.clear();
}

// Returns true if the player has pressed Enter.
bool TypedText::type(const std::string& characters) {
    if (insertMissingSyllable(characters)) return false;
    // The key that finishes a syllable may arrive before the syllable, see the example at the top. A single
    // byte is such a key, unless it is the composed text itself, for example a Latin letter.
    const bool isSingleKey = characters.size() == 1 && characters != composedLetters;
    const std::string unfinishedSyllable = isSingleKey ? composedLetters : "";
    for (std::string_view rest = characters; !rest.empty();) {
        const std::string_view character = takeGrapheme(rest);
        const bool isEnter = character == "\n" || character == "\r";
        if (isEnter) return true;  // without clearing `composedLetters`, so that `finish` can add them
        composedLetters.clear();
        if (character == "\b") {
            isSuggested = false;  // the player edits the suggestion
            dropLastGrapheme(text);
        } else {
            dropSuggestion();
            const bool isAppended = append(character);
            if (isAppended) missingSyllable = unfinishedSyllable;
        }
    }
    composedLetters.clear();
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

// Returns false if the character is invalid, invisible (such as a line break), not allowed or too long.
bool TypedText::append(std::string_view character) {
    const std::u32string codePoints = readUtf8(character);
    if (isInvisible(codePoints.front()) || codePoints.find(U'\ufffd') != codePoints.npos) return false;
    const bool isDigit = character.size() == 1 && character[0] >= '0' && character[0] <= '9';
    const bool isMinus = character == "-" && text.empty();
    if (numeric && !isDigit && !isMinus) return false;
    std::string longer = text;
    longer += character;
    if (maxGraphemes > 0 && countGraphemes(longer) > maxGraphemes) return false;
    if (maxCodePoints > 0 && countCodePoints(longer) > maxCodePoints) return false;
    text = std::move(longer);
    return true;
}

void TypedText::appendAll(std::string_view characters) {
    while (!characters.empty()) append(takeGrapheme(characters));
}

}  // namespace engine
