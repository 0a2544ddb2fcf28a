#pragma once

#include <string>

#include "rules/Turn.h"

// All prices and rewards. Stamina.h contains the rules for stamina.

// Changes an amount of money or items. The result stays between 0 and two billion.
void addTo(int& purse, int amount);
// Refuses the request if the player cannot afford the price. The message names the currency.
void pay(int& purse, int price, const std::string& currency);
void payGold(Turn& turn, int price);
void payDiamonds(Turn& turn, int price);
void takeItem(Turn& turn, const std::string& item);

// Gives a reward: {exp, coin, heroSoul, invade_jeton, diamond, stamina, reputation, card [[id, n]], item
// [[id, n]]}. All members are optional.
void give(Turn& turn, const Json& award);
// Adds a reward to another one, so that both can be given and shown together.
void addAward(Json& sum, const Json& award);
// Returns a reward of one kind of card or item.
Json cardAward(const std::string& card, int copies = 1);
Json itemAward(const std::string& item, int count = 1);
// Returns a share of a reward, rounded down, without its cards and items.
Json partOf(const Json& award, double share);

// Returns an amount that depends on the player's level. `rule` contains the base and the increase per level.
int amountForLevel(const Json& rule, int level);

// Adds experience and raises the player's level if there is enough of it.
void giveExperience(Turn& turn, int experience);
void giveCard(Turn& turn, const std::string& card, int copies);
