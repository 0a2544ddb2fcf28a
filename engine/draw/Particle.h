#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Many small moving pictures from one recipe file.
class Particle : public Node {
public:
    static Particle* create(const std::string& file);  // never null; empty when the file is missing
    ~Particle() override;

    void setDuration(float seconds) { duration = seconds; }  // -1: endless
    void setAutoRemoveOnFinish(bool on) { removesItself = on; }
    int alive() const;

    void draw(Renderer&, const DrawState&) override;

protected:
    void animate(float seconds) override;

private:
    Particle();
    struct Spark;
    std::shared_ptr<const struct ParticleRecipe> recipe;
    std::vector<Spark> sparks;
    float duration = -1, age = 0, owed = 0;
    bool removesItself = false;
};

}  // namespace engine
