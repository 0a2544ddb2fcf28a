#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// A picture of which a growing part is shown, clockwise from the top.
class RadialProgress : public Node {
public:
    static RadialProgress* create(Sprite* picture);

    float getPercentage() const { return percent; }
    void setPercentage(float value);  // kept within 0 to 100
    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<Sprite> picture;
    float percent = 0;
};

}  // namespace engine
