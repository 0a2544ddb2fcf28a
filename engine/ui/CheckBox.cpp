/*
 * Draws a box in up to two layers, a background and, while it is selected, a mark. A click
 * switches the selection before it calls the handler.
 */
#include "engine/ui/CheckBox.h"

namespace engine {

CheckBox* CheckBox::create(const std::string& background, const std::string& mark) {
    return create(background, "", mark, "", "");
}

CheckBox* CheckBox::create(const std::string& background, const std::string& pressed, const std::string& mark,
                           const std::string& disabled, const std::string& markDisabled) {
    CheckBox* box = make<CheckBox>();
    // Must have the order of `Look`, because the index selects the face.
    const std::string* pictures[Count] = {&background, &pressed, &mark, &disabled, &markDisabled};
    for (size_t i = 0; i < Count; ++i) loadFace(box->faces[i], *pictures[i], std::nullopt);
    NineSlice* face = box->faces[Background] ? box->faces[Background] : box->faces[Mark];
    if (face) box->setNaturalSize(face->getFrame()->getSize());
    return box;
}

CheckBox::CheckBox() {
    setTouchEnabled(true);
}

void CheckBox::clicked(Touch* touch) {
    selected = !selected;
    // Calls a copy, so the handler can replace `changed` while it runs. If it takes the box out of
    // the scene, the click ends here.
    if (Click handler = changed) handler(this);
    if (isRunning()) Widget::clicked(touch);
}

void CheckBox::draw(Renderer& renderer, const DrawState& own) {
    // Each layer falls back on its own: without a disabled mark, the normal mark is drawn over the
    // disabled background.
    auto drawLook = [&](Look normal, Look disabled) {
        if (looksDisabled() && faces[disabled]) {
            drawFace(faces[disabled], renderer, own, Greying::Off);
        } else {
            drawFace(faces[normal], renderer, own);
        }
    };
    drawLook(isPressed && faces[Pressed] ? Pressed : Background, Disabled);
    if (selected) drawLook(Mark, MarkDisabled);
}

}  // namespace engine
