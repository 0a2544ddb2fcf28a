#include "store/Packages.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "store/Log.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view updates = "update_";

bool isPlainName(const std::string& name) {
    const bool isFine = std::ranges::all_of(name, [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
    });
    return isFine && !name.empty() && name.front() != '.' && name.find("..") == std::string::npos;
}

int numberIn(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

bool addEntry(zipFile zip, const std::string& name, const std::string& content) {
    return zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                               Z_DEFAULT_COMPRESSION) == ZIP_OK &&
           zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size())) == ZIP_OK &&
           zipCloseFileInZip(zip) == ZIP_OK;
}

// False when it is closed, or leads to what no file holds.
bool canBeRead(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    stream.peek();
    return stream.is_open() && !stream.bad();
}

// Nothing when it cannot be read to its end.
std::optional<std::string> contentOf(const fs::path& file) {
    try {
        std::ifstream stream(file, std::ios::binary);
        if (stream.is_open()) return std::string{std::istreambuf_iterator<char>(stream), {}};
    } catch (const std::ios_base::failure&) {
    }
    return std::nullopt;
}

// At any depth. Throws for a closed folder, and names it.
std::set<fs::path> filesIn(const fs::path& folder) {
    std::set<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.is_directory() && !entry.is_symlink()) files.merge(filesIn(entry.path()));
        // A link that leads nowhere counts as well: the players would miss its file.
        if (entry.is_regular_file() || !entry.exists()) files.insert(entry.path());
    }
    return files;
}

// Tells what a folder holds from what it held before.
std::string markOf(const fs::path& folder, const std::set<fs::path>& files) {
    uLong sum = 0;
    for (const fs::path& file : files) {
        const auto time = fs::last_write_time(file).time_since_epoch().count();
        const auto rights = static_cast<unsigned>(fs::status(file).permissions());
        const std::string line = file.lexically_relative(folder).generic_string() + "\n" +
                                 std::to_string(fs::file_size(file)) + "\n" + std::to_string(time) + "\n" +
                                 std::to_string(rights) + "\n";
        sum = crc32_z(sum, reinterpret_cast<const Bytef*>(line.data()), line.size());
    }
    return std::to_string(sum);
}

// The mark of the folder that a zip was made of; "" when there is none.
std::string markIn(const fs::path& zip) {
    const unzFile file = unzOpen(zip.c_str());
    if (!file) return "";
    char mark[32] = "";
    unzGetGlobalComment(file, mark, sizeof mark - 1);
    unzClose(file);
    return mark;
}

// Returns the file that cannot be read or written, or nothing when all is packed.
fs::path zipFolder(const fs::path& folder, const std::set<fs::path>& files, const fs::path& target,
                   const std::string& mark) {
    const auto closed = std::ranges::find_if_not(files, canBeRead);
    if (closed != files.end()) return *closed;
    // Written under another name first: neither a killed server nor a full disk leaves half a package behind.
    const fs::path half = target.string() + ".half";
    const zipFile zip = zipOpen(half.c_str(), APPEND_STATUS_CREATE);
    if (!zip) return half;
    fs::path trouble = addEntry(zip, folder.filename().string() + "/", "") ? fs::path() : half;
    for (auto file = files.begin(); trouble.empty() && file != files.end(); ++file) {
        const std::string name = file->lexically_relative(folder.parent_path()).generic_string();
        const auto content = contentOf(*file);
        if (!content || !addEntry(zip, name, *content)) trouble = content ? half : *file;
    }
    if (zipClose(zip, mark.c_str()) != ZIP_OK && trouble.empty()) trouble = half;
    if (trouble.empty()) fs::rename(half, target);
    fs::remove(half);  // what a full disk cut off would leave the players no room
    return trouble;
}

}  // namespace

Packages::Packages(fs::path folder, fs::path made)
    : folder(std::move(folder)), made(std::move(made)), watch(this->folder) {}

std::optional<fs::path> Packages::find(const std::string& name) const {
    if (!isPlainName(name) || fs::path(name).extension() != ".zip") return std::nullopt;
    try {
        return pack(name);
    } catch (const std::exception& fault) {
        note(name + " cannot be packed: " + fault.what());
        return std::nullopt;
    }
}

std::optional<fs::path> Packages::pack(const std::string& name) const {
    const auto isThere = [](const fs::path& path) {
        std::error_code isUnknown;
        return fs::exists(fs::symlink_status(path, isUnknown));
    };
    const fs::path finished = folder / name, source = folder / finished.stem(), zip = made / name;
    const bool isFinished = isThere(finished);
    if (!isFinished && !isThere(source)) return std::nullopt;
    if (watch.hasChanged()) current.clear();
    const fs::path& packed = isFinished ? finished : zip;
    if (current.contains(name) && fs::exists(packed)) return packed;
    if (isFinished) {
        if (!canBeRead(finished)) throw std::runtime_error(finished.string());
    } else {
        std::error_code hasNoRoom;  // then the next step fails, too
        fs::create_directories(made, hasNoRoom);
        const auto files = filesIn(source);
        const std::string mark = markOf(source, files);
        const fs::path trouble = markIn(zip) == mark ? fs::path() : zipFolder(source, files, zip, mark);
        if (!trouble.empty()) throw std::runtime_error(trouble.string());
    }
    current.insert(name);
    return packed;
}

// Whatever else lies beside them is none.
std::set<int> Packages::versions() const {
    std::set<int> all;
    if (!fs::is_directory(folder)) return all;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().filename().string();
        if (!name.starts_with(updates)) continue;
        const int number = numberIn(std::string_view(name).substr(updates.size()));
        const std::string update = std::string(updates) + std::to_string(number);
        if (name == update || name == update + ".zip") all.insert(number);
    }
    return all;
}

void Packages::describeUpdates(const std::string& version, Json& reply) const {
    Json files = Json::list();
    double megabytes = 0;
    std::string latest;
    // Without an answer nobody could start the game.
    try {
        const std::set<int> all = versions();
        for (auto newer = all.upper_bound(numberIn(version)); newer != all.end(); ++newer) {
            const std::string name = std::string(updates) + std::to_string(*newer) + ".zip";
            const auto file = find(name);
            if (!file) break;  // who gets a later one never asks for this one again
            megabytes += static_cast<double>(fs::file_size(*file)) / 1'048'576;
            files.add(name);
            latest = std::to_string(*newer);
        }
    } catch (const std::exception& fault) {
        note(fault.what());
    }
    if (files.empty()) return;
    reply.set("latest_resource_version", latest).set("update_files", files).set("upadte_size", megabytes);
}
