#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/scene/Node.h"
#include "engine/ui/TableView.h"

// Helpers that nearly every screen needs. README.md in this folder shows how to use them.
//
// The helpers that take the name of a widget look for it below `root`. If there is no such widget, they log
// this and do nothing; if they return the widget, they return null.

// --- Layouts and widgets

Node* addLayout(Node* parent, const std::string& file, int z = 0);
Node* addMovingLayout(Node* parent, const std::string& file, int z = 0);  // and starts its animation
// Plays the animation of a layout, which is in the same file, from the given frame to its end.
Timeline* playLayout(Node* layout, const std::string& file, float from = 0, bool loop = true);

// Sets the click handler of a button or another widget. Unless `tag` is -1, it also sets the widget's tag.
Widget* bindClick(Node* root, const std::string& name, Callback handler, int tag = -1);
Widget* bindClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
// The same without the sound of a click.
Widget* bindQuietClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
void playClick();
void playSound(const std::string& file);  // in `AudioManager`'s folder, for example "common_click.mp3"
Widget* keepSize(Widget* button);         // stops a button from growing while it is pressed; null is allowed

// Adds a button without a picture. It covers `area`, in the coordinates of the parent.
Button* addInvisibleButton(Node* parent, Rect area, std::function<void(Ref*)> handler, int z = 0);

void openShop(ShopTab::Value tab);

// Sets the words of a text or the title of a button.
Node* setText(Node* root, const std::string& name, const std::string& words);
// Shrinks a text that is wider than `width`. Null is allowed.
void fitText(Node* text, float width);
void setShown(Node* root, const std::string& name, bool isShown);
void setPicture(Node* root, const std::string& name, const std::string& file);  // of an `ImageView`

// --- Skeletal animations

// How `playSpine` shows an animation.
struct SpineLook {
    std::optional<Vec2> place{};  // by default, the centre of the parent
    int z = 1000;
    float scale = 1;
    bool isLight = false;  // it brightens the pictures behind it instead of covering them
    bool loops = false;
    Vec2 anchor{0.5f, 0.5f};
};
// Adds an animation to the parent and plays it. If there is no parent, or no animation with this name,
// returns null.
Spine* playSpine(const std::string& name, Node* parent, const SpineLook& look = {});

// --- Pictures and words

// Returns the file name of a player's portrait: "zhujue_01.png" for "zhujue_0%d.png" and picture 0.
std::string portraitOfPlayer(const char* file, int picture);
// Returns the picture of a reward. For a card, this is the head of its hero.
std::string pictureOf(const itemMap& item);
std::string cardIdOf(int number);    // "12_card" for card 12
bool isCard(const std::string& id);  // true for the id of a card, false for that of an item
// Returns how many victories unlock a hero's skill. Empty for skills that need no victories.
std::string favourWords(int skill);
// Shows a reward in the widgets "Image_JL0" (picture), "Text_JL0" (quantity) and "Text_MC0" (name, optional).
// Layouts with several rewards continue with "Image_JL1" and so on; `place` is this number.
void showItem(Node* root, const itemMap& item, int place = 0);

// --- Lists

// Adds a list that grows to the right or downwards.
TableView* addList(Node* parent, TableViewDataSource* source, Rect area, ScrollDirection direction,
                   int z = 0);
// Returns a cell without content, reusing one that has scrolled out of view if possible.
TableViewCell* emptyCell(TableView* table);

// --- Pop-ups

// Blocks all touches below the node, including those that have already begun.
TouchListener* swallowTouches(Node* node);
// True if nothing else blocks the touches of this screen: no pop-up, and no request that waits for its reply.
bool isFree(const Node* screen);
// Plays the closing animation of a box and then calls `done`.
void closeBox(Node* box, std::function<void()> done);

// --- Guides
//
// A guide explains a screen to a new player. The server lists the guides that are not finished yet.

bool isGuideWaiting(const std::string& flag);  // the player has not finished it
bool isGuideRunning(const std::string& flag);  // not finished, and started with `bringGuide`
bool isGuided(const std::string& flag);        // this is the guide that currently leads the player
// Starts the guide's next step, because the player has done what it asked for.
void tellGuide(const std::string& flag);
// Call this before opening a guide's screen, so that the guide starts there. Without it, the player would
// explore the screen alone, and the guide would later explain things that the player has already done.
void bringGuide(const std::string& flag);

// --- Countdowns

struct Countdown {
    int days = 0, hours = 0, minutes = 0, seconds = 0;
};
Countdown splitCountdown(long seconds);  // treats negative values as 0
long secondsUntil(long moment);          // by the server's clock; never negative

// The keys of the texts for (days, hours, minutes), (hours, minutes), (minutes, seconds) and (seconds).
// If `days` is null, days are shown as hours.
struct CountdownKeys {
    const char *days, *hours, *minutes, *seconds;
};
std::string countdownWords(long seconds, const CountdownKeys& keys);
std::string clockWords(long seconds);  // "30:05:09"
