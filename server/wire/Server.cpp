#include "wire/Server.h"

#include <sys/resource.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <deque>
#include <fstream>
#include <limits>
#include <set>
#include <stdexcept>

#include "store/Log.h"
#include "wire/Timeouts.h"

namespace {

// Callbacks of libwebsockets return one of these.
constexpr int keepOpen = 0, closeConnection = -1;

constexpr std::size_t maxRequestSize = 64 * 1024;
constexpr std::size_t chunkSize = 32 * 1024;
constexpr std::size_t maxHeaderSize = 2048;
constexpr std::size_t minSizeToCompress = 1024;
constexpr int maxConnections = 4000;
// One channel may use a fifth of all connections. WebSockets stay open for hours, and other requests still
// need a free connection.
constexpr int channelShare = 5;
constexpr double tickInterval = 0.25;  // seconds
// How many bytes may wait for one WebSocket. A phone that sleeps while the chat is open stops reading, but
// its connection still looks alive.
constexpr std::size_t maxUnread = 256 * 1024;

double secondsNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Returns how many connections the system allows, at most `maxConnections`. Each connection may need two open
// files, its socket and a download. `others` are for the database and the log.
unsigned connectionLimit() {
    constexpr rlim_t others = 50, wanted = 2 * maxConnections + others;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = std::max(files.rlim_cur, std::min(files.rlim_max, wanted));
    setrlimit(RLIMIT_NOFILE, &files);
    return static_cast<unsigned>((std::min(files.rlim_cur, wanted) - others) / 2);
}

Server& serverOf(lws* wsi) {
    return *static_cast<Server*>(lws_context_user(lws_get_context(wsi)));
}

// Runs an action and logs exceptions, because they must not reach libwebsockets. Returns false after an
// exception.
bool runSafely(auto action) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        note(error.what());
        return false;
    }
}

int writeWhenReady(lws* wsi) {
    return lws_callback_on_writable(wsi) < 0 ? closeConnection : keepOpen;
}

std::string header(lws* wsi, lws_token_indexes token) {
    std::string value(static_cast<std::size_t>(std::max(0, lws_hdr_total_length(wsi, token))) + 1, '\0');
    const int length = lws_hdr_copy(wsi, value.data(), static_cast<int>(value.size()), token);
    value.resize(static_cast<std::size_t>(std::max(0, length)));
    return value;
}

// Returns the address at which the client reached the server. A proxy that handles TLS sets
// "x-forwarded-proto".
std::string ownAddress(lws* wsi) {
    constexpr std::string_view name = "x-forwarded-proto:";
    char scheme[8] = "";
    lws_hdr_custom_copy(wsi, scheme, sizeof scheme, name.data(), static_cast<int>(name.size()));
    return (std::string_view(scheme) == "https" ? "https://" : "http://") + header(wsi, WSI_TOKEN_HOST);
}

// The part of a file that a "Range" header asks for. Without a valid header, the whole file.
struct Range {
    std::size_t begin = 0, end = 0;
    bool isPart = false;

    Range(std::string_view text, std::size_t size) : end(size) {
        constexpr std::string_view unit = "bytes=";
        const auto dash = text.find('-');
        if (!text.starts_with(unit) || dash == text.npos || text.find(',') != text.npos) return;
        std::size_t first = 0, last = size - 1;
        const bool hasFirst = read(text.substr(unit.size(), dash - unit.size()), first);
        const bool hasLast = read(text.substr(dash + 1), last);
        if (!hasFirst && !hasLast) return;
        isPart = true;
        begin = hasFirst ? first : size - std::min(size, last);
        if (hasFirst) end = std::min(size, last + 1);
    }
    bool isEmpty() const { return begin >= end; }

private:
    static bool read(std::string_view digits, std::size_t& number) {
        return std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc();
    }
};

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

// An HTTP request and its reply.
struct Server::Exchange {
    std::string path, body, address;
    Service::Reply reply;
    // The content is either `bytes` or, for packages, a file that is read while it is being sent.
    std::string bytes;
    std::ifstream file;
    std::size_t size = 0;
    std::size_t unannounced = 0;  // bytes at the end that are not part of "content-length"
    std::size_t written = 0;
    unsigned status = HTTP_STATUS_OK;
    const char* type = "application/json";
    std::string range;  // the "Content-Range" header
    bool isCompressed = false;
    bool isReceived = false;  // the whole request has arrived
    bool isQueued = false;    // it has arrived, but has not been handled yet
    bool hasHeader = false;
    int number = 0;                      // distinguishes it from later requests on the same connection
    double lastProgress = secondsNow();  // when the request arrived or the client last read something

