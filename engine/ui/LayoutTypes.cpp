// The types of nodes in layout files. For each type there is a function that reads the members that only this
// type has. It returns a factory: a function that creates nodes with these values. To add a type, add such a
// function, and name it in `findReader`.
#include "engine/ui/LayoutTypes.h"

#include <algorithm>
#include <array>

#include "engine/draw/Sprite.h"
#include "engine/io/JsonFile.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

// --- Members that several types have

template <class Value, size_t N>
using Words = std::array<std::pair<const char*, Value>, N>;

// Reads a member whose value must be one of these words. If it is missing, the first word is used. Other
// values are reported.
template <class Value, size_t N>
Value readWord(JsonPart& part, const char* member, const Words<Value, N>& words) {
    const JsonValue value = part.value(member);
    // A missing member is normal and goes unreported, so the order of the words matters: the first
    // one is the default.
    if (!value) return words[0].second;
    const std::string text = value.text();
    for (const auto& [word, meaning] : words) {
        // The comparison is exact: "Left" does not match "left", so it is reported and replaced by
        // the first word.
        if (text == word) return meaning;
    }
    part.reportInvalid(member);
    return words[0].second;
}

// Keeps "not given" apart from every real color, so that a factory can skip the setter and leave
// the widget's own color in place.
std::optional<Color4B> readOptionalColor(JsonPart& part, const char* member) {
    if (!part.has(member)) return std::nullopt;
    return part.color(member);
}

std::optional<Margins> readMargins(JsonPart& part) {
    // The order is left, top, right, bottom: [10, 4, 12, 6] gives a left margin of 10 and a bottom
    // margin of 6. The indexing below relies on the list being either empty or four numbers long.
    auto sides = part.numbers("slice", 4, 4);
    if (sides.empty()) return std::nullopt;
    return Margins{.left = sides[0], .top = sides[1], .right = sides[2], .bottom = sides[3]};
}

// Shared by texts, button titles and text fields. Bitmap texts read the same member, but with a
// default of their own.
std::string readFont(JsonPart& part) {
    return part.text("font", Label::defaultFont);
}

float readFontSize(JsonPart& part) {
    // Sizes outside the range are moved to its nearest end without a report: 0 becomes 1, and 1000
    // becomes 400. Without the member, the size is 24.
    return std::clamp(part.number("px", 24), 1.0f, 400.0f);
}

std::optional<TextOutline> readOutline(JsonPart& part) {
    const auto numbers = part.numbers("outline", 4, 4);  // red, green, blue, width
    if (numbers.empty()) return std::nullopt;
    // With [255, 0, 0, 2], the first three numbers become the color and the 2 becomes the width.
    return TextOutline{.color = toColor(std::span(numbers).first(3)), .width = numbers[3]};
}

std::optional<TextShadow> readShadow(JsonPart& part) {
    const auto numbers = part.numbers("shadow", 5, 5);  // red, green, blue, x, y
    if (numbers.empty()) return std::nullopt;
    // With [0, 0, 0, 2, -3], the offset is x = 2 and y = -3.
    return TextShadow{.color = toColor(std::span(numbers).first(3)), .offset = {numbers[3], numbers[4]}};
}

// The members that describe the letters of texts and button titles.
struct Lettering {
    std::string font;
    float fontSize;
    std::optional<TextOutline> outline;

    // Reads everything at once, so a factory can capture the finished object and needs no JsonPart
    // when it creates nodes.
    explicit Lettering(JsonPart& part)
        : font(readFont(part)), fontSize(readFontSize(part)), outline(readOutline(part)) {}

    // A template, because it serves both the Text widget and the Label inside a button. Without an
    // outline, the label is left as it is.
    template <class T>
    void addOutlineTo(T* label) const {
        if (outline) label->enableOutline(outline->color, outline->width);
    }
};

// --- The types

NodeFactory readNode(JsonPart&) {
    // Nothing to read here: name, position, scale and the other common properties are set by
    // `applyPlan` in Layouts.cpp after the factory returns.
    return [](const LayoutNode&) { return Node::create(); };
}

