#include "Tools/GuestKey.h"

#include <fcntl.h>
#include <unistd.h>
#include <zlib.h>

#include "Tools/Md5.h"
#include "engine/io/Files.h"

namespace {

std::string path() {
    return engine::Files::getWritablePath() + "guest.key";
}

// Returns the content of the file: the uid and its checksum, each on its own line.
std::string recordOf(const std::string& uid) {
    const auto* bytes = reinterpret_cast<const Bytef*>(uid.data());
    return uid + '\n' + std::to_string(crc32(0, bytes, static_cast<uInt>(uid.size()))) + '\n';
}

}  // namespace

std::string GuestKey::read() {
    const std::string record = engine::Files::read(path());
    const std::string uid = record.substr(0, record.find('\n'));
    return record.starts_with(recordOf(uid)) ? uid : "";
}

// Overwrites the old file in place, because this also works if the disk is full. If the old content was
// longer, `read` ignores the rest. If writing fails, the file is deleted, because an old key would open the
// wrong account.
bool GuestKey::keep(const std::string& uid) {
    if (engine::Files::getWritablePath().empty()) return false;
    const std::string record = recordOf(uid);
    const int file = open(path().c_str(), O_WRONLY | O_CREAT, 0600);
    if (file < 0) return false;
    const bool isKept =
        write(file, record.data(), record.size()) == static_cast<ssize_t>(record.size()) && fsync(file) == 0;
    close(file);
    if (!isKept) unlink(path().c_str());
    return isKept;
}

std::string GuestKey::alias(const std::string& uid) {
    constexpr size_t length = 16;
    return md5(uid).substr(0, length);
}
