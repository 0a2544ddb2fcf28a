/*
 * Keeps one list of faults for the whole program behind a mutex, and logs a fault when it first
 * enters the list.
 */
#include "engine/base/Faults.h"

#include <algorithm>
#include <mutex>

#include "engine/base/Log.h"

namespace engine {
namespace {

std::mutex mutex;

// Never deleted, because global objects may still report faults when the program ends.
std::vector<Faults::Fault>& faults() {
    static auto* list = new std::vector<Faults::Fault>;
    return *list;
}

}  // namespace

void Faults::report(const std::string& kind, const std::string& name, const std::string& where) {
    {
        std::lock_guard lock(mutex);
        const bool isKnown = std::any_of(faults().begin(), faults().end(),
                                         [&](const Fault& f) { return f.kind == kind && f.name == name; });
        // `where` is not compared, so the list keeps the first place.
        if (isKnown) return;
        faults().push_back({kind, name, where});
    }
    // The mutex is unlocked by now, so a log sink may call `list`.
    log("missing or broken: %s \"%s\"%s%s", kind.c_str(), name.c_str(), where.empty() ? "" : " in ",
        where.c_str());
}

std::vector<Faults::Fault> Faults::list() {
    std::lock_guard lock(mutex);
    // Copied before the lock ends, so later reports do not affect the caller's loop.
    return faults();
}

void Faults::clear() {
    std::lock_guard lock(mutex);
    faults().clear();
}

}  // namespace engine
