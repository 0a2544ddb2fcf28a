#include "engine/ui/CheckBox.h"

namespace engine {

CheckBox* CheckBox::create(const std::string& ground, const std::string& mark) {
    return create(ground, "", mark, "", "");
}

CheckBox* CheckBox::create(const std::string& ground, const std::string& pressed, const std::string& mark,
                           const std::string& disabled, const std::string& markDisabled) {
    CheckBox* box = make<CheckBox>();
    const std::string* pictures[Count] = {&ground, &pressed, &mark, &disabled, &markDisabled};
    for (size_t i = 0; i < Count; ++i) loadFace(box->faces[i], *pictures[i], std::nullopt);
    NineSlice* measure = box->faces[Ground] ? box->faces[Ground] : box->faces[Mark];
    if (measure) box->takeContentSize(measure->getFrame()->getSize());
    return box;
}

CheckBox::CheckBox() {
    setTouchEnabled(true);
}

void CheckBox::clicked(Touch* touch) {
    selected = !selected;
    if (Click handler = changed) handler(this);
    if (isRunning()) Widget::clicked(touch);
}

void CheckBox::draw(Renderer& renderer, const DrawState& own) {
    auto show = [&](Look ordinary, Look disabled) {
        bool other = looksDisabled() && faces[disabled];
        drawFace(other ? faces[disabled] : faces[ordinary], renderer, own, !other);
    };
    show(down && faces[Pressed] ? Pressed : Ground, Disabled);
    if (selected) show(Mark, MarkDisabled);
}

}  // namespace engine
