#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// A particle effect such as fire or sparks: many small pictures, called sparks, that move as a file
// describes.
class Particle : public Node {
public:
    static Particle* create(const std::string& file);  // never null; draws nothing if the file is missing
    ~Particle() override;

    void setDuration(float seconds) { duration = seconds; }  // -1: forever
    void setAutoRemoveOnFinish(bool on) { removesItself = on; }
    int alive() const;  // number of sparks

    void draw(Renderer&, const DrawState&) override;

protected:
    void animate(float seconds) override;

private:
    Particle();
    void addSpark();

    struct Spark;
    std::unique_ptr<const struct ParticleRecipe> recipe;  // null if the file is missing
    std::vector<Spark> sparks;
    float duration = -1, age = 0;  // of the whole effect, in seconds
    float dueSparks = 0;           // a fraction of the next spark is carried over to the next frame
    bool removesItself = false;
};

}  // namespace engine
