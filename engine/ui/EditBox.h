#pragma once

#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/ui/Delegate.h"
#include "engine/ui/Widget.h"

namespace engine {

class EditBoxDelegate {
public:
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxReturn(EditBox*) = 0;  // the player has finished typing
};

// A text field with one line. A tap opens the keyboard. The keyboard closes after "Done", after a tap outside
// the field, and when the field leaves the scene.
//
// Input methods for Chinese, Japanese and Korean compose characters from several keys. Until the player
// accepts the composed letters, they are visible and underlined, but not part of the text.
class EditBox : public Widget {
public:
    static EditBox* create(Size size, const std::string& ground = "",
                           std::optional<Margins> margins = std::nullopt);
    EditBox();

    void setText(const std::string& text);
    const std::string& getText() const { return text; }  // also while the keyboard is open
    void suggest(const std::string& text);               // the first typed letter replaces this text
    void setFont(const std::string& font, float points);
    void setFontColor(Color4B color);
    void setPlaceHolder(const std::string& hint);
    void setPlaceholderFont(const std::string& font, float points);
    void setPlaceholderFontColor(Color4B color);
    // At most this many visible characters and code points; 0 means any number. One visible character, such
    // as a flag, can consist of several code points, and servers may count those.
    void setMaxLength(int characters, int codePoints = 0) {
        limit = characters;
        codePointLimit = codePoints;
    }
    void setNumeric(bool on) { numeric = on; }
    void setDelegate(EditBoxDelegate* listener) { delegate = listener; }
    bool isOpen() const { return open; }
    void openKeyboard();
    void closeKeyboard();

    void onExit() override;
    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void clicked(Touch*) override;

private:
    void finishOnTapOutside();
    void done();

    // --- Typing
    void type(const std::string& characters);
    void compose(const std::string& letters);
    bool insertLateSyllable(const std::string& characters);
    bool append(std::string_view character);
    void appendAll(std::string_view characters);
    void dropSuggestion();
    void updateLine();

    std::string text;
    std::string composedLetters;  // shown after `text`; the input method may still change them
    std::string lateSyllable;     // belongs before the last character of `text`, if it arrives next
    RefPtr<NineSlice> ground;
    RefPtr<Label> line, hint;
    WeakPtr<Node> tapWatcher;  // exists while the keyboard is open
    Delegate<EditBoxDelegate> delegate;
    float composedWidth = 0;    // of `composedLetters`
    float left = 8, right = 8;  // margins of the text, at least as wide as the edges of the background
    int limit = 0, codePointLimit = 0;
    bool numeric = false, open = false, isSuggested = false;
};

}  // namespace engine
