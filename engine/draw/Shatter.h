#pragma once

#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"

namespace engine {

// A picture that can break into small squares that fly apart. Run a `ShatterAction` on it. The picture can
// only be set with `create` or `initWithPicture`, which cut it into pieces. The sprite's own opacity has no
// effect: the game sets it to 0, but the pieces must be visible.
class ShatterSprite : public Sprite {
public:
    static ShatterSprite* create(const std::string& picture);
    bool initWithPicture(const std::string& picture);

    struct Piece {
        Rect part;              // relative to the lower left corner of the picture
        Vec2 flight;            // from the start to the end position
        float turnDegrees = 0;  // during the whole flight
    };
    void draw(Renderer&, const DrawState&) override;

private:
    friend class ShatterAction;
    std::vector<Piece> pieces;
    float progress = 0;
};

// Makes the pieces of a `ShatterSprite` fly apart and fade out. At the start of the action, the picture is
// whole.
class ShatterAction : public ActionInterval {
public:
    static ShatterAction* create(float seconds);
    Action* clone() const override;
    void startWithTarget(Node*) override;
    void update(float progress) override;
};

}  // namespace engine
