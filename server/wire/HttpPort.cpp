#include "wire/HttpPort.h"

#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <optional>
#include <stdexcept>

#include "wire/Network.h"
#include "wire/Timeouts.h"

namespace {

constexpr std::size_t chunkSize = 32 * 1024;
constexpr std::size_t maxHeaderSize = 2048;
constexpr std::size_t minSizeToCompress = 1024;

// Returns the URL at which the client reached the server. A proxy that handles TLS sets "x-forwarded-proto".
std::string serverUrl(lws* client) {
    constexpr std::string_view name = "x-forwarded-proto:";
    char scheme[8] = "";
    lws_hdr_custom_copy(client, scheme, sizeof scheme, name.data(), static_cast<int>(name.size()));
    return (std::string_view(scheme) == "https" ? "https://" : "http://") + header(client, WSI_TOKEN_HOST);
}

// A part of a file, from the byte `begin` to the byte before `end`.
struct Range {
    std::size_t begin, end;
};

std::optional<std::size_t> numberIn(std::string_view digits) {
    std::size_t number = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return result.ec == std::errc() ? std::optional(number) : std::nullopt;
}

// Returns the part of a file that a "Range" header asks for. Without a valid header, returns nothing, and the
// client gets the whole file. The same is true if the header asks for several parts.
std::optional<Range> requestedRange(std::string_view text, std::size_t fileSize) {
    constexpr std::string_view unit = "bytes=";
    const auto dash = text.find('-');
    if (!text.starts_with(unit) || dash == text.npos || text.find(',') != text.npos) return std::nullopt;
    const auto first = numberIn(text.substr(unit.size(), dash - unit.size()));
    const auto last = numberIn(text.substr(dash + 1));
    if (first && last) return Range{*first, *last < fileSize ? *last + 1 : fileSize};  // "bytes=100-199"
    if (first) return Range{*first, fileSize};                                         // "bytes=100-"
    if (last) return Range{fileSize - std::min(fileSize, *last), fileSize};  // "bytes=-50": the last 50 bytes
    return std::nullopt;
}

std::string gzip(const std::string& text) {
    constexpr int gzipWindow = MAX_WBITS + 16;
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::runtime_error("Cannot compress a reply.");
    }
    std::string compressed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = static_cast<uInt>(compressed.size());
    deflate(&stream, Z_FINISH);
    compressed.resize(stream.total_out);
    deflateEnd(&stream);
    return compressed;
}

}  // namespace

// A request and its reply.
struct HttpPort::Exchange {
    enum class Step {
        receiving,  // the client is still sending the request
        waiting,    // the request has arrived, but has not been handled yet
        replying
    };

    Exchange(int number, double now) : number(number), lastProgress(now) {}

    const int number;  // distinguishes the exchange from later ones on the same connection
    Step step = Step::receiving;
    double lastProgress;  // when the request started or arrived, or when the client last read something

    std::string path, body;
    std::string url;  // the server's URL, as seen by the client
    bool acceptsGzip = false;

    Service::Reply reply;
    unsigned status = HTTP_STATUS_OK;
    const char* type = "application/json";
    std::string contentRange;  // a header; empty if the client gets the whole file
    bool isCompressed = false;
    // The content of the reply is either `text` or, for packages, a file that is read while it is being sent.
    std::string text;
    std::ifstream file;
    std::size_t size = 0, written = 0;
    std::size_t unannounced = 0;  // bytes at the end that are not part of "content-length", for tests
    bool hasHeader = false;       // the header has been sent

    double timeout() const { return step == Step::receiving ? timeouts::requestBody : timeouts::unreadData; }

    void openFile(const std::filesystem::path& package, std::string_view rangeHeader);
    std::string readWholeFile();
    void useDelivery();
    bool read(char* target, std::size_t length);
    bool writeHeader(lws* client);
};

// Opens a package at the part that the client asks for.
void HttpPort::Exchange::openFile(const std::filesystem::path& package, std::string_view rangeHeader) {
    const std::size_t fileSize = std::filesystem::file_size(package);
    const auto part = requestedRange(rangeHeader, fileSize);
    if (part && part->begin >= part->end) {
        status = HTTP_STATUS_REQ_RANGE_NOT_SATISFIABLE;
        contentRange = "bytes */" + std::to_string(fileSize);
        return;
    }
    const auto [begin, end] = part.value_or(Range{0, fileSize});
    file.open(package, std::ios::binary);
    file.seekg(static_cast<std::streamoff>(begin));
    size = end - begin;
    if (!part) return;
    status = HTTP_STATUS_PARTIAL_CONTENT;
    contentRange =
        "bytes " + std::to_string(begin) + "-" + std::to_string(end - 1) + "/" + std::to_string(fileSize);
}

