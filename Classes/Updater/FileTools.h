#pragma once

#include <string>
#include <vector>

// One file of the packed archive.
struct FileEntity {
    int id = 0;
    std::string filename;  // as the progress reports name it
    std::string filepath;  // below the writable path
    int offset = 0;        // kept, not used: the archive is cut by the sizes alone
    int size = 0;
};

// Told on the main thread how the unpacking goes on.
class IProgress {
public:
    virtual ~IProgress() = default;
    virtual void updateProgress(int /*current*/, int /*total*/, std::string /*name*/) {}
    virtual void success() {}
};

// Why files could not be written.
enum class WriteTrouble { None, NoRoom, NoRight };
WriteTrouble troubleWith(size_t bytes);  // that could not be written
std::string wordsFor(WriteTrouble trouble);

// Copies the packed archive "yy.yy", by its index "aa.xml", into folders below the writable path, and reads
// which store channel the app was built for.
class FileTools {
public:
    static FileTools* shareInstance();

    void readXML();
    // On a thread of its own. `success` comes in every case; the key "unpackpending" stays true until every
    // entry has been written, so that the next start tries again. "edition" then says what was unpacked.
    void UnZipAsync(IProgress* progress);
    bool UnZip();  // on this thread, without reports; whether everything was written
    void readChannelXMl();
    WriteTrouble getTrouble() const { return m_trouble; }  // of the last `UnZipAsync`, once it has succeeded

    static bool createDirectory(const char* path);
    static void settle();         // what was written is on the disk, whatever happens next
    static void removeRemains();  // of our downloads and files that were broken off

    // What packages bring covers what the app has; a newer app has newer files. The packages are noted, too,
    // before they are begun.
    static bool noteFetched(const std::vector<std::string>& files);  // false when it cannot be written
    static void removeFetched();

    std::vector<FileEntity> m_entries;
    std::string m_edition;                // of the archive; another one has other content
    std::string m_resourceVersion = "0";  // the newest package that the archive holds already

private:
    WriteTrouble m_trouble = WriteTrouble::None;
};

// Makes the missing folders above a file below `root`.
bool createFoldersFor(const std::string& root, const std::string& file);
// Whether a name from an archive stays inside the folder that it is appended to. It may begin with "/".
bool staysInside(const std::string& name);