    double timeout() const { return isReceived ? timeouts::unreadData : timeouts::requestBody; }

    // Reads the next bytes to send. Returns false if the file has become shorter.
    bool read(char* target, std::size_t length) {
        if (file.is_open()) return file.read(target, static_cast<std::streamsize>(length)).good();
        bytes.copy(target, length, written);
        return true;
    }
    std::string readAll() {
        std::string all(size, '\0');
        read(all.data(), size);
        file.close();
        return all;
    }
    // Adds a second reply with its own header, for tests.
    void addSecondReply(const std::string& text) {
        const std::string second =
            "HTTP/1.1 200 OK\r\ncontent-length: " + std::to_string(text.size()) + "\r\n\r\n" + text;
        bytes += second;
        unannounced = second.size();
    }
};

// A client of a channel. Frames wait in a queue until the socket can take them.
struct Server::Connection : Peer {
    Connection(Server& server, lws* wsi, std::string address, Channel& channel)
        : server(server), wsi(wsi), address(std::move(address)), channel(channel) {}

    void send(const std::string& text, const std::string& kind) override {
        const Delivery delivery = Faults::apply(server.service.faults().take(kind), [&] { return text; });
        if (delivery.isDropped) return;
        if (delivery.isClosed) return close();
        for (int i = 0; i < delivery.times; ++i) {
            const std::string frame = delivery.text.substr(0, delivery.bytes);
            if (delivery.delay > 0) {
                sendLater(frame, delivery.delay);
            } else {
                queue(frame);
            }
        }
    }
    const std::string& path() const override { return address; }
    void close() override {
        if (!isClosing) startTimeout();
        isClosing = true;
        lws_callback_on_writable(wsi);  // the connection closes after the last frame has been sent
    }

    void startTimeout() {
        const bool isRunning = !frames.empty();
        if (!isRunning) lastProgress = secondsNow();
    }
    double timeout() const {
        return isClosing || !frames.empty() ? timeouts::unreadData : std::numeric_limits<double>::infinity();
    }
    void queue(const std::string& frame) {
        startTimeout();
        unreadBytes += frame.size();
        frames.push_back(frame);
        lws_callback_on_writable(wsi);
        if (unreadBytes > maxUnread) lws_set_timeout(wsi, PENDING_TIMEOUT_CLOSE_SEND, LWS_TO_KILL_ASYNC);
    }
    void sendLater(const std::string& frame, double delay) {
        server.after(delay, [&server = server, wsi = wsi, self = this, frame] {
            const auto found = server.connections.find(wsi);
            const bool isStillOpen = found != server.connections.end() && found->second.get() == self;
            if (isStillOpen) self->queue(frame);
        });
    }

    Server& server;
    lws* wsi;
    std::string address;
    Channel& channel;
    std::deque<std::string> frames;
    std::size_t unreadBytes = 0;  // bytes in `frames`
    std::string incoming;
    bool isClosing = false;
    double lastProgress = 0;  // when the oldest frame was queued, or when the client last read something
};

struct Server::Alarm {
    lws_sorted_usec_list_t timer{};  // must be the first member, because the library passes back its address
    Server* server = nullptr;
    std::function<void()> action;
};

