#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// Shows a part of a picture, like the slice of a pie. The slice starts at the top and grows clockwise.
class RadialProgress : public Node {
public:
    static RadialProgress* create(Sprite* picture);

    float getPercentage() const { return percent; }
    void setPercentage(float value);  // limited to the range 0 to 100
    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<Sprite> picture;
    float percent = 0;
};

}  // namespace engine
