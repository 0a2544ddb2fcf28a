#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

class Button : public Widget {
public:
    static Button* create(const std::string& normal = "", const std::string& pressed = "",
                          const std::string& disabled = "");
    Button();

    // Pictures; "" is none.
    void loadTextures(const std::string& normal, const std::string& pressed, const std::string& disabled);
    void loadTextureNormal(const std::string& picture) { load(Normal, picture); }
    void loadTexturePressed(const std::string& picture) { load(Pressed, picture); }
    void setMargins(std::optional<Margins> margins);  // what does not stretch; none: all does

    void setTitleText(const std::string& text);
    std::string getTitleText() const;
    void setTitleColor(Color3B color);
    Label* getTitle();  // made on first use

    void setPressedActionEnabled(bool on) { zooms = on; }  // drawn larger under the finger

    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void pressed(bool on) override { down = on; }

private:
    enum Look { Normal, Pressed, Disabled, Count };
    void load(Look look, const std::string& picture);

    std::array<RefPtr<NineSlice>, Count> faces;
    std::optional<Margins> margins;
    WeakPtr<Label> title;
    bool zooms = true, down = false;
};

}  // namespace engine
