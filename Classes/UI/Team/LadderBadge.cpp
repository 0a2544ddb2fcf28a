#include "UI/Team/LadderBadge.h"

#include <string>
#include <vector>

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

// Hides the places that the grade does not need, and centres the others. The lowest grades have fewer stars
// than the smallest badge has places.
void hideUnusedPlaces(Node* badge, int stars) {
    std::vector<Node*> places;
    while (Node* place = findIfAny<Node>(badge, format("Image_XJ%d", places.size()))) places.push_back(place);
    for (; static_cast<int>(places.size()) > stars; places.pop_back()) {
        places.back()->setVisible(false);
        for (size_t i = 0; i + 1 < places.size(); ++i)
            places[i]->setPosition((places[i]->getPosition() + places[i + 1]->getPosition()) / 2);
    }
}

}  // namespace

Node* addLadderBadge(Node* panel, const Standing& standing) {
    Node* badge = addLayout(panel, format("dengji%d.csb", standing.badge()));
    if (const Node* place = find(panel, "ProjectNode_6")) badge->setPosition(place->getPosition());
    if (standing.hasNumberBadge()) {
        setText(badge, "fnt_SZ", std::to_string(standing.lit));
    } else {
        hideUnusedPlaces(badge, standing.stars());
    }
    return badge;
}
