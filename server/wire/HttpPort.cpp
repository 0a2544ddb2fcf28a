// Requests and downloads over HTTP. libwebsockets reports each step of a connection as an event, and `handle`
// calls the function for this step. The steps are:
//     a request (POST):  startExchange, receiveBody, queueRequest, answerRequest, writeNextPart
//     a download (GET):  startExchange, startDownload, writeNextPart
// `continueExchange` calls the last two steps of a request. `writeNextPart` is repeated until the client has
// read the whole reply. The results of all these functions tell libwebsockets whether to keep the connection
// open.
#include "wire/HttpPort.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "wire/HttpReply.h"
#include "wire/Network.h"
#include "wire/Timeouts.h"

namespace {

constexpr std::size_t partSize = 32 * 1024;

// Returns the URL at which the client reached the server. A proxy that handles TLS sets "x-forwarded-proto".
std::string serverUrl(lws* client) {
    constexpr std::string_view name = "x-forwarded-proto:";
    char scheme[8] = "";
    lws_hdr_custom_copy(client, scheme, sizeof scheme, name.data(), static_cast<int>(name.size()));
    return (std::string_view(scheme) == "https" ? "https://" : "http://") + header(client, WSI_TOKEN_HOST);
}

std::string withoutLeadingSlashes(const std::string& path) {
    const auto start = path.find_first_not_of('/');
    return start == path.npos ? "" : path.substr(start);
}

// Turns off the timeout of libwebsockets. From now on, `closeStalled` checks the time.
void useOwnTimeout(lws* client) {
    lws_set_timeout(client, NO_PENDING_TIMEOUT, 0);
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
    double lastProgress;  // when `step` last changed, or when the client last read a part of the reply

    std::string path, body;
    std::string serverUrl;
    bool acceptsGzip = false;

    // The service's reply. For a download, it contains only the faults that a test has requested.
    Service::Reply serviceReply;
    HttpReply httpReply;  // the header and body that are sent

    bool isTooLong() const { return body.size() > maxMessageSize; }
    double timeout() const { return step == Step::receiving ? timeouts::requestBody : timeouts::unreadData; }
    // After a request without a body, such as a download, the connection has to be closed: if the next
    // request arrived in the same packet, libwebsockets would read it from freed memory.
    bool closesConnection() const { return body.empty() || isTooLong(); }
};

HttpPort::HttpPort(Service& service, const Packages& packages, Timers& timers, AddressLimits& limits)
    : service(service), packages(packages), timers(timers), limits(limits) {}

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
        if (timers.now() - exchange->lastProgress > exchange->timeout()) closeSoon(client);
    }
}

int HttpPort::startExchange(lws* client, const std::string& path) {
    auto& exchange = exchanges[client];
    exchange = std::make_unique<Exchange>(++lastNumber, timers.now());
    exchange->path = withoutLeadingSlashes(path);
    const bool isPost = lws_hdr_total_length(client, WSI_TOKEN_POST_URI) > 0;
    return isPost ? keepOpen : startDownload(client, *exchange);
}

// --- Downloads

int HttpPort::startDownload(lws* client, Exchange& exchange) {
    constexpr std::string_view folder = "packages/";
    const std::string& path = exchange.path;
    exchange.step = Exchange::Step::replying;
    useOwnTimeout(client);
    const auto package =
        path.starts_with(folder) ? packages.provide(path.substr(folder.size())) : std::nullopt;
    if (package) {
        exchange.httpReply.usePackage(*package, header(client, WSI_TOKEN_HTTP_RANGE));
    } else {
        exchange.httpReply.useNotFound();
    }
    const Json fault = service.faults().take(path);
    if (!fault.isNull()) applyFault(exchange, fault);
    const Delivery& delivery = exchange.serviceReply.delivery;
    if (delivery.isClosed) return closeConnection;
    return delivery.delay > 0 ? writeLater(client, exchange) : writeWhenReady(client);
}

// Applies a test's fault to a download.
void HttpPort::applyFault(Exchange& exchange, const Json& fault) {
    HttpReply& reply = exchange.httpReply;
    std::string content(reply.size(), '\0');
    if (!reply.read(content.data(), content.size()))
        throw std::runtime_error("Cannot read " + exchange.path + ".");
    Delivery& delivery = exchange.serviceReply.delivery;
    delivery = Faults::apply(fault, std::move(content));
    reply.replaceBody(delivery.text);
    if (delivery.isRepeated) reply.appendCopy();
}

