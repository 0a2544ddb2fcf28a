#pragma once

#include "UI/HelpUILayer/BoxLayer.h"

// The message box. Its type chooses the layout and the buttons: a tip has none and goes by itself, and
// `OkThatStays` leaves it to its callback to take the box away.
class TIPLayer : public BoxLayer {
public:
    enum Type { Tip, CancelAndOk, Ok, OkThatStays, BuyStamina, NoDiamonds, Update };

    static TIPLayer* create(const std::string& text, int type);
    using Layer::init;
    bool init(const std::string& text, int type);

    void setTextInfo(float megabytes);  // the size of the update

private:
    void showWords(const std::string& text);
    void showStaminaOffer();
    void layStripUnder(const std::string& text);

    int m_tipType = Tip;
    WeakPtr<Text> m_priceText;
};
