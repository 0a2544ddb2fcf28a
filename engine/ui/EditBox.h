#pragma once

#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/ui/Delegate.h"
#include "engine/ui/TypedText.h"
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
    const std::string& getText() const { return typed.get(); }  // also while the keyboard is open
    void suggest(const std::string& text);                      // the first typed letter replaces this text
    void setFont(const std::string& font, float points);
    void setFontColor(Color4B color);
    void setPlaceHolder(const std::string& hint);
    void setPlaceholderFont(const std::string& font, float points);
    void setPlaceholderFontColor(Color4B color);
    // Limits the number of visible characters and the number of code points; 0 means no limit. One visible
    // character, such as a flag, can consist of several code points, and servers may count those.
    void setMaxLength(int characters, int codePoints = 0) { typed.setMaxLength(characters, codePoints); }
    void setNumeric(bool on) { typed.setNumeric(on); }
    void setDelegate(EditBoxDelegate* listener) { delegate = listener; }
    bool isOpen() const { return isKeyboardOpen; }
    void openKeyboard();
    void closeKeyboard();

    void onExit() override;
    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void clicked(Touch*) override;

private:
    void finishOnTapOutside();
    void finishTyping();  // keeps the composed letters, in contrast to `closeKeyboard`

    void updateLine();
    void drawCaret(Renderer&, const DrawState&, float textEnd) const;

    TypedText typed;
    RefPtr<NineSlice> ground;
    RefPtr<Label> line, hint;
    WeakPtr<Node> tapWatcher;  // exists while the keyboard is open
    Delegate<EditBoxDelegate> delegate;
    float composedWidth = 0;                // of the composed letters at the end of the line
    float leftMargin = 8, rightMargin = 8;  // of the text, at least as wide as the edges of the background
    bool isKeyboardOpen = false;
};

}  // namespace engine
