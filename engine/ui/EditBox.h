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
    virtual void editBoxReturn(EditBox*) = 0;  // the player is done
};

// One line that the player types. A tap opens the keyboard, "done" or a tap elsewhere closes it; so does
// leaving the scene.
class EditBox : public Widget {
public:
    static EditBox* create(Size size, const std::string& ground = "",
                           std::optional<Margins> margins = std::nullopt);
    EditBox();

    void setText(const std::string& text);
    const std::string& getText() const { return text; }  // also while the keyboard is open
    void suggest(const std::string& text);               // goes with the first letter that is typed
    void setFont(const std::string& font, float points);
    void setFontColor(Color4B color);
    void setPlaceHolder(const std::string& hint);
    void setPlaceholderFont(const std::string& font, float points);
    void setPlaceholderFontColor(Color4B color);
    // Visible characters; 0: any number. A server that counts the parts of a character has a limit of its
    // own.
    void setMaxLength(int characters, int parts = 0) {
        limit = characters;
        partsLimit = parts;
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
    void typed(const std::string& characters);
    void showUnderWay(const std::string& letters);
    bool take(std::string_view character);
    void takeAll(std::string_view characters);
    void done();
    void watchTaps();

    std::string text;
    std::string lettersUnderWay;  // behind it: the keyboard may still change them
    RefPtr<NineSlice> ground;
    RefPtr<Label> shown, hint;
    WeakPtr<Node> watcher;
    Delegate<EditBoxDelegate> delegate;
    float underWay = 0;         // width of the letters under way
    float left = 8, right = 8;  // free beside the text: as wide as the ground's own edges
    int limit = 0, partsLimit = 0;
    bool numeric = false, open = false, isSuggested = false;
};

}  // namespace engine
