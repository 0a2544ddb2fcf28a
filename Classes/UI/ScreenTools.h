#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/scene/Node.h"
#include "engine/ui/TableView.h"

// What nearly every screen does, written once. See README.md beside it for how they fit together.

// Loads a layout and adds it to the screen.
Node* addLayout(Node* parent, const std::string& file, int z = 0);
// Lets it move as its file says, from a frame to the end.
Timeline* playLayout(Node* layout, const std::string& file, float from = 0, bool loop = true);

// Finds a button (or any widget) and gives it its click, which sounds. The tag stays as the layout has it
// unless one is given. Null, and reported, when there is no such widget.
Widget* bindClick(Node* root, const std::string& name, Callback handler, int tag = -1);
Widget* bindClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
Widget* bindQuietClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
void playClick();
Widget* keepSize(Widget* button);  // under the finger, too; may be null

void openShop(ShopTab::Value tab);

// Put into a text widget, or the title of a button. Null when there is neither of that name.
Node* setText(Node* root, const std::string& name, const std::string& words);

// What is wider than its room gets smaller. Null is allowed.
void fitText(Node* text, float room);

// Nothing happens where there is no widget of that name; that is reported.
void setShown(Node* root, const std::string& name, bool isShown);
void setPicture(Node* root, const std::string& name, const std::string& file);  // of an `ImageView`

// A player's portrait, by his number, which may be any: "zhujue_0%d.png" is the large one.
std::string portraitOfPlayer(const char* file, int picture);

// The picture of an award: of a card its hero's head.
std::string pictureOf(const itemMap& item);
// What a hero's skill waits for; 1 to 3 are those of favour.
std::string favourWords(int skill);
// An award, in the widgets that a layout has for it: picture "Image_JL0", number "Text_JL0" and, where there
// is one, name "Text_MC0". Layouts with room for several count on from there.
void showItem(Node* root, const itemMap& item, int place = 0);

// A list that fills its area cell by cell, to the right or from the top down.
TableView* addList(Node* parent, TableViewDataSource* source, Rect area, ScrollDirection direction,
                   int z = 0);
// A cell to be filled: one that has left the view, or a new one.
TableViewCell* emptyCell(TableView* table);

// Takes every touch on the node: nothing below gets one, nor keeps that of a finger which lies there.
TouchListener* swallowTouches(Node* node);
// Whether nobody else does so now, neither a pop-up nor a request under way.
bool isFree(const Node* screen);

// How a box closes: it swells, fades, and then calls back.
void closeBox(Node* box, std::function<void()> done);

// Whether the guide of this name still waits or runs; and, if so, the word to it that the player did his
// part.
bool isGuideWaiting(const std::string& flag);
bool isGuideRunning(const std::string& flag);  // the hub has led to its screens: only then they hold still
bool isGuided(const std::string& flag);        // it leads the player now
void tellGuide(const std::string& flag);
// Before a screen is opened: its guide comes along, if it waits. Else the player does by himself what the hub
// will lead him to, and the guide finds nothing left to do.
void bringGuide(const std::string& flag);

// Seconds as a player counts them.
struct Countdown {
    int days = 0, hours = 0, minutes = 0, seconds = 0;
};
Countdown splitCountdown(long seconds);  // below 0 counts as 0
long secondsUntil(long moment);          // by the server's clock; never below 0

// The same in a screen's own words: keys of texts for (days, hours, minutes), (hours, minutes), (minutes,
// seconds) and (seconds). Without one for days they count as hours.
struct CountdownKeys {
    const char *days, *hours, *minutes, *seconds;
};
std::string countdownWords(long seconds, const CountdownKeys& keys);
std::string clockWords(long seconds);  // "30:05:09"
