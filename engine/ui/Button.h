#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

// A widget with a title and up to three pictures: normal, pressed and disabled.
class Button : public Widget {
public:
    static Button* create(const std::string& normal = "", const std::string& pressed = "",
                          const std::string& disabled = "");
    Button();

    // Names of pictures; an empty name removes the picture.
    void loadTextures(const std::string& normal, const std::string& pressed, const std::string& disabled);
    void loadTextureNormal(const std::string& picture) { load(Normal, picture); }
    void loadTexturePressed(const std::string& picture) { load(Pressed, picture); }
    void setMargins(std::optional<Margins> margins);  // without margins, the whole picture is stretched

    void setTitleText(const std::string& text);
    std::string getTitleText() const;
    void setTitleColor(Color3B color);
    Label* getTitle();  // creates the label if there is none; it is always centred

    void setPressedActionEnabled(bool on) { growsWhenPressed = on; }

    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void showPressed(bool on) override { isPressed = on; }

private:
    enum Look { Normal, Pressed, Disabled, Count };
    void load(Look look, const std::string& picture);

    std::array<RefPtr<NineSlice>, Count> faces;
    std::optional<Margins> margins;
    WeakPtr<Label> title;
    bool growsWhenPressed = true, isPressed = false;
};

}  // namespace engine
