#pragma once

#include <optional>
#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A box that contains other widgets. It can have a colour or a picture as its background.
class Layout : public Widget {
public:
    static Layout* create() { return make<Layout>(); }
    Layout();

    void setFill(std::optional<Color4B> color) { fill = color; }
    void setPicture(const std::string& name, std::optional<Margins> margins = std::nullopt);
    // If true, everything outside the box is hidden and cannot be touched.
    void setClippingEnabled(bool on) { clips = on; }
    bool isClippingEnabled() const { return clips; }

    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    bool clipsTouches() const override { return clips; }

private:
    std::optional<Color4B> fill;
    RefPtr<NineSlice> background;
    bool clips = false;
};

}  // namespace engine
