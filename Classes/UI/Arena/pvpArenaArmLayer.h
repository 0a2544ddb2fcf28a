#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The draft of an arena run. In each of four turns, the player picks one of three cards, which joins the team
// on the left. Every pick is a request to the server, and the card flies to the team after the reply.
//
// When the reply arrives, `CGameData::arenaStep` already counts the next turn. This screen's `turn` follows
// when the card has reached the team.
class pvpArenaArmLayer : public UIBaseLayer {
public:
    static constexpr size_t turns = 4, offers = 3;

    static pvpArenaArmLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void backEnter(Ref* sender) override;
    void exitLayer(Callback callback) override;

private:
    using Cards = std::vector<RefPtr<CardSprite>>;

    void initCsb();
    void addBanner(Node* ground);
    void addTeam(Node* ground);
    void setListen();
    void getAllCard();                                       // creates the cards on offer in all turns
    void getNowCard();                                       // shows the cards that have been picked so far
    const Cards& offered() const;                            // the cards of the current turn
    int step() const { return static_cast<int>(turn) + 1; }  // the current turn, as the server counts them

    void deal();
    bool isDealing() const;
    Node* cardShow(CardSprite* card) const;  // creates the large face of a card
    void showTurn();
    void showBanner();

    void menuCallback(Ref* pickButton);
    void cardUpArmAndupdate(CardSprite* card);  // sends the pick
    void refused(Ref*);
    void cardAction(Ref*);
    bool isPickAccepted() const;
    void dissolveOffers();
    void removeFaces();
    void fly(CardSprite* card, Vec2 from);
    void land(CardSprite* card);

    void judgeHasOk();  // the draft is complete
    void exitToArm(Ref*);
    void exitCb(Ref*);
    void touchEnded(Vec2 place);
    void openCard(const CardSprite* card);

    WeakPtr<Node> banner;
    Vec2 bannerPlace, teamPlace;
    std::array<WeakPtr<Node>, offers> offerSlots;
    std::array<Vec2, offers> offerPlaces;
    std::array<WeakPtr<Node>, turns> teamSlots;
    std::vector<Cards> pool;
    std::array<RefPtr<CardSprite>, turns> team;        // the picked cards
    std::array<WeakPtr<Node>, offers> faces, buttons;  // of the cards on offer
    size_t turn = 0;                                   // counts from 0
    std::optional<size_t> picked;  // the index of the picked card, until it has reached the team
};