Server::Server(const Settings& settings, Service& service, const Packages& packages)
    : service(service),
      packages(packages),
      speed(settings.speed),
      limits(settings.connectionsEach, settings.guestsEach) {
    static const lws_protocols httpProtocols[] = {{"http", onHttp, 0, 0, 0, nullptr, 0}, {}};
    static const lws_protocols socketProtocols[] = {{"channels", onSocket, 0, 0, 0, nullptr, 0}, {}};
    lws_set_log_level(LLL_ERR, [](int, const char* line) {
        const std::string_view text(line);
        note("Network: " + std::string(text.substr(0, text.find('\n'))));
    });
    lws_context_creation_info info{};
    info.options = LWS_SERVER_OPTION_EXPLICIT_VHOSTS;
    info.gid = info.uid = static_cast<decltype(info.uid)>(-1);
    info.fd_limit_per_thread = connectionLimit();
    maxPerChannel = static_cast<int>(info.fd_limit_per_thread) / channelShare;
    info.user = this;
    info.ka_time = timeouts::keepAliveIdle;
    info.ka_probes = timeouts::keepAliveProbes;
    info.ka_interval = timeouts::keepAliveInterval;
    context = lws_create_context(&info);
    if (!context) throw std::runtime_error("The server cannot start.");
    http = listen(settings, settings.httpPort, httpProtocols);
    sockets = listen(settings, settings.socketPort, socketProtocols);
    if (!http || !sockets) {
        lws_context_destroy(context);
        throw std::runtime_error("Cannot listen on " + settings.host +
                                 ": a port is already in use, or this machine does not have that address.");
    }
    if (settings.parent > 0) watchParent(settings.parent);
    service.admitsGuest = [this] { return limits.allowsGuest(requestingClient); };
    tick();
    tickService();
}

Server::~Server() {
    lws_context_destroy(context);
}

lws_vhost* Server::listen(const Settings& settings, int port, const lws_protocols* protocols) {
    lws_context_creation_info info{};
    info.port = port;
    info.iface = settings.host.c_str();
    info.protocols = protocols;
    info.vhost_name = protocols->name;
    info.options = LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND;
    if (settings.host.find(':') == std::string::npos) info.options |= LWS_SERVER_OPTION_DISABLE_IPV6;
    info.timeout_secs_ah_idle = timeouts::requestHeader;
    info.keepalive_timeout = timeouts::betweenRequests;
    static lws_retry_bo_t pings{};
    pings.secs_since_valid_ping = timeouts::pingInterval;
    pings.secs_since_valid_hangup = timeouts::pingInterval + timeouts::pong;
    info.retry_and_idle_policy = &pings;
    lws_vhost* vhost = lws_create_vhost(context, &info);
    return vhost && lws_get_vhost_listen_port(vhost) > 0 ? vhost : nullptr;
}

int Server::httpPort() const {
    return lws_get_vhost_listen_port(http);
}

int Server::socketPort() const {
    return lws_get_vhost_listen_port(sockets);
}

void Server::run() {
    while (!isStopped && lws_service(context, 0) >= 0) {
    }
}

void Server::stop() {
    isStopped = true;
    lws_cancel_service(context);
}

void Server::watchParent(int parent) {
    if (getppid() != parent) return stop();
    after(0.5, [this, parent] { watchParent(parent); });
}

void Server::tick() {
    after(tickInterval, [this] { tick(); });
    std::set<Channel*> all;
    for (const auto& [path, channel] : channels) all.insert(channel);
    for (Channel* channel : all) channel->tick();
    closeStalled();
}

// After an error, such as a full disk, this waits for a minute before it tries again. Duels are not affected.
void Server::tickService() {
    constexpr double pauseAfterError = 60;
    const bool isDone = runSafely([this] { service.tick(); });
    after(isDone ? tickInterval : pauseAfterError, [this] { tickService(); });
}

// Closes connections on which a request or a reply makes no progress.
void Server::closeStalled() {
    const auto closeStalledOf = [this, now = secondsNow()](const auto& all) {
        for (const auto& [wsi, one] : all) {
            if ((now - one->lastProgress) * speed > one->timeout())
                lws_set_timeout(wsi, PENDING_TIMEOUT_HTTP_CONTENT, LWS_TO_KILL_ASYNC);
        }
    };
    closeStalledOf(exchanges);
    closeStalledOf(connections);
}

void Server::after(double seconds, std::function<void()> action) {
    auto alarm = std::make_unique<Alarm>();
    Alarm* key = alarm.get();
    alarm->server = this;
    alarm->action = std::move(action);
    const auto ring = [](lws_sorted_usec_list_t* timer) {
        Alarm* ringing = reinterpret_cast<Alarm*>(timer);
        const auto entry = ringing->server->alarms.extract(ringing);
        runSafely(entry.mapped()->action);
    };
    alarms.emplace(key, std::move(alarm));
    lws_sul_schedule(context, 0, &key->timer, ring,
                     static_cast<lws_usec_t>(seconds / speed * LWS_US_PER_SEC));
}

