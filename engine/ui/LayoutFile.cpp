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

using Maker = std::function<Node*(const LayoutNode&)>;

// A word out of a few; another one is reported.
template <class Value, size_t N>
Value word(JsonPart& part, const char* member, const std::array<std::pair<const char*, Value>, N>& words) {
    if (!part.has(member)) return words[0].second;
    std::string text = part.text(member);
    for (const auto& [name, value] : words) {
        if (text == name) return value;
    }
    part.wrong(member);
    return words[0].second;
}

std::optional<Color4B> maybeColor(JsonPart& part, const char* member) {
    if (!part.has(member)) return std::nullopt;
    return part.color(member);
}

std::optional<Margins> slice(JsonPart& part) {
    auto sides = part.numbers("slice", 4, 4);
    if (sides.empty()) return std::nullopt;
    return Margins{sides[0], sides[1], sides[2], sides[3]};
}

// How letters look: shared by texts and titles.
struct Lettering {
    std::string font;
    float px;
    std::vector<float> outline;

    explicit Lettering(JsonPart& part)
        : font(part.text("font", Label::defaultFont)),
          px(std::clamp(part.number("px", 24), 1.0f, 400.0f)),
          outline(part.numbers("outline", 4, 4)) {}
    template <class T>
    void outlineOn(T* label) const {
        if (!outline.empty()) label->enableOutline(shade(outline), outline[3]);
    }
    static Color4B shade(const std::vector<float>& rgb) {
        auto part = [&](size_t i) { return static_cast<int>(std::clamp(rgb[i], 0.0f, 255.0f)); };
        return {part(0), part(1), part(2), 255};
    }
};

Maker readNode(JsonPart&) {
    return [](const LayoutNode&) { return Node::create(); };
}

Maker readPanel(JsonPart& part) {
    return [fill = maybeColor(part, "fill"), picture = part.text("picture"), margins = slice(part),
            clip = part.flag("clip")](const LayoutNode&) {
        Layout* panel = Layout::create();
        panel->setFill(fill);
        panel->setPicture(picture, margins);
        panel->setClippingEnabled(clip);
        return panel;
    };
}

Maker readImage(JsonPart& part) {
    return [picture = part.text("picture"), margins = slice(part)](const LayoutNode& node) {
        ImageView* image = ImageView::create(picture);
        if (margins) image->setMargins(margins);
        if (node.flip) image->setFlippedX(true);
        return image;
    };
}

Maker readSprite(JsonPart& part) {
    return [picture = part.text("picture")](const LayoutNode& node) {
        Sprite* sprite = picture.empty() ? Sprite::create() : Sprite::create(picture);
        sprite->setFlippedX(node.flip);
        return sprite;
    };
}

Maker readText(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, TextAlign>, 3> across{
        {{"center", TextAlign::Center}, {"left", TextAlign::Left}, {"right", TextAlign::Right}}};
    static constexpr std::array<std::pair<const char*, TextVAlign>, 3> up{
        {{"center", TextVAlign::Center}, {"top", TextVAlign::Top}, {"bottom", TextVAlign::Bottom}}};
    return [text = part.text("text"), letters = Lettering(part), align = word(part, "align", across),
            valign = word(part, "valign", up), shadow = part.numbers("shadow", 5, 5)](const LayoutNode&) {
        Text* widget = Text::create(text, letters.font, letters.px);
        letters.outlineOn(widget);
        if (!shadow.empty()) widget->enableShadow(Lettering::shade(shadow), {shadow[3], shadow[4]});
        widget->setTextHorizontalAlignment(align);
        widget->setTextVerticalAlignment(valign);
        return widget;
    };
}

Maker readBitmapText(JsonPart& part) {
    return [text = part.text("text"), font = part.text("font", "digits_gold.fnt")](const LayoutNode&) {
        return BitmapText::create(text, font);
    };
}

Maker readButton(JsonPart& part) {
    return [picture = part.text("picture"), pressed = part.text("pressed"), disabled = part.text("disabled"),
            margins = slice(part), zoom = part.flag("zoom", true), text = part.text("text"),
            letters = Lettering(part), color = maybeColor(part, "textColor")](const LayoutNode&) {
        Button* button = Button::create(picture, pressed, disabled);
        if (margins) button->setMargins(margins);
        button->setPressedActionEnabled(zoom);
        Label* title = button->getTitle();  // made also for a text to come
        title->setFontName(letters.font);
        title->setFontSize(letters.px);
        letters.outlineOn(title);
        if (color) title->setTextColor(*color);
        title->setString(text);
        return button;
    };
}

Maker readLoadingBar(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, bool>, 2> ends{{{"left", false}, {"right", true}}};
    return [picture = part.text("picture"), percent = part.number("percent", 100),
            fromRight = word(part, "from", ends)](const LayoutNode&) {
        LoadingBar* bar = LoadingBar::create(picture, percent);
        bar->setFromRight(fromRight);
        return bar;
    };
}

