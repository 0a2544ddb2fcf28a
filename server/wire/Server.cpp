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
#include "wire/Lifetimes.h"

namespace {

constexpr std::size_t largestRequest = 64 * 1024;
constexpr std::size_t portion = 32 * 1024;
constexpr std::size_t headLength = 2048;
constexpr std::size_t worthPacking = 1024;
constexpr int mostConnections = 4000;
// The part of them that one channel may take: its sockets stay silent for hours, and whoever wants something
// else must find a free place.
constexpr int shareOfChannel = 5;  // a fifth
constexpr double tickEvery = 0.25;
// Waiting for one socket. A phone that sleeps with the chat open reads no more, but still looks alive.
constexpr std::size_t mostUnread = 256 * 1024;

double secondsNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// As many connections as the system allows: each may have a file open besides, and the store has some.
unsigned allowedConnections() {
    constexpr rlim_t others = 50, wanted = 2 * mostConnections + others;
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::max(limit.rlim_cur, std::min(limit.rlim_max, wanted));
    setrlimit(RLIMIT_NOFILE, &limit);
    return static_cast<unsigned>((std::min(limit.rlim_cur, wanted) - others) / 2);
}

Server& serverOf(lws* wsi) {
    return *static_cast<Server*>(lws_context_user(lws_get_context(wsi)));
}

// Nothing may be thrown into the library. What fails, a full disk for instance, costs this connection alone.
int guarded(auto action) {
    try {
        return action();
    } catch (const std::exception& fault) {
        note(fault.what());
        return -1;
    }
}

std::string header(lws* wsi, lws_token_indexes token) {
    std::string value(static_cast<std::size_t>(std::max(0, lws_hdr_total_length(wsi, token))) + 1, '\0');
    const int length = lws_hdr_copy(wsi, value.data(), static_cast<int>(value.size()), token);
    value.resize(static_cast<std::size_t>(std::max(0, length)));
    return value;
}

// Where the client reached the server. A proxy that speaks TLS for it says so.
std::string ownAddress(lws* wsi) {
    constexpr std::string_view name = "x-forwarded-proto:";
    char scheme[8] = "";
    lws_hdr_custom_copy(wsi, scheme, sizeof scheme, name.data(), static_cast<int>(name.size()));
    return (std::string_view(scheme) == "https" ? "https://" : "http://") + header(wsi, WSI_TOKEN_HOST);
}

// The bytes that a "Range" header asks for. Without one, or with one of another form, all of them.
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
        throw std::runtime_error("A reply cannot be packed.");
    }
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

}  // namespace

// One HTTP request and the answer on its way back.
struct Server::Exchange {
    std::string path, body, address;
    Service::Reply reply;
    std::string bytes;        // of the answer,
    std::ifstream file;       // or where they are read as they leave: a package is long, and many want it
    std::size_t size = 0;     // of the answer
    std::size_t surplus = 0;  // bytes at its end that its head does not announce
    std::size_t written = 0;
    unsigned status = HTTP_STATUS_OK;
    const char* type = "application/json";
    std::string range;  // value of "Content-Range"
    bool isPacked = false;
    bool isAnswered = false;
    bool isWaiting = false;  // for its answer to be worked out
    bool hasHead = false;
    int number = 0;               // tells it from a later one on the same connection
    double moved = secondsNow();  // when it came, or the client last took some of the answer

    double patience() const { return isAnswered ? lifetimes::withoutReader : lifetimes::withoutBody; }

    // The next bytes to write; false when the file has become shorter.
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
    void addAgain(const std::string& text) {
        const std::string again =
            "HTTP/1.1 200 OK\r\ncontent-length: " + std::to_string(text.size()) + "\r\n\r\n" + text;
        bytes += again;
        surplus = again.size();
    }
};

// One client of a channel. Frames wait here until the socket can take them.
struct Server::Connection : Peer {
    Connection(Server& server, lws* wsi, std::string address, Channel& channel)
        : server(server), wsi(wsi), address(std::move(address)), channel(channel) {}

    void send(const std::string& text, const std::string& kind) override {
        const Delivery delivery = Faults::spoil(server.service.faults().take(kind), [&] { return text; });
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
        if (!std::exchange(isClosing, true)) beginToWait();
        lws_callback_on_writable(wsi);
    }