bool Server::countConnection(lws* wsi, lws_callback_reasons reason, const void* in) {
    // Here, `in` is not a pointer but the file descriptor of the socket.
    if (reason == LWS_CALLBACK_FILTER_NETWORK_CONNECTION)
        return limits.allowsConnection(static_cast<int>(reinterpret_cast<std::intptr_t>(in)));
    if (reason == LWS_CALLBACK_SERVER_NEW_CLIENT_INSTANTIATED)
        limits.add(wsi, static_cast<int>(lws_get_socket_fd(wsi)));
    if (reason == LWS_CALLBACK_WSI_DESTROY) limits.remove(wsi);
    return true;
}

// --- Requests

int Server::onHttp(lws* wsi, lws_callback_reasons reason, void*, void* in, std::size_t length) {
    int result = closeConnection;
    runSafely([&] {
        Server& server = serverOf(wsi);
        if (server.countConnection(wsi, reason, in))
            result = server.serveHttp(wsi, reason, static_cast<const char*>(in), length);
    });
    return result;
}

int Server::serveHttp(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length) {
    switch (reason) {
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE: return closeConnection;  // this port has no WebSockets
        case LWS_CALLBACK_HTTP: return startExchange(wsi, in);
        case LWS_CALLBACK_HTTP_BODY: return readBody(wsi, in, length);
        case LWS_CALLBACK_HTTP_BODY_COMPLETION: return queueRequest(wsi);
        case LWS_CALLBACK_HTTP_WRITEABLE: return writeReply(wsi);
        case LWS_CALLBACK_CLOSED_HTTP: exchanges.erase(wsi); return keepOpen;
        default: return keepOpen;
    }
}

int Server::startExchange(lws* wsi, const std::string& path) {
    static int number = 0;
    auto& exchange = exchanges[wsi];
    exchange = std::make_unique<Exchange>();
    exchange->path = path.substr(std::min(path.size(), path.find_first_not_of('/')));
    exchange->number = ++number;
    const bool isPost = lws_hdr_total_length(wsi, WSI_TOKEN_POST_URI) > 0;
    return isPost ? keepOpen : sendPackage(wsi, exchange->path);
}

// Returns the request whose body is being received. Returns null if a client sends more bytes than its
// request has, for example the next request before it has the reply to this one. Such connections must be
// closed, because libwebsockets would deliver these bytes over and over.
Server::Exchange* Server::pendingRequest(lws* wsi) {
    const auto found = exchanges.find(wsi);
    return found == exchanges.end() || found->second->isReceived ? nullptr : found->second.get();
}

int Server::readBody(lws* wsi, const char* bytes, std::size_t length) {
    Exchange* exchange = pendingRequest(wsi);
    if (!exchange) return closeConnection;
    if (exchange->body.size() <= maxRequestSize) exchange->body.append(bytes, length);
    return keepOpen;
}

// libwebsockets first reads from all clients and then writes to all of them. Requests are handled during
// writing, so that each reply is sent before the next request is handled.
int Server::queueRequest(lws* wsi) {
    Exchange* exchange = pendingRequest(wsi);
    if (!exchange) return closeConnection;
    exchange->isReceived = exchange->isQueued = true;
    exchange->lastProgress = secondsNow();
    exchange->address = ownAddress(wsi);
    exchange->isCompressed = header(wsi, WSI_TOKEN_HTTP_ACCEPT_ENCODING).find("gzip") != std::string::npos;
    lws_set_timeout(wsi, NO_PENDING_TIMEOUT, 0);
    return writeWhenReady(wsi);
}

int Server::handleRequest(lws* wsi, Exchange& exchange) {
    exchange.isQueued = false;
    // A request that is too long gets the same reply as an invalid one.
    if (exchange.body.size() > maxRequestSize) exchange.body.clear();
    requestingClient = wsi;
    exchange.reply = service.handle(exchange.path, exchange.body, exchange.address);
    std::string& text = exchange.reply.delivery.text;
    exchange.isCompressed = exchange.isCompressed && text.size() > minSizeToCompress;
    if (exchange.isCompressed) text = gzip(text);
    if (!startReply(exchange)) return closeConnection;
    return exchange.reply.delivery.delay > 0 ? writeLater(wsi, exchange) : writeReply(wsi);
}