Maker readCheckBox(JsonPart& part) {
    return [picture = part.text("picture"), mark = part.text("mark"), pressed = part.text("pressed"),
            disabled = part.text("disabled"), markDisabled = part.text("markDisabled"),
            selected = part.flag("selected")](const LayoutNode&) {
        CheckBox* box = CheckBox::create(picture, pressed, mark, disabled, markDisabled);
        box->setSelected(selected);
        return box;
    };
}

Maker readTextField(JsonPart& part) {
    return
        [hint = part.text("hint"), limit = part.integer("limit"), numeric = part.flag("numeric"),
         picture = part.text("picture"), margins = slice(part), font = part.text("font", Label::defaultFont),
         px = std::clamp(part.number("px", 24), 1.0f, 400.0f), color = maybeColor(part, "textColor"),
         hintColor = maybeColor(part, "hintColor")](const LayoutNode& node) {
            EditBox* box = EditBox::create(node.size.value_or(Size()), picture, margins);
            box->setFont(font, px);
            box->setPlaceholderFont(font, px);
            box->setPlaceHolder(hint);
            if (color) box->setFontColor(*color);
            if (hintColor) box->setPlaceholderFontColor(*hintColor);
            box->setMaxLength(limit);
            box->setNumeric(numeric);
            return box;
        };
}

Maker readScrollView(JsonPart& part) {
    static constexpr std::array<std::pair<const char*, ScrollDirection>, 2> ways{
        {{"vertical", ScrollDirection::Vertical}, {"horizontal", ScrollDirection::Horizontal}}};
    auto inner = part.numbers("inner", 2, 2);
    return [inner, direction = word(part, "direction", ways)](const LayoutNode& node) {
        Size view = node.size.value_or(Size());
        ScrollView* scroll = ScrollView::create(view);
        scroll->ignoreAnchor(false);
        scroll->setAnchorPoint({});
        scroll->setDirection(direction);
        scroll->setInnerSize(inner.empty() ? view : Size(inner[0], inner[1]));
        scroll->scrollToTop();
        return scroll;
    };
}

const std::unordered_map<std::string, Maker (*)(JsonPart&)>& kinds() {
    static const auto* all = new std::unordered_map<std::string, Maker (*)(JsonPart&)>{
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

// Reads the nodes of one file, and how often each name stands in it.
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

    std::unordered_map<std::string, int> names;
    bool complete = true;  // whether all is there that must be

private:
    LayoutNode read(JsonPart& part) {
        LayoutNode node;
        node.name = part.text("name");
        ++names[node.name];
        node.tag = part.integer("tag", -1);
        node.at = part.point("at");
        if (auto anchor = part.numbers("anchor", 2, 2); !anchor.empty()) node.anchor = {anchor[0], anchor[1]};
        if (auto size = part.numbers("size", 2, 2); !size.empty()) node.size = {size[0], size[1]};
        node.scale = readScale(part);
        node.turn = part.number("turn");
        node.opacity = part.integer("opacity", 255);
        Color4B color = part.color("color");
        node.color = {color.r, color.g, color.b};
        node.z = part.integer("z");
        node.visible = part.flag("visible", true);
        node.flip = part.flag("flip");
        if (part.has("touch")) node.touch = part.flag("touch");
        node.swallow = part.flag("swallow", true);
        readKind(part, node);
        node.nodes = readAll(part);
        return node;
    }

    void readKind(JsonPart& part, LayoutNode& node) {
        std::string type = part.text("type", "node");
        if (type == "layout") {
            node.file = part.text("file");
            if (!node.file.empty()) return;
            file.report("missing member", "file", node.name);
            complete = false;
        }
        auto kind = kinds().find(type);
        if (kind == kinds().end()) {
            part.wrong("type");
            kind = kinds().find("node");
        }
        node.make = kind->second(part);
    }

    const JsonFile& file;
};

void readTimes(JsonPart& top, const JsonFile& file, const NodeReader& reader, LayoutFile& layout) {
    JsonPart tracks = top.part("tracks");
    for (const std::string& name : tracks.names()) {
        auto node = reader.names.find(name);
        if (node == reader.names.end() || node->second != 1) {
            file.report(node == reader.names.end() ? "track without a node" : "track of several nodes", name);
        }
        Tracks moves = Tracks::read(tracks.part(name));
        layout.length = std::max(layout.length, moves.lastFrame());
        layout.tracks.emplace(name, std::move(moves));
    }
    layout.length = std::max(0.0f, top.number("length", layout.length));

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
    readTimes(top, *file, reader, *layout);
    return reader.complete ? layout : nullptr;
}

LayoutRoot::LayoutRoot(std::shared_ptr<const LayoutFile> value) : file(std::move(value)) {
    handDownTint(true);
    if (file) Node::setContentSize(file->size);
}

}  // namespace engine
