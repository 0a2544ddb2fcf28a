#include "store/AddressFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <stdexcept>
#include <thread>

namespace {

// Returns 0, or the error. A game that looks for a running server locks the file for a moment, so a second
// attempt follows before another server is assumed.
int lock(int file) {
    constexpr auto longerThanAGameNeeds = std::chrono::milliseconds(200);
    if (flock(file, LOCK_EX | LOCK_NB) == 0) return 0;
    std::this_thread::sleep_for(longerThanAGameNeeds);
    return flock(file, LOCK_EX | LOCK_NB) == 0 ? 0 : errno;
}

}  // namespace

AddressFile::AddressFile(const std::filesystem::path& folder) {
    std::error_code ignored;  // the database reports a missing folder
    std::filesystem::create_directories(folder, ignored);
    file = open((folder / "address").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) return;
    const int problem = lock(file);
    if (problem != 0) close();
    if (problem == EWOULDBLOCK)
        throw std::runtime_error("Another server is already running with " + folder.string() + ".");
    clear();  // removes the address of the previous server
}

AddressFile::~AddressFile() {
    close();
}

void AddressFile::write(const std::string& address) {
    const std::string line = address + "\n";
    const bool isWritten = file < 0 || pwrite(file, line.data(), line.size(), 0) == std::ssize(line);
    if (!isWritten) close();  // the disk is full, so no game can join
}

void AddressFile::clear() {
    if (file >= 0 && ftruncate(file, 0) != 0) close();
}

void AddressFile::close() {
    if (file >= 0) ::close(file);
    file = -1;
}
