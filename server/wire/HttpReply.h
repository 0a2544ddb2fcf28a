#pragma once

#include <libwebsockets.h>

#include <cstddef>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

// A reply over HTTP: a header, and a body that is either a text or a part of a file. The file is read while
// the reply is being sent.
class HttpReply {
public:
    // Sends a JSON text as the body, and compresses a long one if the client accepts that.
    void useJson(std::string json, bool acceptsGzip);
    // Sends a package as the body, or only the part that the client's "Range" header asks for.
    void usePackage(const std::filesystem::path& package, std::string_view rangeHeader);
    void useNotFound();

    // Replaces the body and keeps the header.
    void replaceBody(std::string text);
    // Appends a second reply with the same text. Tests use this to check that the client ignores a reply that
    // arrives twice.
    void appendCopy();

    std::size_t size() const { return bodySize; }  // of the body
    std::size_t position() const { return bytesRead; }
    // Reads the next `length` bytes of the body. At least that many must be left. Returns false if the file
    // has been truncated in the meantime.
    bool read(char* target, std::size_t length);

    bool isHeaderWritten() const { return hasHeader; }
    // Returns false if the connection is broken.
    bool writeHeader(lws* client, bool closesConnection);

private:
    unsigned status = HTTP_STATUS_OK;
    const char* type = "application/json";
    std::string contentRange;  // the value of the header "content-range"; "" if the whole body is sent
    bool isCompressed = false;
    bool hasHeader = false;

    std::string text;
    std::ifstream file;  // closed if the body is `text`
    std::size_t bodySize = 0, bytesRead = 0;
    std::size_t copySize = 0;  // the size of an appended copy, which is not part of "content-length"
};
