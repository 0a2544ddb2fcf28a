#pragma once

#include <rapidjson/fwd.h>

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {

class JsonPart;

// All times in these files are measured in frames.
constexpr float framesPerSecond = 60;
constexpr float frameTolerance = 0.03f;  // half a millisecond, to allow for rounding errors

// A JSON file with a layout, a sprite sheet, a skeletal animation, a particle effect or a bitmap font.
//
// All members are optional. If a member is missing or has the wrong type, the functions below return a
// default value. Wrong types are reported, and so are members that the program never reads, because their
// names are probably misspelt.
//
//     auto file = JsonFile::read("zhupan.csb", "layout");
//     if (!file) return ...;  // the file is missing or corrupt, and this has already been reported
//     JsonPart top = file->top();
//     Size size = top.size("size");
//     for (JsonPart& node : top.parts("nodes")) ...
class JsonFile {
public:
    static constexpr size_t maxBytes = 16 << 20;
    static constexpr int maxObjects = 20000, maxDepth = 200;

    // Both return null if the file is missing or corrupt. `kind` is the name of the format, for error
    // messages.
    static std::shared_ptr<const JsonFile> read(const std::string& name, const std::string& kind);
    static std::shared_ptr<const JsonFile> parse(std::string text, const std::string& name,
                                                 const std::string& kind);
    ~JsonFile();

    JsonPart top() const;  // valid only as long as this object exists, like all other parts
    const std::string& getName() const { return name; }
    // Reports an error that the caller has found in this file.
    void report(const std::string& fault, std::string_view member, std::string_view where = {}) const;

private:
    JsonFile();
    std::string name, kind;
    std::unique_ptr<rapidjson::Document> document;
};

// A value of any type, for lists with elements of different types. If the value is missing or has another
// type, the functions return `fallback`. The caller has to report such errors with `JsonPart::reportInvalid`,
// because only the caller knows which types are valid.
class JsonValue {
public:
    JsonValue(const rapidjson::Value* value = nullptr) : value(value) {}

    explicit operator bool() const { return value; }
    bool isNumber() const;
    bool isFlag() const;
    bool isText() const;
    bool isList() const;
    float number(float fallback = 0) const;
    bool flag(bool fallback = false) const;
    std::string text(const std::string& fallback = "") const;
    std::optional<Vec2> point() const;         // a list of 2 numbers
    std::optional<Color4B> color() const;      // a list of 3 or 4 numbers
    size_t size() const;                       // of a list; 0 for other types
    JsonValue operator[](size_t index) const;  // empty if the list is shorter

private:
    const rapidjson::Value* value;
};

// Converts red, green, blue and optionally alpha to a colour. Each is limited to the range 0 to 255.
Color4B toColor(std::span<const float> rgba);

// An object in the file. Its destructor reports all members that were not read, except "note", which is for
// comments.
class JsonPart {
public:
    JsonPart() = default;  // an object without members
    JsonPart(const JsonFile* file, const rapidjson::Value* object);
    JsonPart(JsonPart&&) noexcept;
    JsonPart& operator=(JsonPart&&) = delete;
    ~JsonPart();

    explicit operator bool() const { return object; }
    bool has(std::string_view member) const;  // does not count as reading

    float number(std::string_view member, float fallback = 0);
    int integer(std::string_view member, int fallback = 0);
    bool flag(std::string_view member, bool fallback = false);
    std::string text(std::string_view member, const std::string& fallback = "");
    Vec2 point(std::string_view member, Vec2 fallback = {});
    Size size(std::string_view member, Size fallback = {});
    Color4B color(std::string_view member, Color4B fallback = {});  // a list of 3 or 4 numbers
    // Returns an empty list if the member does not have `minCount` to `maxCount` numbers.
    std::vector<float> numbers(std::string_view member, size_t minCount, size_t maxCount);
    JsonPart part(std::string_view member);
    std::vector<JsonPart> parts(std::string_view member);  // a list of objects; other elements are skipped
    // Returns the names of all members except "note", and marks all of them as read.
    std::vector<std::string> names();
    JsonValue value(std::string_view member);

    void reportInvalid(std::string_view member) const;
    void ignoreRest();  // members that have not been read are not reported

private:
    // Both mark the member as read. They return null if the member is missing or has the wrong type.
    const rapidjson::Value* take(std::string_view member);
    template <class Test>
    const rapidjson::Value* take(std::string_view member, Test fits);

    const JsonFile* file = nullptr;
    const rapidjson::Value* object = nullptr;
    std::vector<bool> areRead;  // for each member
    size_t next = 0;            // the member after the one that was read last
};

}  // namespace engine