NodeFactory readPanel(JsonPart& part) {
    // The captures are evaluated once, while the file is being read. The body runs again for each
    // node that is created, so it may use only the captured values and the LayoutNode, never
    // `part`. The other readers follow the same pattern.
    return [fill = readOptionalColor(part, "fill"), picture = part.text("picture"),
            margins = readMargins(part), clip = part.flag("clip")](const LayoutNode&) {
        Layout* panel = Layout::create();
        panel->setFill(fill);
        panel->setPicture(picture, margins);
        panel->setClippingEnabled(clip);
        return panel;
    };
}

NodeFactory readImage(JsonPart& part) {
    return [picture = part.text("picture"), margins = readMargins(part)](const LayoutNode& node) {
        ImageView* image = ImageView::create(picture);
        image->setMargins(margins);
        // The flip has to happen here, because `applyPlan` gives a negative scale only to flipped
        // nodes that are neither an ImageView nor a Sprite.
        image->setFlippedX(node.isFlipped);
        return image;
    };
}

NodeFactory readSprite(JsonPart& part) {
    return [picture = part.text("picture")](const LayoutNode& node) {
        // A sprite without a picture is allowed, and no file is looked up for it. `applyPlan`
        // ignores the size in the layout for sprites.
        Sprite* sprite = picture.empty() ? Sprite::create() : Sprite::create(picture);
        sprite->setFlippedX(node.isFlipped);
        return sprite;
    };
}

NodeFactory readText(JsonPart& part) {
    // "center" comes first in both tables because the first word is the default.
    static constexpr Words<TextAlign, 3> horizontalWords{
        {{"center", TextAlign::Center}, {"left", TextAlign::Left}, {"right", TextAlign::Right}}};
    static constexpr Words<TextVAlign, 3> verticalWords{
        {{"center", TextVAlign::Center}, {"top", TextVAlign::Top}, {"bottom", TextVAlign::Bottom}}};
    return [text = part.text("text"), letters = Lettering(part),
            align = readWord(part, "align", horizontalWords),
            valign = readWord(part, "valign", verticalWords), shadow = readShadow(part)](const LayoutNode&) {
        Text* widget = Text::create(text, letters.font, letters.fontSize);
        letters.addOutlineTo(widget);
        if (shadow) widget->enableShadow(shadow->color, shadow->offset);
        widget->setTextHorizontalAlignment(align);
        widget->setTextVerticalAlignment(valign);
        return widget;
    };
}

NodeFactory readBitmapText(JsonPart& part) {
    return [text = part.text("text"), font = part.text("font", BitmapLabel::defaultFont)](const LayoutNode&) {
        return BitmapText::create(text, font);
    };
}

NodeFactory readButton(JsonPart& part) {
    // Buttons zoom when pressed unless the file turns this off.
    return [picture = part.text("picture"), pressed = part.text("pressed"), disabled = part.text("disabled"),
            margins = readMargins(part), zoom = part.flag("zoom", true), text = part.text("text"),
            letters = Lettering(part), color = readOptionalColor(part, "textColor")](const LayoutNode&) {
        Button* button = Button::create(picture, pressed, disabled);
        button->setMargins(margins);
        button->setPressedActionEnabled(zoom);
        Label* title = button->getTitle();  // created even without a text, because the game may set one later
        title->setFontName(letters.font);
        title->setFontSize(letters.fontSize);
        letters.addOutlineTo(title);
        // Without "textColor", the title keeps the color that the button gave it.
        if (color) title->setTextColor(*color);
        title->setString(text);
        return button;
    };
}

NodeFactory readLoadingBar(JsonPart& part) {
    static constexpr Words<bool, 2> sides{{{"left", false}, {"right", true}}};
    // A bar without "percent" is full, unlike one from `LoadingBar::create`, whose default is 0.
    // Values outside 0 to 100 are limited by `LoadingBar::setPercent`.
    return [picture = part.text("picture"), percent = part.number("percent", 100),
            fromRight = readWord(part, "from", sides)](const LayoutNode&) {
        LoadingBar* bar = LoadingBar::create(picture, percent);
        bar->setFromRight(fromRight);
        return bar;
    };
}

