#include "UI/HelpUILayer/NovatioNecessariaLayer.h"

#include "UI/ScreenTools.h"

NovatioNecessariaLayer* NovatioNecessariaLayer::create(Callback callback) {
    return make<NovatioNecessariaLayer>(callback);
}

bool NovatioNecessariaLayer::init(Callback callback) {
    if (!Layer::init()) return false;
    m_callback = callback;
    Node* panel = find(addLayout(this, "gengxintishi.csb", 100), "Panel_CARD");
    setText(panel, "Text_1", textOf("key564"));   // "A new version awaits"
    setText(panel, "Text_DJ", textOf("key565"));  // "Your game needs an update."
    setText(panel, "Text_17", textOf("key566"));  // "Install it to rejoin the battle."
    bindClick(panel, "btn_GM", {this, &NovatioNecessariaLayer::clickMenu});
    swallowTouches(this);
    return true;
}

void NovatioNecessariaLayer::clickMenu(Ref*) {
    m_callback(this);
}