    void beginToWait() {
        if (frames.empty()) moved = secondsNow();
    }
    double patience() const {
        return isClosing || !frames.empty() ? lifetimes::withoutReader
                                            : std::numeric_limits<double>::infinity();
    }
    void queue(const std::string& frame) {
        beginToWait();
        unread += frame.size();
        frames.push_back(frame);
        lws_callback_on_writable(wsi);
        if (unread > mostUnread) lws_set_timeout(wsi, PENDING_TIMEOUT_CLOSE_SEND, LWS_TO_KILL_ASYNC);
    }
    void sendLater(const std::string& frame, double delay) {
        server.after(delay, [&server = server, wsi = wsi, self = this, frame] {
            const auto still = server.connections.find(wsi);
            if (still != server.connections.end() && still->second.get() == self) self->queue(frame);
        });
    }

    Server& server;
    lws* wsi;
    std::string address;
    Channel& channel;
    std::deque<std::string> frames;
    std::size_t unread = 0;  // bytes of them
    std::string incoming;
    bool isClosing = false;
    double moved = 0;  // when what waits began to, or the client last took some of it
};

struct Server::Alarm {
    lws_sorted_usec_list_t timer{};  // first: the library hands back its address
    Server* server = nullptr;
    std::function<void()> action;
};

Server::Server(const Settings& settings, Service& service, const Packages& packages)
    : service(service),
      packages(packages),
      speed(settings.speed),
      visitors(settings.connectionsEach, settings.guestsEach) {
    static const lws_protocols httpProtocols[] = {{"http", onHttp, 0, 0, 0, nullptr, 0}, {}};
    static const lws_protocols socketProtocols[] = {{"channels", onSocket, 0, 0, 0, nullptr, 0}, {}};
    lws_set_log_level(LLL_ERR, [](int, const char* line) {
        const std::string_view text(line);
        note("E: " + std::string(text.substr(0, text.find('\n'))));
    });
    lws_context_creation_info info{};
    info.options = LWS_SERVER_OPTION_EXPLICIT_VHOSTS;
    info.gid = info.uid = static_cast<decltype(info.uid)>(-1);
    info.fd_limit_per_thread = allowedConnections();
    mostOfChannel = static_cast<int>(info.fd_limit_per_thread) / shareOfChannel;
    info.user = this;
    info.ka_time = lifetimes::silence;
    info.ka_probes = lifetimes::questions;
    info.ka_interval = lifetimes::betweenQuestions;
    context = lws_create_context(&info);
    if (!context) throw std::runtime_error("The server cannot start.");
    http = listen(settings, settings.httpPort, httpProtocols);
    sockets = listen(settings, settings.socketPort, socketProtocols);
    if (!http || !sockets) {
        lws_context_destroy(context);
        throw std::runtime_error("It cannot listen at " + settings.host +
                                 ", because a port is taken already or this machine has no such address.");
    }
    if (settings.parent > 0) endWith(settings.parent);
    service.admitsGuest = [this] { return visitors.bringGuest(asking); };
    tick();
    serveTime();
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
    info.timeout_secs_ah_idle = lifetimes::withoutHead;
    info.keepalive_timeout = lifetimes::idle;
    static lws_retry_bo_t pings{};
    pings.secs_since_valid_ping = lifetimes::betweenPings;
    pings.secs_since_valid_hangup = lifetimes::betweenPings + lifetimes::untilPong;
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

void Server::endWith(int parent) {
    if (getppid() != parent) return stop();
    after(0.5, [this, parent] { endWith(parent); });
}

void Server::tick() {
    after(tickEvery, [this] { tick(); });
    std::set<Channel*> all;
    for (const auto& [path, channel] : channels) all.insert(channel);
    for (Channel* channel : all) channel->tick();
    endStalled();
}

// What fails, on a full disk for instance, is tried again after a while, and holds up no duel.
void Server::serveTime() {
    constexpr double pause = 60;
    const int result = guarded([this] { return service.tick(), 0; });
    after(result == 0 ? tickEvery : pause, [this] { serveTime(); });
}

// Nobody keeps a place with half a request, or an answer that he does not read.
void Server::endStalled() {
    const auto end = [this, now = secondsNow()](const auto& all) {
        for (const auto& [wsi, one] : all) {
            if ((now - one->moved) * speed > one->patience())
                lws_set_timeout(wsi, PENDING_TIMEOUT_HTTP_CONTENT, LWS_TO_KILL_ASYNC);
        }
    };
    end(exchanges);
    end(connections);
}

void Server::after(double seconds, std::function<void()> action) {
    auto alarm = std::make_unique<Alarm>();
    Alarm* key = alarm.get();
    alarm->server = this;
    alarm->action = std::move(action);
    const auto ring = [](lws_sorted_usec_list_t* timer) {
        Alarm* ringing = reinterpret_cast<Alarm*>(timer);
        const auto entry = ringing->server->alarms.extract(ringing);
        guarded([&] { return entry.mapped()->action(), 0; });
    };
    alarms.emplace(key, std::move(alarm));
    lws_sul_schedule(context, 0, &key->timer, ring,
                     static_cast<lws_usec_t>(seconds / speed * LWS_US_PER_SEC));
}

bool Server::admits(lws* wsi, lws_callback_reasons reason, const void* in) {
    // The first brings the bare connection in place of an address.
    if (reason == LWS_CALLBACK_FILTER_NETWORK_CONNECTION)
        return visitors.hasRoomFor(static_cast<int>(reinterpret_cast<std::intptr_t>(in)));
    if (reason == LWS_CALLBACK_SERVER_NEW_CLIENT_INSTANTIATED)
        visitors.enter(wsi, static_cast<int>(lws_get_socket_fd(wsi)));
    if (reason == LWS_CALLBACK_WSI_DESTROY) visitors.leave(wsi);
    return true;
}

// ---- requests

int Server::onHttp(lws* wsi, lws_callback_reasons reason, void*, void* in, std::size_t length) {
    return guarded([&] {
        Server& server = serverOf(wsi);
        if (!server.admits(wsi, reason, in)) return -1;
        return server.serveHttp(wsi, reason, static_cast<const char*>(in), length);
    });
}

int Server::serveHttp(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length) {
    switch (reason) {
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE: return -1;  // no socket has anything to listen to here
        case LWS_CALLBACK_HTTP: return beginExchange(wsi, in);
        case LWS_CALLBACK_HTTP_BODY: return readBody(wsi, in, length);
        case LWS_CALLBACK_HTTP_BODY_COMPLETION: return awaitTurn(wsi);
        case LWS_CALLBACK_HTTP_WRITEABLE: return writeAnswer(wsi);
        case LWS_CALLBACK_CLOSED_HTTP: exchanges.erase(wsi); return 0;
        default: return 0;
    }
}

int Server::beginExchange(lws* wsi, const std::string& path) {
    static int number = 0;
    auto& exchange = exchanges[wsi];
    exchange = std::make_unique<Exchange>();
    exchange->path = path.substr(std::min(path.size(), path.find_first_not_of('/')));
    exchange->number = ++number;
    return lws_hdr_total_length(wsi, WSI_TOKEN_POST_URI) > 0 ? 0 : sendPackage(wsi, exchange->path);
}

// The request whose body comes in. Null when nobody waits for these bytes: they follow a request without a
// body, or are the next one before this has its answer. The library would hand those over for ever, so the
// connection ends.
Server::Exchange* Server::unanswered(lws* wsi) {
    const auto found = exchanges.find(wsi);
    return found == exchanges.end() || found->second->isAnswered ? nullptr : found->second.get();
}

int Server::readBody(lws* wsi, const char* bytes, std::size_t length) {
    Exchange* exchange = unanswered(wsi);
    if (!exchange) return -1;
    if (exchange->body.size() <= largestRequest) exchange->body.append(bytes, length);
    return 0;
}

// The library reads from everybody first and then lets everybody write. Worked out only then, each answer
// leaves before the next one is begun.
int Server::awaitTurn(lws* wsi) {
    Exchange* exchange = unanswered(wsi);
    if (!exchange) return -1;
    exchange->isAnswered = exchange->isWaiting = true;
    exchange->moved = secondsNow();
    exchange->address = ownAddress(wsi);
    exchange->isPacked = header(wsi, WSI_TOKEN_HTTP_ACCEPT_ENCODING).find("gzip") != std::string::npos;
    lws_set_timeout(wsi, NO_PENDING_TIMEOUT, 0);
    return lws_callback_on_writable(wsi) < 0 ? -1 : 0;
}

int Server::answerRequest(lws* wsi, Exchange& exchange) {
    exchange.isWaiting = false;
    // Too much is answered like anything else that cannot be read.
    if (exchange.body.size() > largestRequest) exchange.body.clear();
    asking = wsi;
    exchange.reply = service.answer(exchange.path, exchange.body, exchange.address);
    std::string& text = exchange.reply.delivery.text;
    exchange.isPacked = exchange.isPacked && text.size() > worthPacking;
    if (exchange.isPacked) text = gzip(text);
    if (!beginAnswer(exchange)) return -1;
    return exchange.reply.delivery.delay > 0 ? writeLater(wsi, exchange) : writeAnswer(wsi);
}

// False when the client is to get none.
bool Server::beginAnswer(Exchange& exchange) {
    const Delivery& delivery = exchange.reply.delivery;
    exchange.bytes = delivery.text;
    if (delivery.times > 1) exchange.addAgain(delivery.text);
    exchange.size = exchange.bytes.size();
    return !delivery.isClosed;
}

int Server::writeLater(lws* wsi, const Exchange& exchange) {
    const double delay = exchange.reply.delivery.delay;
    if (delay <= 0) return lws_callback_on_writable(wsi) < 0 ? -1 : 0;
    after(delay, [this, wsi, number = exchange.number] {
        const auto still = exchanges.find(wsi);
        if (still != exchanges.end() && still->second->number == number) lws_callback_on_writable(wsi);
    });
    return 0;
}

int Server::sendPackage(lws* wsi, const std::string& path) {
    constexpr std::string_view folder = "packages/";
    Exchange& exchange = *exchanges[wsi];
    const auto file = path.starts_with(folder) ? packages.find(path.substr(folder.size())) : std::nullopt;
    exchange.type = file ? "application/zip" : "text/plain";
    exchange.status = file ? HTTP_STATUS_OK : HTTP_STATUS_NOT_FOUND;
    if (file) findPart(wsi, exchange, *file);
    exchange.isAnswered = true;
    lws_set_timeout(wsi, NO_PENDING_TIMEOUT, 0);
    if (const Json fault = service.faults().take(path); fault.isObject()) {
        exchange.reply.delivery = Faults::spoil(fault, [&] { return exchange.readAll(); });
        if (!beginAnswer(exchange)) return -1;
    }
    return writeLater(wsi, exchange);
}

// The whole file, or what a "Range" header asks for.
void Server::findPart(lws* wsi, Exchange& exchange, const std::filesystem::path& file) {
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

bool Server::writeHead(lws* wsi, Exchange& exchange) {
    unsigned char buffer[LWS_PRE + headLength];
    unsigned char *start = buffer + LWS_PRE, *next = start, *end = buffer + sizeof buffer;
    const auto addHeader = [&](const char* name, std::string_view value) {
        return !lws_add_http_header_by_name(wsi, reinterpret_cast<const unsigned char*>(name),
                                            reinterpret_cast<const unsigned char*>(value.data()),
                                            static_cast<int>(value.size()), &next, end);
    };
    const bool isFine = !lws_add_http_common_headers(wsi, exchange.status, exchange.type,
                                                     exchange.size - exchange.surplus, &next, end) &&
                        (exchange.range.empty() || addHeader("content-range:", exchange.range)) &&
                        (!exchange.isPacked || addHeader("content-encoding:", "gzip")) &&
                        (!exchange.body.empty() || addHeader("connection:", "close")) &&
                        !lws_finalize_write_http_header(wsi, start, &next, end);
    exchange.hasHead = true;
    return isFine;
}

int Server::writeAnswer(lws* wsi) {
    const auto found = exchanges.find(wsi);
    if (found == exchanges.end()) return 0;
    Exchange& exchange = *found->second;
    if (exchange.isWaiting) return answerRequest(wsi, exchange);
    if (!exchange.hasHead && !writeHead(wsi, exchange)) return -1;
    const std::size_t size = std::min(exchange.size, exchange.reply.delivery.bytes);
    const std::size_t length = std::min(portion, size - exchange.written);
    const bool isLast = exchange.written + length == exchange.size;
    std::string buffer(LWS_PRE + length, '\0');
    if (!exchange.read(buffer.data() + LWS_PRE, length)) return -1;
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (length > 0 && lws_write(wsi, bytes, length, isLast ? LWS_WRITE_HTTP_FINAL : LWS_WRITE_HTTP) < 0)
        return -1;
    exchange.written += length;
    exchange.moved = secondsNow();
    if (exchange.written < size) return lws_callback_on_writable(wsi) < 0 ? -1 : 0;
    if (!isLast) return -1;  // a test wants it cut off here
    service.noteWritten(exchange.reply);
    // What came in one packet behind a request without a body, the library would hand over after freeing it.
    const bool isLastRequest = exchange.body.empty();
    exchanges.erase(found);
    return isLastRequest || lws_http_transaction_completed(wsi) ? -1 : 0;
}

// ---- sockets

int Server::onSocket(lws* wsi, lws_callback_reasons reason, void*, void* in, std::size_t length) {
    return guarded([&] {
        Server& server = serverOf(wsi);
        if (!server.admits(wsi, reason, in)) return -1;
        return server.serveSocket(wsi, reason, static_cast<const char*>(in), length);
    });
}

int Server::serveSocket(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length) {
    const auto connection = connections.find(wsi);
    const bool isKnown = connection != connections.end();
    switch (reason) {
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE: return std::string_view(in) == "websocket" ? 0 : -1;
        case LWS_CALLBACK_HTTP: return -1;  // nobody would read the request, and it would stay for ever
        case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION: return admit(wsi) ? 0 : -1;
        case LWS_CALLBACK_ESTABLISHED:
            if (isKnown) connection->second->channel.enter(*connection->second);
            return 0;
        case LWS_CALLBACK_RECEIVE: return receive(wsi, in, length);
        case LWS_CALLBACK_SERVER_WRITEABLE: return writeFrame(wsi);
        case LWS_CALLBACK_CLOSED:
        case LWS_CALLBACK_WSI_DESTROY:
            if (!isKnown) return 0;
            connection->second->channel.leave(*connection->second);
            connections.erase(connection);
            return 0;
        default: return 0;
    }
}

bool Server::admit(lws* wsi) {
    const std::string path = header(wsi, WSI_TOKEN_GET_URI);
    const auto channel = channels.find(path);
    if (channel == channels.end()) return false;
    const auto isBeside = [&](const auto& other) { return &other.second->channel == channel->second; };
    if (std::ranges::count_if(connections, isBeside) >= mostOfChannel) return false;
    connections[wsi] = std::make_unique<Connection>(*this, wsi, path, *channel->second);
    return true;
}

int Server::receive(lws* wsi, const char* bytes, std::size_t length) {
    Connection& connection = *connections.at(wsi);
    connection.incoming.append(bytes, length);
    if (connection.incoming.size() > largestRequest) return -1;
    if (!lws_is_final_fragment(wsi) || lws_remaining_packet_payload(wsi) > 0) return 0;
    const std::string text = std::exchange(connection.incoming, {});
    service.noteSeen(connection.address, text);
    if (!connection.isClosing) connection.channel.hear(connection, text);
    return 0;
}

int Server::writeFrame(lws* wsi) {
    Connection& connection = *connections.at(wsi);
    if (connection.frames.empty()) return connection.isClosing ? -1 : 0;
    std::string buffer(LWS_PRE, '\0');
    buffer += connection.frames.front();
    const std::size_t length = connection.frames.front().size();
    connection.unread -= length;
    connection.moved = secondsNow();
    connection.frames.pop_front();
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (lws_write(wsi, bytes, length, LWS_WRITE_TEXT) < 0) return -1;
    if (!connection.frames.empty() || connection.isClosing) lws_callback_on_writable(wsi);
    return 0;
}
