#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// A particle effect, for example a fire. It consists of many small pictures, called sparks. A file describes
// how they move.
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
    void addDueSparks(float seconds);
    void addSpark();

    struct Spark;
    std::unique_ptr<const struct ParticleRecipe> recipe;  // null if the file is missing
    std::vector<Spark> sparks;
    float duration = -1, effectAge = 0;  // seconds
    float dueSparks = 0;                 // sparks to create; the fraction is kept for the next frame
    bool removesItself = false;
};

}  // namespace engine
