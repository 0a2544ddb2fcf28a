#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Actions.h"

namespace engine {

struct LayoutFile;
struct Tracks;

// Moves what a layout file's tracks name: run it as an action on the layout's root, or on one widget to
// move only that and what is in it.
//
// It writes only while it plays. Of two that would move one node, the one run on the nearer widget does.
class Timeline : public Action {
public:
    static Timeline* create(std::shared_ptr<const LayoutFile> file);
    ~Timeline() override;

    // In frames, 60 a second; before or after `runAction`, again and again. The first pose is set at once.
    void play(float from, float to, bool loop);
    void play(float from, bool loop);  // to the end
    void play(const std::string& range, bool loop);
    void stay(float frame);

    Action* clone() const override;
    void startWithTarget(Node*) override;
    float step(float seconds) override;
    void stop() override;
    float getDuration() const override;  // it waits for the next `play`

private:
    struct Moved {
        WeakPtr<Node> node;
        const Tracks* tracks;
        std::string picture;  // the last one that it showed
    };

    explicit Timeline(std::shared_ptr<const LayoutFile> file) : file(std::move(file)) {}
    void start(float from, float to, bool loop, bool plays);
    void collect(Node* node);
    void collectBelow(Node* node);
    void pose();
    bool yields(Node* node) const;
    bool moves(const Node* node) const;
    void leaveWidget();

    std::shared_ptr<const LayoutFile> file;
    std::vector<Moved> moved;
    const Node* widget = nullptr;  // that it runs on, when that is not a whole layout
    float from = 0, to = 0, frame = 0;
    long began = -1;
    bool loop = false, playing = false, posed = false;
};

}  // namespace engine
