#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/render/Renderer.h"
#include "host/OwnFolder.h"
#include "host/Session.h"

// The whole game without a window. Whoever holds it lets the time pass.
class Headless {
public:
    // Without a folder for its data it has one that is gone afterwards, without resource roots it reads the
    // made pack, and without a renderer it draws nothing.
    explicit Headless(Session::Options options, std::unique_ptr<engine::Renderer> renderer = nullptr);
    ~Headless();
    Headless(const Headless&) = delete;
    Headless& operator=(const Headless&) = delete;

    bool launch() { return session.launch(); }
    // From there to the login screen, past the unpacking: the roots hold all of it. False when it does not
    // come.
    bool reachLogin(const std::function<void()>& frame);
    // The game's time stands still until every request has its reply and every errand is done.
    static void settle();

private:
    std::optional<OwnFolder> folder;
    Session session;
};
