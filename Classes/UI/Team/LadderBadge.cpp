// The badge of a ladder grade: a row of stars, of which some are lit, or the number of lit stars.
#include "UI/Team/LadderBadge.h"

#include <string>
#include <vector>

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"

namespace {

// Hides the dark stars that the grade does not need, and centres the others. The lowest grades have fewer
// stars than the smallest badge.
void hideUnusedStars(Node* badge, int needed) {
    std::vector<Node*> stars;
    while (Node* star = findDarkStar(badge, static_cast<int>(stars.size()))) stars.push_back(star);
    while (static_cast<int>(stars.size()) > needed) {
        stars.back()->setVisible(false);
        // All remaining stars move half-way towards their right neighbour, so the row stays centred.
        for (size_t i = 0; i + 1 < stars.size(); ++i)
            stars[i]->setPosition((stars[i]->getPosition() + stars[i + 1]->getPosition()) / 2);
        stars.pop_back();
    }
}

}  // namespace

Node* addLadderBadge(Node* panel, const Standing& standing) {
    Node* badge = addLayout(panel, format("dengji%d.csb", standing.badge()));
    moveToMarker(badge, panel, "ProjectNode_6");
    if (standing.hasNumberBadge()) {
        setText(badge, "fnt_SZ", std::to_string(standing.lit));
    } else {
        hideUnusedStars(badge, standing.stars());
    }
    return badge;
}

void lightStars(Node* badge, int count) {
    for (int i = 0; i < count; ++i) {
        if (Node* star = findDarkStar(badge, i)) addLitStar(star);
    }
}

Node* findDarkStar(Node* badge, int index) {
    return findIfAny<Node>(badge, format("Image_XJ%d", index));
}

Node* addLitStar(Node* darkStar) {
    Sprite* star = Sprite::create("icon_xing02_1.png");
    star->setPosition(centreOfStar(darkStar));
    darkStar->addChild(star);
    return star;
}

Vec2 centreOfStar(const Node* darkStar) {
    const Size size = darkStar->getContentSize();
    return {size.width / 2, size.height / 2};
}