// Returns false if a test wants no reply to be sent.
bool Server::startReply(Exchange& exchange) {
    const Delivery& delivery = exchange.reply.delivery;
    exchange.bytes = delivery.text;
    if (delivery.times > 1) exchange.addSecondReply(delivery.text);
    exchange.size = exchange.bytes.size();
    return !delivery.isClosed;
}

int Server::writeLater(lws* wsi, const Exchange& exchange) {
    const double delay = exchange.reply.delivery.delay;
    if (delay <= 0) return writeWhenReady(wsi);
    after(delay, [this, wsi, number = exchange.number] {
        const auto found = exchanges.find(wsi);
        const bool isStillOpen = found != exchanges.end() && found->second->number == number;
        if (isStillOpen) lws_callback_on_writable(wsi);
    });
    return keepOpen;
}

int Server::sendPackage(lws* wsi, const std::string& path) {
    constexpr std::string_view folder = "packages/";
    Exchange& exchange = *exchanges[wsi];
    const auto file = path.starts_with(folder) ? packages.find(path.substr(folder.size())) : std::nullopt;
    exchange.type = file ? "application/zip" : "text/plain";
    exchange.status = file ? HTTP_STATUS_OK : HTTP_STATUS_NOT_FOUND;
    if (file) selectRange(wsi, exchange, *file);
    exchange.isReceived = true;
    lws_set_timeout(wsi, NO_PENDING_TIMEOUT, 0);
    if (const Json fault = service.faults().take(path); fault.isObject()) {
        exchange.reply.delivery = Faults::apply(fault, [&] { return exchange.readAll(); });
        if (!startReply(exchange)) return closeConnection;
    }
    return writeLater(wsi, exchange);
}

// Opens the file and selects the part that the "Range" header asks for.
void Server::selectRange(lws* wsi, Exchange& exchange, const std::filesystem::path& file) {
    const std::size_t size = std::filesystem::file_size(file);
    const Range range(header(wsi, WSI_TOKEN_HTTP_RANGE), size);
    if (range.isPart && range.isEmpty()) {
        exchange.status = HTTP_STATUS_REQ_RANGE_NOT_SATISFIABLE;
        exchange.range = "bytes */" + std::to_string(size);
        return;
    }
    exchange.file.open(file, std::ios::binary);
    exchange.file.seekg(static_cast<std::streamoff>(range.begin));
    exchange.size = range.end - range.begin;
    if (!range.isPart) return;
    exchange.status = HTTP_STATUS_PARTIAL_CONTENT;
    exchange.range = "bytes " + std::to_string(range.begin) + "-" + std::to_string(range.end - 1) + "/" +
                     std::to_string(size);
}

bool Server::writeHeader(lws* wsi, Exchange& exchange) {
    unsigned char buffer[LWS_PRE + maxHeaderSize];
    unsigned char *start = buffer + LWS_PRE, *next = start, *end = buffer + sizeof buffer;
    const auto addHeader = [&](const char* name, std::string_view value) {
        return !lws_add_http_header_by_name(wsi, reinterpret_cast<const unsigned char*>(name),
                                            reinterpret_cast<const unsigned char*>(value.data()),
                                            static_cast<int>(value.size()), &next, end);
    };
    const bool isFine = !lws_add_http_common_headers(wsi, exchange.status, exchange.type,
                                                     exchange.size - exchange.unannounced, &next, end) &&
                        (exchange.range.empty() || addHeader("content-range:", exchange.range)) &&
                        (!exchange.isCompressed || addHeader("content-encoding:", "gzip")) &&
                        (!exchange.body.empty() || addHeader("connection:", "close")) &&
                        !lws_finalize_write_http_header(wsi, start, &next, end);
    exchange.hasHeader = true;
    return isFine;
}

