// The replies of the HTTP port: text, which may be compressed, or a package. A client can request part of a
// package to resume an interrupted download.
#include "wire/HttpReply.h"

#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <optional>
#include <stdexcept>

namespace {

constexpr std::size_t maxHeaderSize = 2048;
constexpr std::size_t minSizeToCompress = 1024;

std::string gzip(const std::string& text) {
    constexpr int gzipWindow = MAX_WBITS + 16;  // zlib writes the gzip format if 16 is added
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::runtime_error("Cannot compress a reply.");
    }
    std::string compressed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = static_cast<uInt>(compressed.size());
    deflate(&stream, Z_FINISH);  // cannot fail, because `deflateBound` makes enough room
    compressed.resize(stream.total_out);
    deflateEnd(&stream);
    return compressed;
}

// A part of a file, from the byte `begin` to the byte before `end`.
struct Range {
    std::size_t begin, end;

    bool isEmpty() const { return begin >= end; }
};

// Returns the number at the start of a text, or nothing if the text starts with something else.
std::optional<std::size_t> leadingNumber(std::string_view text) {
    std::size_t number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    return result.ec == std::errc() ? std::optional(number) : std::nullopt;
}

// Returns the part of a file that a "Range" header asks for. It may be empty or begin after the end of the
// file. Returns nothing if the header is missing, contains no valid range or asks for several parts. The
// client then gets the whole file.
std::optional<Range> requestedRange(std::string_view header, std::size_t fileSize) {
    constexpr std::string_view unit = "bytes=";
    const auto dash = header.find('-');
    if (!header.starts_with(unit) || dash == header.npos || header.find(',') != header.npos)
        return std::nullopt;
    const auto first = leadingNumber(header.substr(unit.size(), dash - unit.size()));
    const auto last = leadingNumber(header.substr(dash + 1));
    if (first && last && *last < *first) return std::nullopt;
    if (first && last) return Range{*first, *last < fileSize ? *last + 1 : fileSize};  // "bytes=100-199"
    if (first) return Range{*first, fileSize};                                         // "bytes=100-"
    if (last) return Range{fileSize - std::min(fileSize, *last), fileSize};  // "bytes=-50": the last 50 bytes
    return std::nullopt;
}

}  // namespace

void HttpReply::useJson(std::string json, bool acceptsGzip) {
    isCompressed = acceptsGzip && json.size() > minSizeToCompress;
    replaceBody(isCompressed ? gzip(json) : std::move(json));
}

void HttpReply::usePackage(const std::filesystem::path& package, std::string_view rangeHeader) {
    type = "application/zip";
    const std::size_t fileSize = std::filesystem::file_size(package);
    const auto part = requestedRange(rangeHeader, fileSize);
    if (part && part->isEmpty()) {
        status = HTTP_STATUS_REQ_RANGE_NOT_SATISFIABLE;
        contentRange = "bytes */" + std::to_string(fileSize);
        return;
    }
    const auto [begin, end] = part.value_or(Range{0, fileSize});
    file.open(package, std::ios::binary);
    file.seekg(static_cast<std::streamoff>(begin));
    bodySize = end - begin;
    if (!part) return;
    status = HTTP_STATUS_PARTIAL_CONTENT;
    contentRange =
        "bytes " + std::to_string(begin) + "-" + std::to_string(end - 1) + "/" + std::to_string(fileSize);
}

void HttpReply::useNotFound() {
    status = HTTP_STATUS_NOT_FOUND;
    type = "text/plain";
}

void HttpReply::replaceBody(std::string newText) {
    file.close();
    text = std::move(newText);
    bodySize = text.size();
    bytesRead = 0;
}

// Appends a complete second reply with its own header to the body. "content-length" only covers the first
// reply (see `writeHeader`), so the client reads the rest as another reply.
void HttpReply::appendCopy() {
    const std::string header =
        "HTTP/1.1 200 OK\r\ncontent-length: " + std::to_string(text.size()) + "\r\n\r\n";
    const std::string secondReply = header + text;
    replaceBody(text + secondReply);
    copySize = secondReply.size();
}

bool HttpReply::read(char* target, std::size_t length) {
    if (file.is_open()) {
        if (!file.read(target, static_cast<std::streamsize>(length))) return false;
    } else {
        text.copy(target, length, bytesRead);
    }
    bytesRead += length;
    return true;
}

bool HttpReply::writeHeader(lws* client, bool closesConnection) {
    unsigned char buffer[LWS_PRE + maxHeaderSize];  // libwebsockets needs `LWS_PRE` free bytes at the start
    unsigned char *start = buffer + LWS_PRE, *next = start, *end = buffer + sizeof buffer;
    const auto add = [&](const char* name, std::string_view value) {
        return lws_add_http_header_by_name(client, reinterpret_cast<const unsigned char*>(name),
                                           reinterpret_cast<const unsigned char*>(value.data()),
                                           static_cast<int>(value.size()), &next, end) == 0;
    };
    // The functions of libwebsockets return 0 if they succeed.
    const std::size_t contentLength = bodySize - copySize;
    if (lws_add_http_common_headers(client, status, type, contentLength, &next, end) != 0) return false;
    if (!contentRange.empty() && !add("content-range:", contentRange)) return false;
    if (isCompressed && !add("content-encoding:", "gzip")) return false;
    if (closesConnection && !add("connection:", "close")) return false;
    hasHeader = true;
    return lws_finalize_write_http_header(client, start, &next, end) == 0;
}
