/*
 * Places cards in the slots of a layout and keeps their positions, their `arrayID` and the hints
 * in step with the content. `addTo` has to run first, because it finds the panel, the frames and
 * the places that the other methods use. Content changes go through `put` and `remove`, which
 * refresh the hints; `swap` and `clear` build on them.
 */
#include "UI/Team/TeamSlots.h"

#include <algorithm>
#include <utility>

#include "CoreFight/Cards/CardSprite.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

constexpr int panelZ = 4;

}  // namespace

void TeamSlots::addTo(Node* screen) {
    Node* layout = addMovingLayout(screen, "youbiankuang_0.csb", panelZ);
    panel = layout;
    const std::string hint = textOf("key785");  // "Tap to add a card"
    for (size_t i = 0; i < count; ++i) {
        const size_t number = i + 1;  // the layout numbers its widgets from 1, but the plus signs from 0
        Slot& slot = slots[i];
        // For the first slot, `i` is 0, and the names are "Text_11_0" and "plus_0".
        slot.hints = {setText(layout, format("Text_%d%d_0", number, number), hint),
                      find(layout, format("plus_%d", i))};
        slot.frame = find(layout, format("Image_ZW%d", number));
        const Node* place = find(layout, format("ProjectNode_%d", number));
        if (place) slot.place = place->getPosition();
    }
}

void TeamSlots::removeHints() {
    for (Slot& slot : slots) {
        for (auto& hint : slot.hints) {
            if (hint) hint->setVisible(false);
            // Without this, the next `updateHints` would show the hint again if the slot is empty.
            hint = nullptr;
        }
    }
}

void TeamSlots::updateHints() {
    for (const Slot& slot : slots) {
        for (const auto& hint : slot.hints) {
            if (hint) hint->setVisible(!slot.card);
        }
    }
}

std::optional<size_t> TeamSlots::slotAt(Vec2 finger) const {
    for (size_t i = 0; i < count; ++i) {
        Node* frame = slots[i].frame;
        if (!frame) continue;
        // The bounding box is relative to the frame's parent, so the finger has to be converted to
        // the same space.
        if (frame->getBoundingBox().contains(frame->getParent()->convertToNodeSpace(finger))) return i;
    }
    return {};
}

// --- The content

std::vector<CardSprite*> TeamSlots::cards() const {
    std::vector<CardSprite*> cards;
    for (const Slot& slot : slots) {
        if (slot.card) cards.push_back(slot.card);
    }
    return cards;
}

std::vector<std::string> TeamSlots::ids() const {
    std::vector<std::string> ids;
    for (const Slot& slot : slots) ids.push_back(slot.card ? slot.card->id : slot.unknownCard);
    // Empty slots add an entry too, so that each index in the result remains a slot number.
    return ids;
}

void TeamSlots::put(CardSprite* card, size_t slot) {
    // Has to come before `moveHome`, which finds the place by searching the slots for this card.
    slots[slot].card = card;
    card->arrayID = static_cast<int>(slot);
    moveHome(card);
    if (!card->getParent()) panel->addChild(card);
    updateHints();
}

void TeamSlots::putUnknown(const std::string& id, size_t slot) {
    slots[slot].unknownCard = id;
}

void TeamSlots::remove(size_t slot) {
    CardSprite* card = slots[slot].card;
    if (card) card->removeFromParent();
    slots[slot].card = nullptr;
    slots[slot].unknownCard.clear();
    updateHints();
}

void TeamSlots::clear() {
    for (size_t slot = 0; slot < count; ++slot) remove(slot);
}

void TeamSlots::swap(size_t first, size_t second) {
    std::swap(slots[first].card, slots[second].card);
    std::swap(slots[first].unknownCard, slots[second].unknownCard);
    for (size_t slot : {first, second}) {
        // The pointers have changed places, but `put` must still update the position and
        // `arrayID`. The card keeps its parent.
        if (CardSprite* card = slots[slot].card) put(card, slot);
    }
}

void TeamSlots::moveHome(CardSprite* card) {
    const auto slot = std::ranges::find(slots, card, [](const Slot& slot) { return slot.card.get(); });
    // A card that is in no slot keeps its position and only gets its normal z-order back.
    if (slot != slots.end()) card->setPosition(slot->place);
    card->setLocalZOrder(cardZ);
}
