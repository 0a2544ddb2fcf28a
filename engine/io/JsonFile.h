#pragma once

#include <rapidjson/fwd.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {

class JsonPart;

// Times in the files are frames.
constexpr float framesPerSecond = 60;
constexpr float frameTolerance = 0.03f;  // half a millisecond: a time is over when less than this is missing

// A file of one of the engine's own formats: layout, sheet, skeleton, particles, font.
//
// Every member may be left out, so reading is asking with an answer for its absence. What has the wrong
// type counts as left out, and what nobody asks for is a slip of the pen: both are reported.
//
//     auto file = JsonFile::read("zhupan.csb", "layout");
//     if (!file) return ...;  // missing or broken, reported with line and column
//     JsonPart top = file->top();
//     Size size = top.size("size");
//     for (JsonPart& node : top.parts("nodes")) ...
class JsonFile {
public:
    static constexpr size_t maxBytes = 16 << 20;
    static constexpr int maxObjects = 20000, maxDepth = 200;

    // Through the search paths. `kind` names the format in reports.
    static std::shared_ptr<const JsonFile> read(const std::string& name, const std::string& kind);
    static std::shared_ptr<const JsonFile> parse(std::string text, const std::string& name,
                                                 const std::string& kind);
    ~JsonFile();

    JsonPart top() const;  // ends with the file, as all its parts do
    const std::string& getName() const { return name; }
    // For a reader that finds something wrong itself.
    void report(const std::string& fault, std::string_view member, std::string_view where = {}) const;

private:
    JsonFile();
    std::string name, kind;
    std::unique_ptr<rapidjson::Document> document;
};

// One value as it stands, for lists of mixed types. Asked for another type, it answers the default.
class JsonValue {
public:
    JsonValue(const rapidjson::Value* value = nullptr) : value(value) {}

    explicit operator bool() const { return value; }
    bool isNumber() const;
    bool isFlag() const;
    bool isText() const;
    bool isList() const;
    float number(float missing = 0) const;
    bool flag(bool missing = false) const;
    std::string text(const std::string& missing = "") const;
    size_t size() const;                         // elements of a list
    JsonValue operator[](size_t element) const;  // nothing behind its end

private:
    const rapidjson::Value* value;
};

// One object of the file. Once it is let go, members that nobody asked for are reported.
class JsonPart {
public:
    JsonPart() = default;  // nothing: has no member
    JsonPart(const JsonFile* file, const rapidjson::Value* object);
    JsonPart(JsonPart&&) noexcept;
    JsonPart& operator=(JsonPart&&) = delete;
    ~JsonPart();

    explicit operator bool() const { return object; }
    bool has(std::string_view member) const;  // does not count as asking

    float number(std::string_view member, float missing = 0);
    int integer(std::string_view member, int missing = 0);
    bool flag(std::string_view member, bool missing = false);
    std::string text(std::string_view member, const std::string& missing = "");
    Vec2 point(std::string_view member, Vec2 missing = {});
    Size size(std::string_view member, Size missing = {});
    Color4B color(std::string_view member, Color4B missing = {});  // three numbers or four
    // A list of `least` to `most` numbers; any other is empty.
    std::vector<float> numbers(std::string_view member, size_t least, size_t most);
    JsonPart part(std::string_view member);
    std::vector<JsonPart> parts(std::string_view member);  // elements that are no objects are left out
    std::vector<std::string> names();  // of all members but "note"; all count as asked for
    JsonValue value(std::string_view member);

    // Reports a member that is there but cannot be used.
    void wrong(std::string_view member) const;

private:
    const rapidjson::Value* find(std::string_view member);
    template <class Test>
    const rapidjson::Value* find(std::string_view member, Test fits);

    const JsonFile* file = nullptr;
    const rapidjson::Value* object = nullptr;
    std::vector<bool> asked;
    size_t next = 0;
};

}  // namespace engine