// Reads and closes the file, so that a test can change its content.
std::string HttpPort::Exchange::readWholeFile() {
    std::string content(size, '\0');
    if (!read(content.data(), size)) throw std::runtime_error("Cannot read " + path + ".");
    file.close();
    return content;
}

// Makes the text of the delivery the content of the reply.
void HttpPort::Exchange::useDelivery() {
    text = reply.delivery.text;
    if (reply.delivery.times > 1) {
        const std::string second =
            "HTTP/1.1 200 OK\r\ncontent-length: " + std::to_string(text.size()) + "\r\n\r\n" + text;
        text += second;
        unannounced = second.size();
    }
    size = text.size();
}

// Reads the next bytes of the content. Returns false if the file has become shorter.
bool HttpPort::Exchange::read(char* target, std::size_t length) {
    if (file.is_open()) return file.read(target, static_cast<std::streamsize>(length)).good();
    text.copy(target, length, written);
    return true;
}

bool HttpPort::Exchange::writeHeader(lws* client) {
    unsigned char buffer[LWS_PRE + maxHeaderSize];
    unsigned char *start = buffer + LWS_PRE, *next = start, *end = buffer + sizeof buffer;
    const auto add = [&](const char* name, std::string_view value) {
        return !lws_add_http_header_by_name(client, reinterpret_cast<const unsigned char*>(name),
                                            reinterpret_cast<const unsigned char*>(value.data()),
                                            static_cast<int>(value.size()), &next, end);
    };
    hasHeader = true;
    return !lws_add_http_common_headers(client, status, type, size - unannounced, &next, end) &&
           (contentRange.empty() || add("content-range:", contentRange)) &&
           (!isCompressed || add("content-encoding:", "gzip")) &&
           (!body.empty() || add("connection:", "close")) &&  // see `endExchange`
           !lws_finalize_write_http_header(client, start, &next, end);
}

HttpPort::HttpPort(Service& service, const Packages& packages, Timers& timers, AddressLimits& limits)
    : service(service), packages(packages), timers(timers) {
    service.admitNewPlayer = [this, &limits] { return limits.admitGuest(handledClient); };
}

HttpPort::~HttpPort() = default;

int HttpPort::handle(lws* client, lws_callback_reasons event, const char* data, std::size_t length) {
    switch (event) {
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE: return closeConnection;  // this port has no WebSockets
        case LWS_CALLBACK_HTTP: return startExchange(client, data);
        case LWS_CALLBACK_HTTP_BODY: return receiveBody(client, data, length);
        case LWS_CALLBACK_HTTP_BODY_COMPLETION: return queueRequest(client);
        case LWS_CALLBACK_HTTP_WRITEABLE: return continueExchange(client);
        case LWS_CALLBACK_CLOSED_HTTP: exchanges.erase(client); return keepOpen;
        default: return keepOpen;
    }
}

void HttpPort::closeStalled() {
    for (const auto& [client, exchange] : exchanges) {
        if (timers.now() - exchange->lastProgress > exchange->timeout()) abandon(client);
    }
}

int HttpPort::startExchange(lws* client, const std::string& path) {
    auto& exchange = exchanges[client];
    exchange = std::make_unique<Exchange>(++lastNumber, timers.now());
    exchange->path = path.substr(std::min(path.size(), path.find_first_not_of('/')));
    const bool isPost = lws_hdr_total_length(client, WSI_TOKEN_POST_URI) > 0;
    return isPost ? keepOpen : startDownload(client, *exchange);
}

// Returns the request whose body is being received. Returns null if a client sends more bytes than its
// request has, for example the next request before it has the reply to this one. Such connections must be
// closed, because libwebsockets would deliver these bytes over and over.
HttpPort::Exchange* HttpPort::incompleteRequest(lws* client) {
    const auto found = exchanges.find(client);
    const bool isIncomplete = found != exchanges.end() && found->second->step == Exchange::Step::receiving;
    return isIncomplete ? found->second.get() : nullptr;
}

int HttpPort::receiveBody(lws* client, const char* bytes, std::size_t length) {
    Exchange* exchange = incompleteRequest(client);
    if (!exchange) return closeConnection;
    if (exchange->body.size() <= maxMessageSize) exchange->body.append(bytes, length);
    return keepOpen;
}

