#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"
#include "engine/skeleton/Skeleton.h"

namespace engine {

// A skeletal animation: parts that hang on one another and move by tracks. The file is parsed once and
// shared; an instance is a clock and a pointer. Before its first play it draws nothing.
//
// Its origin is the middle of its content box, which is 0 x 0 unless the file gives one.
class Spine : public Node {
public:
    using Listener = std::function<void(int track)>;

    // Full paths. Null when a file is missing or broken.
    static Spine* create(const std::string& json, const std::string& atlas, float scale = 1);

    // Replaces what runs and starts at 0. A single play keeps its last pose. An unknown name is reported
    // and leaves the pose, and a single play of it ends in the next frame. The track is only handed on to
    // the listeners.
    void setAnimation(int track, const std::string& name, bool loop);
    void setCompleteListener(Listener handler) { completed = std::move(handler); }  // the end of every pass
    void setEndListener(Listener handler) { ended = std::move(handler); }  // the end of a single play

    float getTimeScale() const { return timeScale; }
    void setTimeScale(float scale) { timeScale = scale; }

    void setBlendFunc(BlendFunc func) { blend = func; }
    void draw(Renderer&, const DrawState&) override;

    void bringPictures(Renderer&) const;  // ahead of the first play

    static void forget();  // drops the parsed files

protected:
    void animate(float seconds) override;

private:
    Spine(std::shared_ptr<const Skeleton> skeleton, float scale);
    void finish();

    std::shared_ptr<const Skeleton> skeleton;
    const Skeleton::Animation* shown = nullptr;  // at `frame`
    float size = 1, frame = 0, timeScale = 1;
    int track = 0;
    bool loop = false, unknown = false;
    BlendFunc blend;
    Listener completed, ended;
};

}  // namespace engine
