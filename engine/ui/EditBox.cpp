// A text field. It opens and closes the keyboard, and draws the text, the caret and the background. The text
// itself is edited by `TypedText`.
#include "engine/ui/EditBox.h"

#include <algorithm>
#include <climits>

#include "engine/draw/Quad.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

Label* makeLine(Color4B color) {
    Label* line = Label::create("", Label::defaultFont, 24);
    line->setTextColor(color);
    return line;
}

}  // namespace

EditBox* EditBox::create(Size size, const std::string& ground, std::optional<Margins> margins) {
    EditBox* box = make<EditBox>();
    loadFace(box->ground, ground, margins);
    box->setContentSize(size);
    if (margins) {
        box->leftMargin = std::max(box->leftMargin, margins->left);
        box->rightMargin = std::max(box->rightMargin, margins->right);
    }
    return box;
}

EditBox::EditBox() : line(makeLine({255, 255, 255, 255})), hint(makeLine({166, 166, 166, 255})) {
    setTouchEnabled(true);
}

void EditBox::setFont(const std::string& font, float points) {
    line->setFontName(font);
    line->setFontSize(points);
    updateLine();
}

void EditBox::setFontColor(Color4B color) {
    line->setTextColor(color);
}

void EditBox::setPlaceHolder(const std::string& value) {
    hint->setString(value);
}

void EditBox::setPlaceholderFont(const std::string& font, float points) {
    hint->setFontName(font);
    hint->setFontSize(points);
}

void EditBox::setPlaceholderFontColor(Color4B color) {
    hint->setTextColor(color);
}

// --- The keyboard

void EditBox::clicked(Touch* touch) {
    openKeyboard();
    Widget::clicked(touch);
}

void EditBox::openKeyboard() {
    if (isKeyboardOpen || !isRunning()) return;
    isKeyboardOpen = true;
    const auto type = [this](const std::string& characters) {
        const bool hasPressedEnter = typed.type(characters);
        updateLine();
        if (hasPressedEnter) finishTyping();
    };
    const auto compose = [this](const std::string& letters) {
        typed.compose(letters);
        updateLine();
    };
    Input::setTextReader(this, type, compose);
    finishOnTapOutside();
}

// Adds a node above everything else in the scene. It receives every touch first.
void EditBox::finishOnTapOutside() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene) return;
    tapWatcher = Node::create();
    auto* taps = TouchListener::create();
    taps->onTouchBegan = [box = WeakPtr<EditBox>(this)](Touch* touch, Event*) {
        if (box && !box->hit(touch->getLocation())) box->finishTyping();
        return false;
    };
    // Otherwise, `RecentTaps` would ignore a second tap near the first one, because this node is new.
    taps->isTappedAt = [](Vec2) { return false; };
    tapWatcher->addListener(taps);
    scene->addChild(tapWatcher, INT_MAX);
}

void EditBox::finishTyping() {
    const RefPtr<EditBox> alive(this);
    typed.finish();
    closeKeyboard();
    if (delegate) delegate->editBoxReturn(this);
}

void EditBox::closeKeyboard() {
    if (!isKeyboardOpen) return;
    isKeyboardOpen = false;
    Input::removeTextReader(this);
    typed.compose("");  // drops letters that were not accepted yet
    updateLine();
    if (tapWatcher) tapWatcher->removeFromParent();
}

void EditBox::onExit() {
    Widget::onExit();
    closeKeyboard();
}

// --- The text

void EditBox::setText(const std::string& value) {
    typed.set(value);
    updateLine();
}

void EditBox::suggest(const std::string& value) {
    typed.suggest(value);
    updateLine();
}

// --- Drawing

void EditBox::updateLine() {
    line->setString(typed.get());
    const float acceptedWidth = line->getContentSize().width;
    line->setString(typed.get() + typed.getComposedLetters());
    composedWidth = line->getContentSize().width - acceptedWidth;
}

void EditBox::visit(Renderer& renderer, const DrawState& parentState) {
    visitClipped(renderer, parentState);
}

void EditBox::draw(Renderer& renderer, const DrawState& own) {
    drawFace(ground, renderer, own);
    Label* shown = typed.get().empty() && !isKeyboardOpen ? hint : line;
    const Size boxSize = getContentSize();
    const Size textSize = shown->getContentSize();
    // If the text is too long for the box, shows its end while the keyboard is open, and its beginning
    // afterwards.
    const float xAtRightMargin = boxSize.width - rightMargin - textSize.width;
    const float x = isKeyboardOpen ? std::min(leftMargin, xAtRightMargin) : leftMargin;
    DrawState state = own;
    state.transform = own.transform * Affine{1, 0, 0, 1, x, (boxSize.height - textSize.height) / 2};
    shown->draw(renderer, state);
    if (isKeyboardOpen) drawCaret(renderer, own, x + textSize.width);
}

// Also underlines the letters that are still being composed.
void EditBox::drawCaret(Renderer& renderer, const DrawState& own, float textEnd) const {
    const float height = line->getFontSize();
    const float bottom = (getContentSize().height - height) / 2;
    const Rect caret(textEnd + 1, bottom, 2, height);
    const Rect underline(textEnd - composedWidth, bottom, composedWidth, 2);
    drawBox(renderer, own, caret, line->getTextColor());
    drawBox(renderer, own, underline, line->getTextColor());
}

}  // namespace engine