// libwebsockets first reads from all clients and then writes to all of them. Requests are handled during
// writing, so that each reply is sent before the next request is handled.
int HttpPort::queueRequest(lws* client) {
    Exchange* exchange = incompleteRequest(client);
    if (!exchange) return closeConnection;
    exchange->step = Exchange::Step::waiting;
    exchange->lastProgress = timers.now();
    exchange->url = serverUrl(client);
    exchange->acceptsGzip = header(client, WSI_TOKEN_HTTP_ACCEPT_ENCODING).find("gzip") != std::string::npos;
    lws_set_timeout(client, NO_PENDING_TIMEOUT, 0);  // from now on, `closeStalled` checks the time
    return writeWhenReady(client);
}

int HttpPort::continueExchange(lws* client) {
    const auto found = exchanges.find(client);
    if (found == exchanges.end()) return keepOpen;
    Exchange& exchange = *found->second;
    return exchange.step == Exchange::Step::waiting ? handleRequest(client, exchange)
                                                    : writeNextPart(client, exchange);
}

int HttpPort::handleRequest(lws* client, Exchange& exchange) {
    exchange.step = Exchange::Step::replying;
    // A request that is too long gets the same reply as an invalid one.
    if (exchange.body.size() > maxMessageSize) exchange.body.clear();
    handledClient = client;
    exchange.reply = service.handle(exchange.path, exchange.body, exchange.url);
    handledClient = nullptr;
    Delivery& delivery = exchange.reply.delivery;
    exchange.isCompressed = exchange.acceptsGzip && delivery.text.size() > minSizeToCompress;
    if (exchange.isCompressed) delivery.text = gzip(delivery.text);
    exchange.useDelivery();
    if (delivery.isClosed) return closeConnection;
    return delivery.delay > 0 ? writeLater(client, exchange) : writeNextPart(client, exchange);
}

int HttpPort::startDownload(lws* client, Exchange& exchange) {
    constexpr std::string_view folder = "packages/";
    const std::string& path = exchange.path;
    exchange.step = Exchange::Step::replying;
    lws_set_timeout(client, NO_PENDING_TIMEOUT, 0);
    const auto package = path.starts_with(folder) ? packages.find(path.substr(folder.size())) : std::nullopt;
    exchange.type = package ? "application/zip" : "text/plain";
    exchange.status = package ? HTTP_STATUS_OK : HTTP_STATUS_NOT_FOUND;
    if (package) exchange.openFile(*package, header(client, WSI_TOKEN_HTTP_RANGE));
    const Json fault = service.faults().take(path);
    if (fault.isNull()) return writeWhenReady(client);
    const std::string content = exchange.readWholeFile();
    exchange.reply.delivery = Faults::apply(fault, [&] { return content; });
    exchange.useDelivery();
    return exchange.reply.delivery.isClosed ? closeConnection : writeLater(client, exchange);
}

// Starts to write the reply after the delay that a test has ordered.
int HttpPort::writeLater(lws* client, const Exchange& exchange) {
    timers.after(exchange.reply.delivery.delay, [this, client, number = exchange.number] {
        const auto found = exchanges.find(client);
        const bool isStillOpen = found != exchanges.end() && found->second->number == number;
        if (isStillOpen) writeWhenReady(client);
    });
    return keepOpen;
}

int HttpPort::writeNextPart(lws* client, Exchange& exchange) {
    if (!exchange.hasHeader && !exchange.writeHeader(client)) return closeConnection;
    const std::size_t end = std::min(exchange.size, exchange.reply.delivery.bytes);  // a test may cut it off
    const std::size_t length = std::min(chunkSize, end - exchange.written);
    const bool isLast = exchange.written + length == exchange.size;
    std::string buffer(LWS_PRE + length, '\0');  // the library uses the space in front
    if (!exchange.read(buffer.data() + LWS_PRE, length)) return closeConnection;
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (length > 0 && lws_write(client, bytes, length, isLast ? LWS_WRITE_HTTP_FINAL : LWS_WRITE_HTTP) < 0)
        return closeConnection;
    exchange.written += length;
    exchange.lastProgress = timers.now();
    if (exchange.written < end) return writeWhenReady(client);
    return isLast ? endExchange(client, exchange) : closeConnection;
}

int HttpPort::endExchange(lws* client, const Exchange& exchange) {
    service.noteSent(exchange.reply);
    // After a request without a body, the connection has to be closed: if the next request arrived in the
    // same packet, libwebsockets would read it from freed memory.
    const bool isLastRequest = exchange.body.empty();
    exchanges.erase(client);
    return isLastRequest || lws_http_transaction_completed(client) ? closeConnection : keepOpen;
}
