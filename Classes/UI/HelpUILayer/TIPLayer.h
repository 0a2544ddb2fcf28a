#pragma once

#include "UI/HelpUILayer/BoxLayer.h"

// The message box. Its type determines the layout and the buttons. A `Tip` has no buttons and disappears
// automatically. With `OkThatStays`, the callback has to remove the box. `BuyStamina` and `NoDiamonds` have
// their own texts.
class TIPLayer : public BoxLayer {
public:
    enum Type { Tip, CancelAndOk, Ok, OkThatStays, BuyStamina, NoDiamonds, Update };

    static TIPLayer* create(const std::string& text, int type);
    using Layer::init;
    bool init(const std::string& text, int type);

    void setTextInfo(float megabytes);  // shows the size of the update

private:
    void disappearAfterReading(const std::string& text);
    void showWords(const std::string& text);
    void showStaminaOffer();
    void showDiamondOffer();
    void showDownload();
    void addBackground(const std::string& text);

    int m_tipType = Tip;
    WeakPtr<Text> m_priceText;  // despite its name, shows the size of an update; null in all other boxes
};
