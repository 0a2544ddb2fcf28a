// The guides to the collection, the tasks, the player's profile and the card packs. Each guide is a table of
// steps: see `GuideStep`. Unless `touch` says otherwise, a tap outside `area` starts the next step.

#include <utility>

#include "UI/NoviceGuide/ScreenGuides.h"

namespace {

constexpr Vec2 leftCard{270, 405}, rightCard{1070, 405}, middleCard{670, 405};

// The cards from a pack, face down. They stay bright if the screen is dark.
std::vector<GuideStep::Hole> cardBacks() {
    return {{.file = "kapaiback.png", .place = leftCard},
            {.file = "kapaiback.png", .place = rightCard},
            {.file = "kapaiback.png", .place = middleCard}};
}

// The player has to turn over one of these cards.
GuideStep turnOver(Vec2 card, std::string words) {
    constexpr Size size{330, 510};
    return tapArea({card - Vec2(size.width, size.height) / 2, size},
                   {.words = std::move(words), .holes = cardBacks()});
}

// The player has to tap on a button, which stays bright.
GuideStep tapButton(GuideStep::Hole button, Rect area) {
    return tapArea(area, {.holes = {button}, .hand = button.place});
}

// A guide with a single task. It ends when the player has done the task (the screen then calls
// `continueGuide`) or leaves the screen.
std::vector<GuideStep> askFor(std::string request) {
    return {{.words = std::move(request)}, {.touch = GuideStep::Anything}, {.end = GuideStep::IsOver}};
}

}  // namespace

std::vector<GuideStep> NewBieHandBook::steps() const {
    constexpr Vec2 levelUpTab{316, 99};
    return {
        {.words = words("tujian", 0), .isDark = true},  // "These cards are yours. Choose one."
        // The hand only shows that the card can be tapped. It disappears after a second.
        {.hand = Vec2(300, 300), .lasts = 1},
        {.touch = GuideStep::Anything},  // until the player has opened a card
        tapArea({215, 34, 200, 98}, {.holes = {{.file = "btn_normal_tab.png", .place = levelUpTab}},
                                     .hand = levelUpTab,
                                     .isDark = true}),
        {.words = words("tujian", 1)},  // "Hero souls and spare copies make a card ..."
        {.end = GuideStep::IsOver},
    };
}

std::vector<GuideStep> NewBieTaskLayer::steps() const {
    return askFor(words("renwu", 0));  // "You have finished a task without noticing. Claim ..."
}

std::vector<GuideStep> NewBieMainUser::steps() const {
    return askFor(words("zhujue", 0));  // "Every level gives you one point. Put it into a ..."
}

std::vector<GuideStep> NewBieGachaCard::steps() const {
    constexpr Rect table{0, 200, 1334, 450}, pack{105, 445, 260, 245};
    constexpr int underThePack = 999;  // the z-order of the pack is 1000 while the player drags it
    const GuideStep::Drag intoTheCircle{.from = {225, 535}, .by = {670, -200}};
    return {
        {.words = words("chouka", 0),  // "Drag the gold pack onto the slot. Three new cards are ..."
         .area = pack,                 // the player can drag the pack at once; a tap elsewhere starts step 2
         .holes = {{.file = "lotteryshop_coin_item.png", .place = Vec2(230, 562)},
                   {.place = Vec2(895, 365), .radius = 212}},
         .drag = intoTheCircle,
         .isDark = true},
        {.number = dragsThePack,  // `GachaCard` repeats this step if the server refuses to draw cards
         .touch = GuideStep::OnlyArea,
         .area = table,
         .drag = intoTheCircle,
         .z = underThePack},
        {.touch = GuideStep::OnlyArea, .area = table, .z = underThePack},  // the pack opens
        turnOver(leftCard, words("chouka", 1)),                            // "Tap this card to turn it over."
        turnOver(middleCard, words("chouka", 2)),                          // "And the next one!"
        turnOver(rightCard, ""),
        // The player takes the cards and leaves.
        tapButton({.file = "btn_001.png", .place = Vec2(667, 55), .scale = 1.5f}, {527, 5, 280, 100}),
        tapButton({.file = "btn_fanhui01.png", .place = Vec2(1289, 700), .scale = 1.5f},
                  {1242, 600, 94, 150}),
        {.end = GuideStep::IsOver},
    };
}
