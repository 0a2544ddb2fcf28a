// Calls functions later, with the timers of libwebsockets.
#include "wire/Timers.h"

#include <chrono>
#include <utility>

#include "wire/Network.h"

struct Timers::Alarm {
    // Must be the first member, because libwebsockets passes back its address.
    lws_sorted_usec_list_t timer{};
    Timers* owner = nullptr;
    std::function<void()> action;
};

Timers::Timers(lws_context* context, int speed) : context(context), speed(speed) {}

Timers::~Timers() = default;

// `speed` stretches this clock and shortens the delays in `after`: at speed 10, `after(60, ...)`
// is scheduled for 6 real seconds, in which `now` advances by 60.
double Timers::now() const {
    const auto time = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration<double>(time).count() * speed;
}

void Timers::after(double seconds, std::function<void()> action) {
    auto alarm = std::make_unique<Alarm>();
    Alarm* key = alarm.get();
    alarm->owner = this;
    alarm->action = std::move(action);
    // Captures nothing, because libwebsockets takes a plain function pointer. The way back to the
    // map is `owner`.
    const auto ring = [](lws_sorted_usec_list_t* timer) {
        Alarm* ringing = reinterpret_cast<Alarm*>(timer);
        // Moves the alarm from the map into `entry`, which keeps the action alive while it runs
        // and frees it afterwards.
        const auto entry = ringing->owner->alarms.extract(ringing);
        runSafely(entry.mapped()->action);
    };
    alarms.emplace(key, std::move(alarm));
    lws_sul_schedule(context, 0, &key->timer, ring,
                     static_cast<lws_usec_t>(seconds / speed * LWS_US_PER_SEC));
}
