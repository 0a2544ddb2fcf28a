#pragma once

#include <string>
#include <vector>

// A file in the packed archive.
struct FileEntity {
    int id = 0;
    std::string filename;  // the name in progress reports
    std::string filepath;  // relative to the writable path
    int offset = 0;        // not used, because it may be wrong: the positions follow from the sizes
    int size = 0;
};

// Receives the progress of the unpacking, on the main thread.
class IProgress {
public:
    virtual ~IProgress() = default;
    virtual void updateProgress(int /*current*/, int /*total*/, std::string /*name*/) {}
    virtual void success() {}
};

// The reason why a file could not be written: a full disk, or missing permissions.
enum class WriteTrouble { None, NoRoom, NoRight };
// Call this after a file of this size could not be written. Returns `NoRoom` if the disk is full, otherwise
// `NoRight`.
WriteTrouble whyNotWritten(size_t bytes);
// Returns the message for the player.
std::string wordsFor(WriteTrouble trouble);

// Unpacks the archive "yy.yy" to folders in the writable path. Its index is "aa.xml". Also reads the app
// store for which the app was built.
class FileTools {
public:
    static FileTools* shareInstance();

    void readXML();
    // Unpacks the archive on another thread. In the end, it always calls `success` and saves the archive's
    // edition under the key "edition". If a file could not be written, the key "unpackpending" stays true, so
    // that the next start of the game tries again.
    void UnZipAsync(IProgress* progress);
    bool UnZip();  // unpacks on this thread; false if a file could not be written
    void readChannelXMl();
    // Returns the error of the last `UnZipAsync`, for `success`.
    WriteTrouble getTrouble() const { return m_trouble; }

    static bool createDirectory(const char* path);
    static void flushToDisk();    // afterwards, a power cut cannot damage the written files
    static void removeRemains();  // deletes unfinished downloads and files

    // Downloaded files replace those of the app, until a newer app calls `removeFetched`. So all files must
    // be added to this list before they are written, and the packages, too. Returns false if the list cannot
    // be written.
    static bool noteFetched(const std::vector<std::string>& files);
    static void removeFetched();

    std::vector<FileEntity> m_entries;
    std::string m_edition;                // of the archive; it changes with the content
    std::string m_resourceVersion = "0";  // the last update that the archive contains

private:
    WriteTrouble m_trouble = WriteTrouble::None;
};

// Creates the missing folders for a file in `root`.
bool createFoldersFor(const std::string& root, const std::string& file);
// Checks that a file name from an archive does not lead out of the folder to which it is appended. It may
// start with "/".
bool staysInside(const std::string& name);
