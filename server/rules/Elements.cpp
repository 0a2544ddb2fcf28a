// The six elements of a player. Each new level brings one point, which the player spends on an element.
#include "rules/Elements.h"

#include <array>
#include <numeric>

#include "rules/Purse.h"

namespace {

constexpr int maxPoints = 100;  // in one element

using Points = std::array<int, 6>;  // by element

// Returns the index of an element, which requests call "0" to "5".
std::size_t indexOf(const std::string& element) {
    for (std::size_t i = 0; i < Points().size(); ++i) {
        if (element == std::to_string(i)) return i;
    }
    throw ImpossibleRequest("There is no such element.");
}

}  // namespace

void allotNature(Turn& turn) {
    int& element = turn.player.nature[indexOf(turn.text("nature_type"))];
    require(element < maxPoints, "This element is complete.");
    pay(turn.player.nature_remain, 1, "element points");
    ++element;
}

void reallotNature(Turn& turn) {
    Points wanted{};
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const Json& points = turn.request["natures"][std::to_string(i)];
        requirePossible(points.isInt(), "This request has no valid \"natures\".");
        wanted[i] = points.integer();
        require(wanted[i] >= 0 && wanted[i] <= maxPoints, "An element cannot have this many points.");
    }
    Player& player = turn.player;
    const int spent = std::accumulate(player.nature.begin(), player.nature.end(), 0);
    const int allPoints = spent + player.nature_remain;
    const int used = std::accumulate(wanted.begin(), wanted.end(), 0);
    require(used <= allPoints, "You do not have that many points.");
    takeItem(turn, "elementrefresh_item");
    player.nature = wanted;
    player.nature_remain = allPoints - used;
}
