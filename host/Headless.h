#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/render/Renderer.h"
#include "host/Session.h"
#include "host/TemporaryFolder.h"

// The whole game without a window, for scripts, bots, tests and benchmarks. Game time only passes when the
// caller runs a frame with `engine::Director::step`.
class Headless {
public:
    // By default, the game writes to a temporary folder, uses the resources of the pack and draws nothing.
    explicit Headless(Session::Options options, std::unique_ptr<engine::Renderer> renderer = nullptr);
    ~Headless();
    Headless(const Headless&) = delete;
    Headless& operator=(const Headless&) = delete;

    bool launch() { return session.launch(); }
    // Launches the game and calls `runFrame`, which must run one frame, until the login screen is open.
    // Returns false if that takes too long. The resources are not unpacked, because the pack already contains
    // the unpacked files.
    bool reachLogin(const std::function<void()>& runFrame);
    // Waits until all requests have their replies and all background work is done. Meanwhile, no game time
    // passes.
    static void settle();

private:
    std::optional<TemporaryFolder> folder;
    Session session;
};
