// The six elements of a player. Each new level brings one point, which the player spends on an element.
#include "rules/Elements.h"

#include <array>
#include <numeric>

#include "rules/Purse.h"

namespace {

constexpr int maxPoints = 100;  // in one element

using Points = std::array<int, 6>;  // by element

// Returns the number of an element, "0" to "5". Returns -1 if there is no such element.
int numberOf(const std::string& element) {
    for (int i = 0; i < static_cast<int>(Points().size()); ++i) {
        if (element == std::to_string(i)) return i;
    }
    return -1;
}

}  // namespace

void allotNature(Turn& turn) {
    const int index = numberOf(turn.text("nature_type"));
    if (index < 0) throw ImpossibleRequest("There is no such element.");
    int& element = turn.player.nature[static_cast<std::size_t>(index)];
    require(element < maxPoints, "This element is complete.");
    pay(turn.player.nature_remain, 1, "element points");
    ++element;
}

void reallotNature(Turn& turn) {
    Points wanted{};
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const Json& points = turn.request["natures"][std::to_string(i)];
        if (!points.isInt()) throw ImpossibleRequest("This request has no valid \"natures\".");
        wanted[i] = points.integer();
        require(wanted[i] >= 0 && wanted[i] <= maxPoints, "An element cannot have this many points.");
    }
    Player& player = turn.player;
    const int all = std::accumulate(player.nature.begin(), player.nature.end(), player.nature_remain);
    const int used = std::accumulate(wanted.begin(), wanted.end(), 0);
    require(used <= all, "You do not have that many points.");
    takeItem(turn, "elementrefresh_item");
    player.nature = wanted;
    player.nature_remain = all - used;
}
