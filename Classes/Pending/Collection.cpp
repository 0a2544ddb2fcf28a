#include "Pending/PlainPopup.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"

Cardmoreinfolayer* Cardmoreinfolayer::create(int number, int, Callback callback) {
    auto* popup = plainPopup<Cardmoreinfolayer>("A card");
    popup->cardNumber = number;
    popup->ADDUITarget(callback);
    return popup;
}

Handbook* Handbook::create(int, Callback callback) {
    auto* popup = plainPopup<Handbook>("Handbook");
    popup->ADDUITarget(callback);
    return popup;
}
