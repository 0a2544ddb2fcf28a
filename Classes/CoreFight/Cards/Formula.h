#pragma once

#include "Forward.h"

// Damage. Normal damage goes through the armour to the hit points, true damage takes hit points only,
// armour-breaking damage (PoJia) armour only. A divine shield takes one whole hit; every hit breaks ice.
//
// With an attacker the amount is his attack (F) or magic (M); of a range, a random number in it that both
// devices of a duel share.
class Formula {
public:
    static Formula* getInstance();

    void hurt_normalF(int amount, CardSprite* target);
    void hurt_trueF(int amount, CardSprite* target);
    void hurt_PoJiaF(int amount, CardSprite* target);

    void hurt_normalF(CardSprite* attacker, CardSprite* target, int extra);
    void hurt_trueF(CardSprite* attacker, CardSprite* target);
    void hurt_PoJiaF(CardSprite* attacker, CardSprite* target);
    void hurt_normalM(CardSprite* attacker, CardSprite* target);
    void hurt_trueM(CardSprite* attacker, CardSprite* target);
    void hurt_PoJiaM(CardSprite* attacker, CardSprite* target);

    void hurt_normalF(int low, int high, CardSprite* target);
    void hurt_trueF(int low, int high, CardSprite* target);
    void hurt_PoJiaF(int low, int high, CardSprite* target);
    void hurt_normalM(int low, int high, CardSprite* target) { hurt_normalF(low, high, target); }
    void hurt_trueM(int low, int high, CardSprite* target) { hurt_trueF(low, high, target); }
    void hurt_PoJiaM(int low, int high, CardSprite* target) { hurt_PoJiaF(low, high, target); }
};
