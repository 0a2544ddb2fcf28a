#include "engine/ui/LayoutFile.h"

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

using Creator = std::function<Node*(const LayoutNode&)>;

// Reads a member whose value must be one of these words. If it is missing, the first word is used. Other
// values are reported.
template <class Value, size_t N>
Value readWord(JsonPart& part, const char* member,
               const std::array<std::pair<const char*, Value>, N>& words) {
    if (!part.has(member)) return words[0].second;
    std::string text = part.text(member);
    for (const auto& [name, value] : words) {
        if (text == name) return value;
    }
    part.reportInvalid(member);
    return words[0].second;
}

std::optional<Color4B> readOptionalColor(JsonPart& part, const char* member) {
    if (!part.has(member)) return std::nullopt;
    return part.color(member);
}

std::optional<Margins> readMargins(JsonPart& part) {
    auto sides = part.numbers("slice", 4, 4);
    if (sides.empty()) return std::nullopt;
    return Margins{.left = sides[0], .top = sides[1], .right = sides[2], .bottom = sides[3]};
}

std::string readFont(JsonPart& part) {
    return part.text("font", Label::defaultFont);
}

float readFontSize(JsonPart& part) {
    return std::clamp(part.number("px", 24), 1.0f, 400.0f);
}

// The members that describe the letters of texts and button titles.
struct Lettering {
    std::string font;
    float fontSize;
    std::vector<float> outline;  // red, green, blue, width

    explicit Lettering(JsonPart& part)
        : font(readFont(part)), fontSize(readFontSize(part)), outline(part.numbers("outline", 4, 4)) {}

    template <class T>
    void addOutlineTo(T* label) const {
        if (!outline.empty()) label->enableOutline(toColor(std::span(outline).first(3)), outline[3]);
    }
};

// --- The types of nodes. Each of these functions reads the members that only its type has, and returns a
// function that creates nodes with these values.

Creator readNode(JsonPart&) {
    return [](const LayoutNode&) { return Node::create(); };
}

Creator readPanel(JsonPart& part) {
    return [fill = readOptionalColor(part, "fill"), picture = part.text("picture"),
            margins = readMargins(part), clip = part.flag("clip")](const LayoutNode&) {
        Layout* panel = Layout::create();
        panel->setFill(fill);
        panel->setPicture(picture, margins);
        panel->setClippingEnabled(clip);
        return panel;
    };
}

Creator readImage(JsonPart& part) {
    return [picture = part.text("picture"), margins = readMargins(part)](const LayoutNode& node) {
        ImageView* image = ImageView::create(picture);
        if (margins) image->setMargins(margins);
        if (node.isFlipped) image->setFlippedX(true);
        return image;
    };
}

Creator readSprite(JsonPart& part) {
    return [picture = part.text("picture")](const LayoutNode& node) {
        Sprite* sprite = picture.empty() ? Sprite::create() : Sprite::create(picture);
        sprite->setFlippedX(node.isFlipped);
        return sprite;
    };
}

Creator readText(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, TextAlign>, 3> across{
        {{"center", TextAlign::Center}, {"left", TextAlign::Left}, {"right", TextAlign::Right}}};
    static constexpr std::array<std::pair<const char*, TextVAlign>, 3> up{
        {{"center", TextVAlign::Center}, {"top", TextVAlign::Top}, {"bottom", TextVAlign::Bottom}}};
    const std::vector<float> shadow = part.numbers("shadow", 5, 5);  // red, green, blue, x, y
    return [text = part.text("text"), letters = Lettering(part), align = readWord(part, "align", across),
            valign = readWord(part, "valign", up), shadow](const LayoutNode&) {
        Text* widget = Text::create(text, letters.font, letters.fontSize);
        letters.addOutlineTo(widget);
        if (!shadow.empty()) {
            widget->enableShadow(toColor(std::span(shadow).first(3)), {shadow[3], shadow[4]});
        }
        widget->setTextHorizontalAlignment(align);
        widget->setTextVerticalAlignment(valign);
        return widget;
    };
}

Creator readBitmapText(JsonPart& part) {
    return [text = part.text("text"), font = part.text("font", BitmapLabel::defaultFont)](const LayoutNode&) {
        return BitmapText::create(text, font);
    };
}

Creator readButton(JsonPart& part) {
    return [picture = part.text("picture"), pressed = part.text("pressed"), disabled = part.text("disabled"),
            margins = readMargins(part), zoom = part.flag("zoom", true), text = part.text("text"),
            letters = Lettering(part), color = readOptionalColor(part, "textColor")](const LayoutNode&) {
        Button* button = Button::create(picture, pressed, disabled);
        if (margins) button->setMargins(margins);
        button->setPressedActionEnabled(zoom);
        Label* title = button->getTitle();  // the game may set its text later
        title->setFontName(letters.font);
        title->setFontSize(letters.fontSize);
        letters.addOutlineTo(title);
        if (color) title->setTextColor(*color);
        title->setString(text);
        return button;
    };
}

Creator readLoadingBar(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, bool>, 2> ends{{{"left", false}, {"right", true}}};
    return [picture = part.text("picture"), percent = part.number("percent", 100),
            fromRight = readWord(part, "from", ends)](const LayoutNode&) {
        LoadingBar* bar = LoadingBar::create(picture, percent);
        bar->setFromRight(fromRight);
        return bar;
    };
}

Creator readCheckBox(JsonPart& part) {
    return [picture = part.text("picture"), mark = part.text("mark"), pressed = part.text("pressed"),
            disabled = part.text("disabled"), markDisabled = part.text("markDisabled"),
            selected = part.flag("selected")](const LayoutNode&) {
        CheckBox* box = CheckBox::create(picture, pressed, mark, disabled, markDisabled);
        box->setSelected(selected);
        return box;
    };
}

