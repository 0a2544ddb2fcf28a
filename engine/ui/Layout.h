#pragma once

#include <optional>
#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A box that holds widgets, with a colour or picture behind them if wanted.
class Layout : public Widget {
public:
    static Layout* create() { return make<Layout>(); }
    Layout();

    void setFill(std::optional<Color4B> color) { fill = color; }
    void setPicture(const std::string& name, std::optional<Margins> margins = std::nullopt);
    void setClippingEnabled(bool on) { clips = on; }  // drawing and touches
    bool isClippingEnabled() const { return clips; }

    void visit(Renderer&, const DrawState&) override;
    void draw(Renderer&, const DrawState&) override;

protected:
    bool clipsTouches() const override { return clips; }

private:
    std::optional<Color4B> fill;
    RefPtr<NineSlice> ground;
    bool clips = false;
};

}  // namespace engine
