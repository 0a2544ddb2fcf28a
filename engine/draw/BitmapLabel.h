#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// A line of text in a bitmap font, where each character is a picture. Characters that the font does not
// contain are skipped and reported.
class BitmapLabel : public Node {
public:
    static constexpr const char* defaultFont = "digits_gold.fnt";  // for layout files

    static BitmapLabel* create(const std::string& font, const std::string& text);
    BitmapLabel();
    ~BitmapLabel() override;

    const std::string& getString() const { return text; }
    void setString(const std::string& value);
    void setFont(const std::string& file);
    void draw(Renderer&, const DrawState&) override;

private:
    struct PlacedGlyph {
        SpriteFrame* picture;  // belongs to `font`
        float x;
    };
    void layOut();

    std::string text;
    std::shared_ptr<const struct BitmapFont> font;  // null if it is missing
    std::vector<PlacedGlyph> placed;
};

}  // namespace engine
