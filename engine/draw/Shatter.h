#pragma once

#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"

namespace engine {

// A picture cut into a grid of squares that can fly apart. The squares ignore the sprite's own opacity.
class ShatterSprite : public Sprite {
public:
    static ShatterSprite* create(const std::string& picture);
    bool initWithPicture(const std::string& picture);

    struct Piece {
        Rect part;       // of the picture, from its lower left corner
        Vec2 way;        // from its place to where it ends
        float turn = 0;  // degrees, until then
    };
    void draw(Renderer&, const DrawState&) override;

private:
    friend class ShatterAction;
    std::vector<Piece> pieces;
    float progress = 0;
};

// Puts the pieces together at its start, then lets them fly apart and fade.
class ShatterAction : public ActionInterval {
public:
    static ShatterAction* create(float seconds);
    Action* clone() const override;
    void startWithTarget(Node*) override;
    void update(float progress) override;
};

}  // namespace engine