Creator readTextField(JsonPart& part) {
    return [hint = part.text("hint"), limit = part.integer("limit"), numeric = part.flag("numeric"),
            picture = part.text("picture"), margins = readMargins(part), font = readFont(part),
            fontSize = readFontSize(part), color = readOptionalColor(part, "textColor"),
            hintColor = readOptionalColor(part, "hintColor")](const LayoutNode& node) {
        EditBox* box = EditBox::create(node.size.value_or(Size()), picture, margins);
        box->setFont(font, fontSize);
        box->setPlaceholderFont(font, fontSize);
        box->setPlaceHolder(hint);
        if (color) box->setFontColor(*color);
        if (hintColor) box->setPlaceholderFontColor(*hintColor);
        box->setMaxLength(limit);
        box->setNumeric(numeric);
        return box;
    };
}

Creator readScrollView(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, ScrollDirection>, 2> ways{
        {{"vertical", ScrollDirection::Vertical}, {"horizontal", ScrollDirection::Horizontal}}};
    auto inner = part.numbers("inner", 2, 2);
    return [inner, direction = readWord(part, "direction", ways)](const LayoutNode& node) {
        Size view = node.size.value_or(Size());
        ScrollView* scroll = ScrollView::create(view);
        scroll->ignoreAnchor(
            false);  // in layouts, scroll views are positioned by their anchors, like other nodes
        scroll->setAnchorPoint({});
        scroll->setDirection(direction);
        scroll->setInnerSize(inner.empty() ? view : Size(inner[0], inner[1]));
        scroll->scrollToTop();
        return scroll;
    };
}

const std::unordered_map<std::string, Creator (*)(JsonPart&)>& readersByType() {
    static const auto* all = new std::unordered_map<std::string, Creator (*)(JsonPart&)>{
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
    return *all;
}

// Reads the nodes of a file and counts how many nodes have each name.
class NodeReader {
public:
    explicit NodeReader(const JsonFile& file) : file(file) {}

    std::vector<LayoutNode> readAll(JsonPart& part) {
        std::vector<LayoutNode> nodes;
        std::vector<JsonPart> parts = part.parts("nodes");
        nodes.reserve(parts.size());
        for (JsonPart& child : parts) nodes.push_back(read(child));
        return nodes;
    }

    std::unordered_map<std::string, int> nameCounts;
    bool isComplete = true;  // false if a required member is missing

private:
    LayoutNode read(JsonPart& part) {
        LayoutNode node;
        node.name = part.text("name");
        ++nameCounts[node.name];
        node.tag = part.integer("tag", -1);
        node.position = part.point("at");
        if (auto anchor = part.numbers("anchor", 2, 2); !anchor.empty()) node.anchor = {anchor[0], anchor[1]};
        if (auto size = part.numbers("size", 2, 2); !size.empty()) node.size = {size[0], size[1]};
        node.scale = readScale(part);
        node.degrees = part.number("turn");
        node.opacity = part.integer("opacity", 255);
        Color4B color = part.color("color");
        node.color = {color.r, color.g, color.b};
        node.z = part.integer("z");
        node.isVisible = part.flag("visible", true);
        node.isFlipped = part.flag("flip");
        if (part.has("touch")) node.isTouchEnabled = part.flag("touch");
        node.swallowsTouches = part.flag("swallow", true);
        readType(part, node);
        node.children = readAll(part);
        return node;
    }

    void readType(JsonPart& part, LayoutNode& node) {
        std::string type = part.text("type", "node");
        if (type == "layout") {
            node.file = part.text("file");
            if (!node.file.empty()) return;
            file.report("missing member", "file", node.name);
            isComplete = false;
        }
        auto reader = readersByType().find(type);
        if (reader == readersByType().end()) {
            part.reportInvalid("type");
            reader = readersByType().find("node");
        }
        node.create = reader->second(part);
    }

    const JsonFile& file;
};

void readTimeline(JsonPart& top, const JsonFile& file, const NodeReader& reader, LayoutFile& layout) {
    JsonPart tracks = top.part("tracks");
    for (const std::string& name : tracks.names()) {
        const auto count = reader.nameCounts.find(name);
        if (count == reader.nameCounts.end()) {
            file.report("track without a node", name);
        } else if (count->second > 1) {
            file.report("track of several nodes", name);
        }
        Tracks moves = Tracks::read(tracks.part(name));
        layout.lastFrame = std::max(layout.lastFrame, moves.lastFrame());
        layout.tracks.emplace(name, std::move(moves));
    }
    layout.lastFrame = std::max(0.0f, top.number("length", layout.lastFrame));

    JsonPart ranges = top.part("ranges");
    for (const std::string& name : ranges.names()) {
        auto ends = ranges.numbers(name, 2, 2);
        if (!ends.empty()) layout.ranges[name] = {ends[0], ends[1]};
    }
}

}  // namespace

std::shared_ptr<const LayoutFile> LayoutFile::read(const std::string& name) {
    auto file = JsonFile::read(name, "layout");
    if (!file) return nullptr;
    auto layout = std::make_shared<LayoutFile>();
    layout->name = name;
    JsonPart top = file->top();
    layout->size = top.size("size");
    NodeReader reader(*file);
    layout->nodes = reader.readAll(top);
    readTimeline(top, *file, reader, *layout);
    return reader.isComplete ? layout : nullptr;
}

LayoutRoot::LayoutRoot(std::shared_ptr<const LayoutFile> value) : file(std::move(value)) {
    setTintsChildren(true);
    if (file) Node::setContentSize(file->size);
}

}  // namespace engine
