#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The draft of an arena run. In each of four turns, the player picks one of three cards, which joins the team
// on the left. Every pick is a request to the server, and the card flies to the team after the reply.
class pvpArenaArmLayer : public UIBaseLayer {
public:
    static pvpArenaArmLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void backEnter(Ref* sender) override;

protected:
    float slidePanelsOut() override;

private:
    static constexpr int turnCount = 4, offerCount = 3;
    using Cards = std::vector<RefPtr<CardSprite>>;
    // One of the three places on the right, with the card that is on offer there.
    struct Offer {
        WeakPtr<Node> slot;
        Vec2 place;                 // of the slot, after it has slid in
        RefPtr<CardSprite> card{};  // null if this place is empty
        WeakPtr<Node> face{}, button{};
    };
    struct TeamMember {
        WeakPtr<Node> slot;
        RefPtr<CardSprite> card;  // null until the player has picked it
    };
    // The player can only touch the cards and leave the screen in the phase `Choosing`.
    enum class Phase {
        Choosing,
        Requesting,  // the server has not replied to the pick yet
        Joining,     // the picked card moves to the team
        Complete     // the team has four cards, and the screen closes
    };

    void initCsb();
    void addBanner(Node* ground);
    void addTeam(Node* ground);
    void setListen();
    void getAllCard();  // creates the cards on offer in all turns
    void getNowCard();  // shows the cards that have been picked so far
    static std::vector<std::string>& pickedIds();

    void deal();
    void showOffer(int index);
    bool isDealing() const;
    Node* cardShow(CardSprite* card) const;  // creates the large face of a card
    void showTurn();
    void showBanner();

    void menuCallback(Ref* pickButton);
    void cardUpArmAndupdate(CardSprite* card);  // sends the pick
    void refused(Ref*);
    void cardAction(Ref*);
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
    std::array<Offer, offerCount> offers;
    std::array<TeamMember, turnCount> team;
    std::vector<Cards> pool;  // indexed by turn
    int turn = 0;             // counts from 0; the server counts from 1
    Phase phase = Phase::Choosing;
    size_t picked = 0;  // the index of the last pick in `offers`
};