// --- Requests

// Returns the request whose body is being received, or null if the client sends more bytes than the request
// has, for example because it does not wait for the reply. The caller must then close the connection, because
// libwebsockets would deliver the extra bytes over and over.
HttpPort::Exchange* HttpPort::incompleteRequest(lws* client) {
    const auto found = exchanges.find(client);
    const bool isIncomplete = found != exchanges.end() && found->second->step == Exchange::Step::receiving;
    return isIncomplete ? found->second.get() : nullptr;
}

int HttpPort::receiveBody(lws* client, const char* bytes, std::size_t length) {
    Exchange* exchange = incompleteRequest(client);
    if (!exchange) return closeConnection;
    // The rest of a body that is too long is skipped.
    if (!exchange->isTooLong()) exchange->body.append(bytes, length);
    return keepOpen;
}

// libwebsockets first reads from all clients and then writes to all of them. Requests are handled during
// writing, so that each reply is sent before the next request is handled.
int HttpPort::queueRequest(lws* client) {
    Exchange* exchange = incompleteRequest(client);
    if (!exchange) return closeConnection;
    exchange->step = Exchange::Step::waiting;
    exchange->lastProgress = timers.now();
    exchange->serverUrl = serverUrl(client);
    exchange->acceptsGzip = header(client, WSI_TOKEN_HTTP_ACCEPT_ENCODING).find("gzip") != std::string::npos;
    useOwnTimeout(client);
    return writeWhenReady(client);
}

int HttpPort::continueExchange(lws* client) {
    const auto found = exchanges.find(client);
    if (found == exchanges.end()) return keepOpen;
    Exchange& exchange = *found->second;
    return exchange.step == Exchange::Step::waiting ? answerRequest(client, exchange)
                                                    : writeNextPart(client, exchange);
}

int HttpPort::answerRequest(lws* client, Exchange& exchange) {
    exchange.step = Exchange::Step::replying;
    static const std::string invalidBody;  // the service rejects an empty body
    exchange.serviceReply = service.handle(
        exchange.path, exchange.isTooLong() ? invalidBody : exchange.body,
        {.serverUrl = exchange.serverUrl, .admitNewPlayer = [&] { return limits.admitGuest(client); }});
    const Delivery& delivery = exchange.serviceReply.delivery;
    exchange.httpReply.useJson(delivery.text, exchange.acceptsGzip);
    if (delivery.isRepeated) exchange.httpReply.appendCopy();
    if (delivery.isClosed) return closeConnection;
    return delivery.delay > 0 ? writeLater(client, exchange) : writeNextPart(client, exchange);
}

// --- Sending a reply

// Starts to send the reply after the delay that a test has requested.
int HttpPort::writeLater(lws* client, const Exchange& exchange) {
    timers.after(exchange.serviceReply.delivery.delay, [this, client, number = exchange.number] {
        const auto found = exchanges.find(client);
        const bool isStillOpen = found != exchanges.end() && found->second->number == number;
        if (isStillOpen) writeWhenReady(client);
    });
    return keepOpen;
}

int HttpPort::writeNextPart(lws* client, Exchange& exchange) {
    HttpReply& reply = exchange.httpReply;
    if (!reply.isHeaderWritten() && !reply.writeHeader(client, exchange.closesConnection()))
        return closeConnection;
    // If a test cuts the reply short, the connection is closed before the whole reply has been sent.
    const std::size_t end = std::min(reply.size(), exchange.serviceReply.delivery.maxBytes);
    std::string part(std::min(partSize, end - reply.position()), '\0');
    if (!reply.read(part.data(), part.size())) return closeConnection;
    const bool isComplete = reply.position() == reply.size();
    if (!part.empty() && !writeBytes(client, part, isComplete ? LWS_WRITE_HTTP_FINAL : LWS_WRITE_HTTP))
        return closeConnection;
    exchange.lastProgress = timers.now();
    if (isComplete) return endExchange(client, exchange);
    const bool isCut = reply.position() == end;
    return isCut ? closeConnection : writeWhenReady(client);
}

int HttpPort::endExchange(lws* client, const Exchange& exchange) {
    service.noteSent(exchange.serviceReply);
    const bool closesConnection = exchange.closesConnection();
    exchanges.erase(client);  // deletes `exchange`
    if (closesConnection) return closeConnection;
    return lws_http_transaction_completed(client) ? closeConnection : keepOpen;
}
