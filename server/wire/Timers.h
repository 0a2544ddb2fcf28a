#pragma once

#include <libwebsockets.h>

#include <functional>
#include <map>
#include <memory>

// Measures time and calls functions later, on the server's thread. Tests can make all timers run faster.
class Timers {
public:
    Timers(lws_context* context, int speed);
    ~Timers();
    Timers(const Timers&) = delete;
    Timers& operator=(const Timers&) = delete;

    // Returns the seconds since a fixed moment. Only the difference between two calls has a meaning.
    double now() const;
    // Calls the action once, after this many seconds.
    void after(double seconds, std::function<void()> action);

private:
    struct Alarm;

    lws_context* context;
    const int speed;
    std::map<Alarm*, std::unique_ptr<Alarm>> alarms;
};
