// The guides to the collection, the tasks, the player's profile and the card packs.
#include <utility>

#include "UI/NoviceGuide/ScreenGuides.h"

namespace {

constexpr Vec2 leftCard{270, 405}, rightCard{1070, 405}, middleCard{670, 405};

std::vector<GuideStep::Hole> cardBacks() {
    return {{.picture = "kapaiback.png", .place = leftCard},
            {.picture = "kapaiback.png", .place = rightCard},
            {.picture = "kapaiback.png", .place = middleCard}};
}

// After the first words, the player can touch everything. The screen calls `continueGuide` when they have done
// what the words asked for; then, or when they leave the screen, the guide is over.
std::vector<GuideStep> askedOnce(std::string words) {
    return {
        {.number = 1, .words = std::move(words)},
        {.number = 2, .touch = GuideStep::Anything},
        {.number = 3, .end = GuideStep::IsTheLast},
    };
}

}  // namespace

std::vector<GuideStep> NewBieHandBook::steps() const {
    return {
        {.number = 1, .words = words("tujian", 0), .isDark = true},  // "These cards are yours. Choose one."
        // The hand only shows that the card can be tapped. It disappears after a second.
        {.number = 2, .hand = Vec2(300, 300), .lasts = 1},
        {.number = 3, .touch = GuideStep::Anything},
        {.number = 4,
         .touch = GuideStep::Area,
         .area = {215, 34, 200, 98},
         .holes = {{.picture = "btn_normal_tab.png", .place = Vec2(316, 99)}},  // the level-up tab
         .hand = Vec2(316, 99),
         .isDark = true},
        {.number = 5, .words = words("tujian", 1)},  // "Hero souls and spare copies make a card ..."
        {.number = 6, .end = GuideStep::IsTheLast},
    };
}

std::vector<GuideStep> NewBieTaskLayer::steps() const {
    return askedOnce(words("renwu", 0));  // "You have finished a task without noticing. Claim ..."
}

std::vector<GuideStep> NewBieMainUser::steps() const {
    return askedOnce(words("zhujue", 0));  // "Every level gives you one point. Put it into a ..."
}

std::vector<GuideStep> NewBieGachaCard::steps() const {
    constexpr Rect table{0, 200, 1334, 450}, pack{105, 445, 260, 245};
    constexpr int underThePack = 999;  // `GachaCard` draws the pack at 1000 while the player drags it
    const GuideStep::Drag intoTheCircle{.from = {225, 535}, .by = {670, -200}};
    return {
        {.number = 1,
         .words = words("chouka", 0),  // "Drag the gold pack onto the slot. Three new cards are ..."
         .area = pack,                 // the player can drag the pack at once; a tap elsewhere starts step 2
         .holes = {{.picture = "lotteryshop_coin_item.png", .place = Vec2(230, 562)},
                   {.place = Vec2(895, 365), .radius = 212}},
         .drag = intoTheCircle,
         .isDark = true},
        {.number = dragsThePack,
         .touch = GuideStep::Area,
         .area = table,
         .drag = intoTheCircle,
         .z = underThePack},
        {.number = 3, .touch = GuideStep::Area, .area = table, .z = underThePack},
        {.number = 4,
         .words = words("chouka", 1),  // "Tap this card to turn it over."
         .touch = GuideStep::Area,
         .area = {105, 150, 330, 510},
         .holes = cardBacks(),
         .hand = leftCard},
        {.number = 5,
         .words = words("chouka", 2),  // "And the next one!"
         .touch = GuideStep::Area,
         .area = {505, 150, 330, 510},
         .holes = cardBacks(),
         .hand = middleCard},
        {.number = 6,
         .touch = GuideStep::Area,
         .area = {905, 150, 330, 510},
         .holes = cardBacks(),
         .hand = rightCard},
        {.number = 7,
         .touch = GuideStep::Area,
         .area = {527, 5, 280, 100},
         .holes = {{.picture = "btn_001.png",
                    .place = Vec2(667, 55),
                    .scale = 1.5f}},  // the button below the cards
         .hand = Vec2(667, 55)},
        {.number = 8,
         .touch = GuideStep::Area,
         .area = {1242, 600, 94, 150},
         .holes = {{.picture = "btn_fanhui01.png", .place = Vec2(1289, 700), .scale = 1.5f}},  // "Back"
         .hand = Vec2(1289, 700)},
        {.number = 9, .end = GuideStep::IsTheLast},
    };
}
