#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/ui/Widget.h"

namespace engine {

class Button : public Widget {
public:
    static Button* create(const std::string& normal = "", const std::string& pressed = "",
                          const std::string& disabled = "");
    Button();

    void loadTextures(const std::string& normal, const std::string& pressed, const std::string& disabled);
    void loadTextureNormal(const std::string& picture) { loadFace(0, picture); }
    void loadTexturePressed(const std::string& picture) { loadFace(1, picture); }
    void loadTextureDisabled(const std::string& picture) { loadFace(2, picture); }
    void setMargins(std::optional<Margins> margins);

    void setTitleText(const std::string& text);
    std::string getTitleText() const;
    void setTitleColor(Color3B color);
    void setTitleFontSize(float points);
    void setTitleFontName(const std::string& font);
    Label* getTitle();  // made on first use

    void setPressedActionEnabled(bool on) { zooms = on; }  // drawn larger under the finger

    void setEnabled(bool on) override;
    void setBright(bool on) override;
    void setContentSize(Size size) override;
    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    void pressed(bool down) override;

private:
    void loadFace(size_t which, const std::string& picture);
    void placeTitle();

    std::array<RefPtr<NineSlice>, 3> faces;  // normal, pressed, disabled
    WeakPtr<Label> title;
    bool zooms = true, down = false;
};

}  // namespace engine
