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
        Vec2 home, way;
        float turn = 0;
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