NodeFactory readCheckBox(JsonPart& part) {
    return [picture = part.text("picture"), mark = part.text("mark"), pressed = part.text("pressed"),
            disabled = part.text("disabled"), markDisabled = part.text("markDisabled"),
            selected = part.flag("selected")](const LayoutNode&) {
        // All five arguments are strings, so the compiler would not notice a swap. Here `pressed`
        // comes before `mark`, unlike in the capture list.
        CheckBox* box = CheckBox::create(picture, pressed, mark, disabled, markDisabled);
        box->setSelected(selected);
        return box;
    };
}

NodeFactory readTextField(JsonPart& part) {
    return [hint = part.text("hint"), limit = part.integer("limit"), numeric = part.flag("numeric"),
            picture = part.text("picture"), margins = readMargins(part), font = readFont(part),
            fontSize = readFontSize(part), color = readOptionalColor(part, "textColor"),
            hintColor = readOptionalColor(part, "hintColor")](const LayoutNode& node) {
        // The box needs its size on creation, before `applyPlan` runs. Without a size in the
        // layout, it starts with a default Size.
        EditBox* box = EditBox::create(node.size.value_or(Size()), picture, margins);
        box->setFont(font, fontSize);
        // The hint shares the font and size of the typed text; only its color can differ.
        box->setPlaceholderFont(font, fontSize);
        box->setPlaceHolder(hint);
        if (color) box->setFontColor(*color);
        if (hintColor) box->setPlaceholderFontColor(*hintColor);
        box->setMaxLength(limit);  // 0: any length
        box->setNumeric(numeric);
        return box;
    };
}

NodeFactory readScrollView(JsonPart& part) {
    static constexpr Words<ScrollDirection, 2> directions{
        {{"vertical", ScrollDirection::Vertical}, {"horizontal", ScrollDirection::Horizontal}}};
    auto inner = part.numbers("inner", 2, 2);
    return [inner, direction = readWord(part, "direction", directions)](const LayoutNode& node) {
        Size view = node.size.value_or(Size());
        ScrollView* scroll = ScrollView::create(view);
        // By default, scroll views ignore their anchors. In layouts, they are positioned like all other
        // nodes.
        scroll->ignoreAnchor(false);
        // This is only the default: `applyPlan` replaces it if the layout gives an anchor.
        scroll->setAnchorPoint({});
        scroll->setDirection(direction);
        // Without "inner", the scrolled area is as large as the view. With a view of 300 x 200 and
        // [300, 800], it is 300 x 800.
        scroll->setInnerSize(inner.empty() ? view : Size(inner[0], inner[1]));
        // Must follow `setInnerSize`, because the position of the top depends on the inner height.
        scroll->scrollToTop();
        return scroll;
    };
}

using FactoryReader = NodeFactory (*)(JsonPart&);

FactoryReader findReader(const std::string& type) {
    // Built on the first call and then reused. The names must match exactly, including the spaces.
    static const std::unordered_map<std::string, FactoryReader> readers{
        {"node", readNode},
        {"panel", readPanel},
        {"image", readImage},
        {"sprite", readSprite},
        {"text", readText},
        {"bitmap text", readBitmapText},
        {"button", readButton},
        {"loading bar", readLoadingBar},
        {"check box", readCheckBox},
        {"text field", readTextField},
        {"scroll view", readScrollView},
    };
    const auto found = readers.find(type);
    return found == readers.end() ? nullptr : found->second;
}

}  // namespace

NodeFactory readFactory(const std::string& type, JsonPart& part) {
    if (const FactoryReader read = findReader(type)) return read(part);
    part.reportInvalid("type");
    // The result must not be an empty function, because `LayoutNode::isNestedLayout` takes an
    // empty factory for a nested layout. As a plain node, it can still hold its children.
    return readNode(part);
}

}  // namespace engine
