// Compares two views of a player (see View.cpp), so that a reply contains only what a request has changed.
#include "rules/Changes.h"

namespace {

// Returns the members that are new or have changed. Removals cannot be sent, so the client removes such
// members itself, for example a gift once it has been claimed.
Json changedMembers(const Json& before, const Json& after) {
    Json changed = Json::object();
    for (const auto& [name, value] : after.members()) {
        if (value != before[name]) changed.set(name, value);
    }
    return changed;
}

// A city has many fields, so the server sends only those that have changed.
Json changedCities(const Json& before, const Json& after) {
    Json changed = changedMembers(before, after);
    for (const auto& [id, known] : before.members()) {
        if (changed.has(id)) changed.set(id, changedMembers(known, after[id]));
    }
    return changed;
}

}  // namespace

Json changesBetween(const Json& before, const Json& after) {
    Json changes = changedMembers(before, after);
    changes.erase("uid");  // the client has known it since the login
    for (const char* name : {"cards", "teams", "items"}) {
        if (changes.has(name)) changes.set(name, changedMembers(before[name], after[name]));
    }
    if (changes.has("cities")) changes.set("cities", changedCities(before["cities"], after["cities"]));
    // Always sent together: a new level changes the maximum stamina, but the client only updates that when it
    // receives "stamina".
    if (changes.has("lv") || changes.has("stamina")) {
        for (const char* name : {"lv", "stamina", "next_recover_stamina_time"})
            changes.set(name, after[name]);
    }
    return changes;
}