int Server::writeReply(lws* wsi) {
    const auto found = exchanges.find(wsi);
    if (found == exchanges.end()) return keepOpen;
    Exchange& exchange = *found->second;
    if (exchange.isQueued) return handleRequest(wsi, exchange);
    if (!exchange.hasHeader && !writeHeader(wsi, exchange)) return closeConnection;
    const std::size_t size = std::min(exchange.size, exchange.reply.delivery.bytes);
    const std::size_t length = std::min(chunkSize, size - exchange.written);
    const bool isLast = exchange.written + length == exchange.size;
    std::string buffer(LWS_PRE + length, '\0');
    if (!exchange.read(buffer.data() + LWS_PRE, length)) return closeConnection;
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (length > 0 && lws_write(wsi, bytes, length, isLast ? LWS_WRITE_HTTP_FINAL : LWS_WRITE_HTTP) < 0)
        return closeConnection;
    exchange.written += length;
    exchange.lastProgress = secondsNow();
    if (exchange.written < size) return writeWhenReady(wsi);
    if (!isLast) return closeConnection;  // a test wants the reply to break off here
    service.noteWritten(exchange.reply);
    // After a request without a body, the connection has to be closed: if the next request arrived in the
    // same packet, libwebsockets would read it from freed memory.
    const bool isLastRequest = exchange.body.empty();
    exchanges.erase(found);
    return isLastRequest || lws_http_transaction_completed(wsi) ? closeConnection : keepOpen;
}

// --- WebSockets

int Server::onSocket(lws* wsi, lws_callback_reasons reason, void*, void* in, std::size_t length) {
    int result = closeConnection;
    runSafely([&] {
        Server& server = serverOf(wsi);
        if (server.countConnection(wsi, reason, in))
            result = server.serveSocket(wsi, reason, static_cast<const char*>(in), length);
    });
    return result;
}

int Server::serveSocket(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length) {
    const auto connection = connections.find(wsi);
    const bool isKnown = connection != connections.end();
    switch (reason) {
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE:
            return std::string_view(in) == "websocket" ? keepOpen : closeConnection;
        case LWS_CALLBACK_HTTP:
            return closeConnection;  // plain HTTP requests are not handled here and would hang
        case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION: return openChannel(wsi) ? keepOpen : closeConnection;
        case LWS_CALLBACK_ESTABLISHED:
            if (isKnown) connection->second->channel.enter(*connection->second);
            return keepOpen;
        case LWS_CALLBACK_RECEIVE: return receive(wsi, in, length);
        case LWS_CALLBACK_SERVER_WRITEABLE: return writeFrame(wsi);
        case LWS_CALLBACK_CLOSED:
        case LWS_CALLBACK_WSI_DESTROY:
            if (!isKnown) return keepOpen;
            connection->second->channel.leave(*connection->second);
            connections.erase(connection);
            return keepOpen;
        default: return keepOpen;
    }
}

bool Server::openChannel(lws* wsi) {
    const std::string path = header(wsi, WSI_TOKEN_GET_URI);
    const auto channel = channels.find(path);
    if (channel == channels.end()) return false;
    const auto isOnSameChannel = [&](const auto& other) { return &other.second->channel == channel->second; };
    if (std::ranges::count_if(connections, isOnSameChannel) >= maxPerChannel) return false;
    connections[wsi] = std::make_unique<Connection>(*this, wsi, path, *channel->second);
    return true;
}

int Server::receive(lws* wsi, const char* bytes, std::size_t length) {
    Connection& connection = *connections.at(wsi);
    connection.incoming.append(bytes, length);
    if (connection.incoming.size() > maxRequestSize) return closeConnection;
    if (!lws_is_final_fragment(wsi) || lws_remaining_packet_payload(wsi) > 0) return keepOpen;
    const std::string text = std::exchange(connection.incoming, {});
    service.noteReceived(connection.address, text);
    if (!connection.isClosing) connection.channel.receive(connection, text);
    return keepOpen;
}

int Server::writeFrame(lws* wsi) {
    Connection& connection = *connections.at(wsi);
    if (connection.frames.empty()) return connection.isClosing ? closeConnection : keepOpen;
    std::string buffer(LWS_PRE, '\0');
    buffer += connection.frames.front();
    const std::size_t length = connection.frames.front().size();
    connection.unreadBytes -= length;
    connection.lastProgress = secondsNow();
    connection.frames.pop_front();
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (lws_write(wsi, bytes, length, LWS_WRITE_TEXT) < 0) return closeConnection;
    if (!connection.frames.empty() || connection.isClosing) lws_callback_on_writable(wsi);
    return keepOpen;
}
