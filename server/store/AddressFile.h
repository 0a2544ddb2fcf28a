#pragma once

#include <filesystem>
#include <string>

// The file "address" in the data folder. While a server runs, it locks this file and stores its address in
// it, so that a game with the same folder joins this server instead of starting its own. The lock ends with
// the process, even if it crashes.
class AddressFile {
public:
    // Throws std::runtime_error if another server has locked the file. If it cannot be locked for any other
    // reason, for example on a read-only disk, the server runs without this file.
    explicit AddressFile(const std::filesystem::path& folder);
    ~AddressFile();
    AddressFile(const AddressFile&) = delete;
    AddressFile& operator=(const AddressFile&) = delete;

    // `address` is "HOST:PORT,CHATPORT". While the file is empty, games wait until it contains an address or
    // the server has ended.
    void write(const std::string& address);
    void clear();

private:
    void close();

    int file = -1;  // a file descriptor; -1 if the file is not locked
};
