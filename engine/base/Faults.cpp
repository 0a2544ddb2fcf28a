#include "engine/base/Faults.h"

#include <algorithm>
#include <mutex>

#include "engine/base/Log.h"

namespace engine {
namespace {

std::mutex guard;

std::vector<Faults::Fault>& faults() {
    static auto* list = new std::vector<Faults::Fault>;
    return *list;
}

}  // namespace

void Faults::report(const std::string& kind, const std::string& name, const std::string& where) {
    {
        std::lock_guard lock(guard);
        bool known = std::any_of(faults().begin(), faults().end(),
                                 [&](const Fault& f) { return f.kind == kind && f.name == name; });
        if (known) return;
        faults().push_back({kind, name, where});
    }
    log("missing or broken: %s \"%s\"%s%s", kind.c_str(), name.c_str(), where.empty() ? "" : " in ",
        where.c_str());
}

std::vector<Faults::Fault> Faults::list() {
    std::lock_guard lock(guard);
    return faults();
}

void Faults::clear() {
    std::lock_guard lock(guard);
    faults().clear();
}

}  // namespace engine
