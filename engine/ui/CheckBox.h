#pragma once

#include <array>
#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A widget that the player switches on and off. If it is on, a mark is drawn over its background.
class CheckBox : public Widget {
public:
    static CheckBox* create(const std::string& background = "", const std::string& mark = "");
    static CheckBox* create(const std::string& background, const std::string& pressed,
                            const std::string& mark, const std::string& disabled,
                            const std::string& markDisabled);
    CheckBox();

    bool isSelected() const { return selected; }
    void setSelected(bool on) { selected = on; }  // does not call the handler
    // The handler is called after every change by the player. `isSelected` then returns the new state.
    void onChange(Click handler) { changed = std::move(handler); }
    void onChange(const Callback& callback) { changed = callback; }
    void draw(Renderer&, const DrawState&) override;

protected:
    void showPressed(bool on) override { isPressed = on; }
    void clicked(Touch*) override;

private:
    enum Look { Background, Pressed, Mark, Disabled, MarkDisabled, Count };
    std::array<RefPtr<NineSlice>, Count> faces;
    Click changed;
    bool selected = false, isPressed = false;
};

}  // namespace engine
