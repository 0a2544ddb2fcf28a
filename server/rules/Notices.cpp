// The pages of the notice board. Most of them are in the tables. The page about the card packs is written
// here, so that it always shows the odds that the packs are drawn with.
#include "rules/Notices.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace {

// Players know the quality of a card by the colour of its frame.
constexpr const char* frames[] = {"grey", "green", "blue", "purple", "orange"};
constexpr int bestQuality = std::size(frames) - 1;
constexpr const char* captionColour = "255,224,146";

std::string frameOf(int quality) {
    return frames[std::clamp(quality, 0, bestQuality)];
}

// Describes the required quality of a card, for example "a blue frame or better".
std::string frameOrBetter(int quality) {
    const std::string frame = frameOf(quality);
    const std::string article = frame == "orange" ? "an " : "a ";
    return article + frame + " frame" + (quality < bestQuality ? " or better" : "");
}

// Returns for example "Frames: grey 58%, green 42%."
std::string oddsIn(const Json& pack) {
    const Json::List& odds = pack["odds"].items();  // by quality
    int total = 0;
    for (const Json& chance : odds) total += chance.integer();
    std::string text;
    for (std::size_t quality = 0; quality < odds.size(); ++quality) {
        if (odds[quality].integer() <= 0) continue;
        char percent[16];
        std::snprintf(percent, sizeof percent, " %.3g%%", 100.0 * odds[quality].integer() / total);
        text += (text.empty() ? "Frames: " : ", ") + frameOf(static_cast<int>(quality)) + percent;
    }
    return text + ".";
}

// Describes the cards that a pack guarantees, for example " One always has a blue frame or better."
std::string promisesOf(const Json& pack) {
    std::string text;
    if (pack.has("always")) text += " One always has " + frameOrBetter(pack["always"].integer()) + ".";
    for (const Json& promise : pack["promises"].items()) {
        text += " Any " + std::to_string(promise["packs"].integer()) + " packs hold " +
                frameOrBetter(promise["quality"].integer()) + ".";
    }
    return text;
}

// Returns the JSON text of a rich text, which consists of pieces {content, color}. "#" ends a line.
std::string richText(const Json& pieces) {
    return Json::object({{"data", pieces}}).write();
}

Json packsPage(const Tables& tables) {
    const Json& draws = tables.server("draws");
    Json body = Json::list();
    for (const auto& [type, name] : {std::pair("coin", "Gold pack"), std::pair("diamond", "Diamond pack")}) {
        body.add(Json::object({{"content", std::string(name) + "#"}, {"color", captionColour}}));
        body.add(Json::object({{"content", oddsIn(draws[type]) + promisesOf(draws[type]) + "#"}}));
    }
    const std::string headline = "Each pack holds " + std::to_string(draws["cards"].integer()) + " cards";
    const Json heading = Json::list({Json::object({{"content", headline}, {"color", captionColour}})});
    // A page is a list: layout, title, picture, text, heading.
    return Json::list({"notice", "What is in the packs", "", richText(body), richText(heading)});
}

}  // namespace

Json notices(const Tables& tables) {
    Json pages = tables.server("notices");
    pages.add(packsPage(tables));
    return pages;
}
