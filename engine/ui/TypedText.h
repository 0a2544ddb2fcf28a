#pragma once

#include <string>
#include <string_view>

namespace engine {

// The text of a text field while the player types. This class only edits the text; `EditBox` displays it.
//
// Input methods for Chinese, Japanese and Korean compose characters from several keys. While the player
// presses these keys, the input method reports the letters with `compose`, again and again. At the end, it
// passes the finished characters to `type`.
class TypedText {
public:
    void set(const std::string& value);
    void suggest(const std::string& value);  // the first typed letter replaces this text
    const std::string& get() const { return text; }

    void compose(const std::string& letters);
    const std::string& getComposedLetters() const { return composedLetters; }
    // "\b" deletes the last character. Returns true if the player has pressed Enter, and ignores everything
    // after that key.
    bool type(const std::string& characters);
    // Adds the composed letters to the text, because the player already sees them there.
    void finish();

    // See `EditBox::setMaxLength`.
    void setMaxLength(int graphemes, int codePoints) {
        maxGraphemes = graphemes;
        maxCodePoints = codePoints;
    }
    void setNumeric(bool on) { numeric = on; }

private:
    bool insertMissingSyllable(const std::string& characters);
    bool isAllowed(std::string_view grapheme) const;
    bool append(std::string_view grapheme);
    void appendAll(std::string_view characters);
    void dropSuggestion();

    std::string text;
    std::string composedLetters;  // displayed after `text`; the input method may still change them
    // This syllable belongs before the last character of `text`, but the input method has not sent it yet.
    std::string missingSyllable;
    int maxGraphemes = 0, maxCodePoints = 0;
    bool numeric = false, isSuggested = false;
};

}  // namespace engine
