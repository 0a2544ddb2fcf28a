#pragma once

#include <string>

#include "rules/Turn.h"

// Paying and being paid. Every price is taken and every award is given here.

// Adds to a purse, which neither falls below 0 nor runs over.
void fill(int& purse, int amount);
// Refuses when the purse holds less than the price.
void pay(int& purse, int price, const char* currency);
void payGold(Turn& turn, int price);
void payDiamonds(Turn& turn, int price);
void takeItem(Turn& turn, const std::string& item);

// Gives an award object: {exp, coin, heroSoul, invade_jeton, diamond, stamina, reputation, card [[id, n]],
// item [[id, n]]}, all optional.
void give(Turn& turn, const Json& award);
// Adds an award to another, so that both can be given and shown as one.
void addAward(Json& sum, const Json& award);
// A share of the award's numbers, rounded down; its cards and items are left out.
Json partOf(const Json& award, double share);

// An amount of the tables that grows with the player: [base, more for each level].
int byLevel(const Json& pair, int level);

void giveExperience(Turn& turn, int experience);
void giveCard(Turn& turn, const std::string& card, int copies);

int maximumStamina(const Tables& tables, int level);
// Adds the points that came back since the last look.
void recoverStamina(Player& player, const Tables& tables, Seconds now);
void spendStamina(Turn& turn, int points);
void giveStamina(Turn& turn, int points);
