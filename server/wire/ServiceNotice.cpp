// The reply to the first request of each client, which is sent before the login. It contains the notice board
// and the available updates.
#include "rules/Notices.h"
#include "wire/Service.h"

namespace {

// Returns the numbers of a version: {1, 0, 9} for "1.0.9". All other characters are ignored.
std::vector<unsigned> numbersIn(std::string_view version) {
    std::vector<unsigned> numbers(1);
    for (const char letter : version) {
        if (letter == '.') numbers.push_back(0);
        if (letter >= '0' && letter <= '9')
            numbers.back() = numbers.back() * 10 + static_cast<unsigned>(letter - '0');
    }
    return numbers;
}

}  // namespace

std::string Service::notice(const Json& request, const std::string& serverUrl) const {
    Json reply = Json::object({{"notice", notices(tables)}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    const bool isTooOld = numbersIn(request["version"].text()) < numbersIn(settings.oldestApp);
    if (isTooOld) reply.set("new_version_path", settings.newAppAt);
    return reply.set("downloadurlhead", serverUrl + "/packages/").write();
}
