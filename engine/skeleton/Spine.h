#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"
#include "engine/skeleton/Skeleton.h"

namespace engine {

// Plays skeletal animations. All nodes with the same files share the parsed `Skeleton`. A node draws nothing
// before its first animation is started.
//
// The skeleton's origin is in the middle of the content box. The box is empty unless the file contains a
// size.
class Spine : public Node {
public:
    using Listener = std::function<void(int trackNumber)>;

    // Both names must be full paths. Returns null if a file is missing or corrupt.
    static Spine* create(const std::string& json, const std::string& atlas, float scale = 1);

    // Starts an animation from its first frame and ends the previous one. An animation that is not a loop
    // keeps its last pose. The track number has no effect, but is passed to the listeners.
    //
    // A missing animation is reported. If `loop` is false, the listeners are still called in the next frame,
    // because the game may be waiting for the end of the animation.
    void setAnimation(int trackNumber, const std::string& name, bool loop);
    void playOnce(const std::string& name) { setAnimation(0, name, /*loop=*/false); }
    void playForever(const std::string& name) { setAnimation(0, name, /*loop=*/true); }
    // The "complete" listener is called whenever the animation reaches its end. For a loop, that is once per
    // repetition. The "end" listener is only called if the animation is not a loop.
    void setCompleteListener(Listener handler) { onComplete = std::move(handler); }
    void setEndListener(Listener handler) { onEnd = std::move(handler); }

    float getTimeScale() const { return timeScale; }
    void setTimeScale(float scale) { timeScale = scale; }

    void setBlendFunc(BlendFunc func) { blend = func; }
    void draw(Renderer&, const DrawState&) override;

    void uploadPictures(Renderer&) const;  // avoids a delay when they are first drawn

    static void forget();  // frees the parsed files

protected:
    void animate(float seconds) override;

private:
    Spine(std::shared_ptr<const Skeleton> skeleton, float scale);
    void finish();

    std::shared_ptr<const Skeleton> skeleton;
    const Skeleton::Animation* animation = nullptr;
    float skeletonScale = 1, timeScale = 1;
    float frame = 0;           // of the animation
    int trackOfAnimation = 0;  // passed to the listeners
    bool isLoop = false;
    bool isMissing = false;  // there is no animation with the requested name
    BlendFunc blend;
    Listener onComplete, onEnd;
};

}  // namespace engine
