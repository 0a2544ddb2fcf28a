#pragma once

#include "Forward.h"

// Damages cards. Normal damage reduces the armour first and then the hit points. True damage ignores armour,
// and armour-breaking damage (PoJia) reduces nothing else. A divine shield absorbs one whole hit, and every
// hit breaks ice.
//
// The amount is given, or it is the attacker's attack (F) or magic (M), or a random number from `low` to
// `high`. In a duel, both devices use the same random numbers.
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
