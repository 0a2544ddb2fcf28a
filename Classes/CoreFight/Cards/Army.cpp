/*
 * Answers questions about the cards of one side and looks after the references that the list
 * holds. The queries search, compare or add up `cards`, or a selection passed in, and change
 * nothing. The list stores plain pointers, so references are counted by hand: `setCards` retains
 * the new cards and then calls `releaseCardspriteArray`, which the destructor uses too, to hand
 * the old ones to the game state.
 */
#include "CoreFight/Cards/Army.h"

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"

namespace {

int strength(CardSprite* card) {
    return card->getCurrentHp(true) + card->getCurrentArror(true);
}

template <class Amount>
int sum(const std::vector<CardSprite*>& cards, Amount amount) {
    int whole = 0;
    for (CardSprite* card : cards) whole += amount(card);
    return whole;
}

}  // namespace

Army::~Army() {
    releaseCardspriteArray();
}

CardSprite* Army::getStrongest(const std::vector<CardSprite*>& among) {
    auto best = std::max_element(among.begin(), among.end(),
                                 [](CardSprite* a, CardSprite* b) { return strength(a) < strength(b); });
    return best == among.end() ? nullptr : *best;
}

CardSprite* Army::getWeakest(const std::vector<CardSprite*>& among) {
    auto best = std::min_element(among.begin(), among.end(),
                                 [](CardSprite* a, CardSprite* b) { return strength(a) < strength(b); });
    return best == among.end() ? nullptr : *best;
}

CardSprite* Army::getTargetArrayID(int id, const std::vector<CardSprite*>& among) {
    // Compares `arrayID`, not the position in the list, which shifts when a card is removed.
    auto found =
        std::find_if(among.begin(), among.end(), [id](CardSprite* card) { return card->arrayID == id; });
    return found == among.end() ? nullptr : *found;
}

bool Army::ISAmryCard(const CardSprite* card) {
    return std::find(cards.begin(), cards.end(), card) != cards.end();
}

int Army::getAttack() {
    return sum(cards, [](CardSprite* card) { return card->getCurrentAttack(true); });
}
int Army::getArror() {
    return sum(cards, [](CardSprite* card) { return card->getCurrentArror(true); });
}
int Army::getHp() {
    return sum(cards, [](CardSprite* card) { return card->getCurrentHp(true); });
}
int Army::getMp() {
    return sum(cards, [](CardSprite* card) { return card->mp; });
}

void Army::updateALLCardUI() {
    for (CardSprite* card : cards) card->updateCardDataUI();
}

void Army::updateALLCardColor() {
    updateALLCardUI();
}

// The caller takes over the army's reference to the card.
bool Army::removeTargetCard(CardSprite* card) {
    auto found = std::find(cards.begin(), cards.end(), card);
    if (found == cards.end()) return false;
    cards.erase(found);
    return true;
}

void Army::setCards(const std::vector<CardSprite*>& newCards) {
    // The new references come first. A card in both lists also enters `releaseCardList`, and this
    // extra reference keeps it alive once that list lets go.
    for (CardSprite* card : newCards) card->retain();
    releaseCardspriteArray();
    cards = newCards;
}

void Army::releaseCardspriteArray() {
    std::vector<CardSprite*> leaving;
    // Empties the army first, so code reached from the loop no longer finds the leaving cards in
    // `cards`.
    leaving.swap(cards);
    auto& released = CGameData::getInstance()->releaseCardList;
    for (CardSprite* card : leaving) {
        // Has to precede `release`, because the army's reference may be the last one.
        released.pushBack(card);
        card->release();  // `releaseCardList` owns it now
    }
}

void Army::setLock(bool on) {
    lock = on;
    // A card that joins later keeps its own flag until the next call.
    for (CardSprite* card : cards) card->isLock = on;
}

std::vector<WeakPtr<CardSprite>> cardsOf(const Army* army) {
    if (!army) return {};
    return {army->cards.begin(), army->cards.end()};
}
