#pragma once

#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/ui/Widget.h"

namespace engine {

class EditBoxDelegate {
public:
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxReturn(EditBox*) {}  // the keyboard has closed
    virtual void editBoxTextChanged(EditBox*, const std::string&) {}
};

// One line that the player types. A tap opens the keyboard, "done" or a tap elsewhere closes it.
class EditBox : public Widget {
public:
    static EditBox* create(Size size, const std::string& ground = "",
                           std::optional<Margins> margins = std::nullopt);
    EditBox();

    void setText(const std::string& text);
    const std::string& getText() const { return text; }  // also while the keyboard is open
    void setFont(const std::string& font, float points);
    void setFontColor(Color4B color);
    void setPlaceHolder(const std::string& hint);
    void setPlaceholderFont(const std::string& font, float points);
    void setPlaceholderFontColor(Color4B color);
    void setMaxLength(int characters) { limit = characters; }  // 0: none
    void setNumeric(bool on) { numeric = on; }
    void setDelegate(EditBoxDelegate* listener) { delegate = listener; }
    bool isOpen() const { return open; }
    void openKeyboard();
    void closeKeyboard();

    void setContentSize(Size size) override;
    void onEnter() override;
    void onExit() override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void clicked() override;

private:
    void typed(const std::string& characters);
    void showText();

    std::string text;
    RefPtr<NineSlice> ground;
    RefPtr<Label> shown, hint;
    EditBoxDelegate* delegate = nullptr;
    int limit = 0;
    bool numeric = false, open = false;
};

}  // namespace engine
