#include "rules/Notices.h"

#include <algorithm>
#include <cstdio>
#include <numeric>

namespace {

// The names that players know: the colours of the card frames.
constexpr const char* qualities[] = {"grey", "green", "blue", "purple", "orange"};
constexpr int best = 4;
constexpr const char* captionColour = "255,224,146";

std::string qualityName(const Json& quality) {
    return qualities[std::clamp(quality.integer(), 0, best)];
}

std::string cardOf(const Json& quality) {
    const std::string name = qualityName(quality);
    return (name == "orange" ? "an " : "a ") + name + " frame" +
           (quality.integer() < best ? " or better" : "");
}

// Returns for example "Frames: grey 58%, green 42%."
std::string oddsIn(const Json& pack) {
    const Json::List& odds = pack["odds"].items();
    const auto add = [](int sum, const Json& chance) { return sum + chance.integer(); };
    const int all = std::max(1, std::accumulate(odds.begin(), odds.end(), 0, add));
    std::string text = "Frames:";
    for (std::size_t quality = 0; quality < odds.size(); ++quality) {
        if (odds[quality].integer() <= 0) continue;
        char chance[16];
        std::snprintf(chance, sizeof chance, " %.3g%%", 100.0 * odds[quality].integer() / all);
        text += (text.ends_with(':') ? " " : ", ") + qualityName(quality) + chance;
    }
    return text + ".";
}

std::string promisesOf(const Json& pack) {
    std::string text;
    if (pack.has("always")) text += " One always has " + cardOf(pack["always"]) + ".";
    for (const Json& promise : pack["promises"].items()) {
        text += " Any " + std::to_string(promise["packs"].integer()) + " packs hold " +
                cardOf(promise["quality"]) + ".";
    }
    return text;
}

// Describes the card packs, using the same odds that the packs are drawn with. "#" ends a line.
Json packsPage(const Tables& tables) {
    const Json& draws = tables.server("draws");
    Json lines = Json::list();
    for (const auto& [type, name] : {std::pair("coin", "Gold pack"), std::pair("diamond", "Diamond pack")}) {
        lines.add(Json::object({{"content", std::string(name) + "#"}, {"color", captionColour}}));
        lines.add(Json::object({{"content", oddsIn(draws[type]) + promisesOf(draws[type]) + "#"}}));
    }
    const std::string cards = "Each pack holds " + std::to_string(draws["cards"].integer()) + " cards";
    const Json heading = Json::list({Json::object({{"content", cards}, {"color", captionColour}})});
    return Json::list({"notice", "What is in the packs", "", Json::object({{"data", lines}}).write(),
                       Json::object({{"data", heading}}).write()});
}

}  // namespace

Json notices(const Tables& tables) {
    Json pages = tables.server("notices");
    pages.add(packsPage(tables));
    return pages;
}
