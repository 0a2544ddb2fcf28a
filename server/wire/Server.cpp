// The server on the network: it opens the two ports, passes their events on, and runs everything that happens
// at regular intervals.
#include "wire/Server.h"

#include <netdb.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>

#include "store/Log.h"
#include "wire/Network.h"
#include "wire/Timeouts.h"

namespace {

constexpr rlim_t wantedConnections = 4000;
constexpr double tickInterval = 0.25;  // seconds

// Raises the limit of open files as far as the system allows. Returns how many connections are then possible,
// at most `wantedConnections`.
int raiseConnectionLimit() {
    constexpr rlim_t filesEach = 2;    // each connection needs a socket, and a download also opens a file
    constexpr rlim_t otherFiles = 50;  // for the database and the log
    constexpr rlim_t wantedFiles = filesEach * wantedConnections + otherFiles;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = std::max(files.rlim_cur, std::min(files.rlim_max, wantedFiles));
    setrlimit(RLIMIT_NOFILE, &files);
    const rlim_t filesForClients = std::max(files.rlim_cur, otherFiles) - otherFiles;
    // The server always tries to accept at least one connection.
    return static_cast<int>(std::clamp<rlim_t>(filesForClients / filesEach, 1, wantedConnections));
}

// Returns how many clients may use one WebSocket channel, such as the chat. These clients stay connected for
// hours, so each channel gets only a fifth of all connections.
int connectionsPerChannel(int maxConnections) {
    return maxConnections / 5;
}

// How often the server checks whether the client of a WebSocket still responds.
const lws_retry_bo_t pings = [] {
    lws_retry_bo_t policy{};
    policy.secs_since_valid_ping = timeouts::pingInterval;
    policy.secs_since_valid_hangup = timeouts::pingInterval + timeouts::pong;
    return policy;
}();

lws_protocols protocol(const char* name, lws_callback_function* onEvent) {
    lws_protocols result{};
    result.name = name;
    result.callback = onEvent;
    return result;
}

// Returns false if this machine does not have the address or the user may not open the port.
// libwebsockets 4.3 would then try again forever. It reports a port that is in use correctly, so this
// function ignores that error.
bool canBind(const std::string& host, int port) {
    addrinfo numeric{};
    numeric.ai_flags = AI_NUMERICHOST;
    numeric.ai_socktype = SOCK_STREAM;
    const std::string service = std::to_string(port);
    addrinfo* address = nullptr;
    // `host` can also be the name of a network interface. Then only the port is checked here.
    const bool isKnown = getaddrinfo(host.c_str(), service.c_str(), &numeric, &address) == 0 ||
                         getaddrinfo("0.0.0.0", service.c_str(), &numeric, &address) == 0;
    if (!isKnown) return false;
    const int probe = socket(address->ai_family, SOCK_STREAM, 0);
    const int isOn = 1;
    // libwebsockets 4.3 sets this option, too. It excludes addresses such as "::ffff:127.0.0.1".
    if (address->ai_family == AF_INET6) setsockopt(probe, IPPROTO_IPV6, IPV6_V6ONLY, &isOn, sizeof isOn);
    const bool isBound = bind(probe, address->ai_addr, address->ai_addrlen) == 0 || errno == EADDRINUSE;
    if (probe >= 0) close(probe);
    freeaddrinfo(address);
    return isBound;
}

Server& serverOf(lws* client) {
    return *static_cast<Server*>(lws_context_user(lws_get_context(client)));
}

}  // namespace

Server::Server(const Settings& settings, Service& service, const Packages& packages)
    : service(service),
      maxConnections(raiseConnectionLimit()),
      context(createContext(maxConnections)),
      timers(context, settings.speed),
      limits(settings.connectionsEach, settings.guestsEach),
      http(service, packages, timers, limits),
      sockets(service, timers, connectionsPerChannel(maxConnections)) {
    // libwebsockets expects an empty entry at the end of each list.
    static const lws_protocols httpProtocols[] = {protocol("http", onEvent<&Server::http>), {}};
    static const lws_protocols socketProtocols[] = {protocol("channels", onEvent<&Server::sockets>), {}};
    httpListener = listen(settings.host, settings.httpPort, httpProtocols);
    socketListener = listen(settings.host, settings.socketPort, socketProtocols);
    if (!httpListener || !socketListener) {
        lws_context_destroy(context);
        throw std::runtime_error("Cannot listen on " + settings.host +
                                 ": a port is already in use, or this machine does not have that address.");
    }
    if (settings.parent > 0) watchParent(settings.parent);
    tick();
    tickService();
}

Server::~Server() {
    lws_context_destroy(context);  // closes all connections, and calls `http` and `sockets` for each of them
}

lws_context* Server::createContext(int maxConnections) {
    lws_set_log_level(LLL_ERR, [](int, const char* line) {
        const std::string_view text(line);
        writeLog("Network: " + std::string(text.substr(0, text.find('\n'))));
    });
    lws_context_creation_info info{};
    info.user = this;  // for `onEvent`, which is not called before all members exist
    info.options = LWS_SERVER_OPTION_EXPLICIT_VHOSTS;           // `listen` creates the vhosts
    info.gid = info.uid = static_cast<decltype(info.uid)>(-1);  // does not change the user of the process
    info.fd_limit_per_thread = static_cast<unsigned>(maxConnections);  // counts sockets, but no other files
    info.ka_time = timeouts::keepAliveIdle;
    info.ka_probes = timeouts::keepAliveProbes;
    info.ka_interval = timeouts::keepAliveInterval;
    lws_context* created = lws_create_context(&info);
    if (!created) throw std::runtime_error("The server cannot start.");
    return created;
}

// Opens a port. Returns null if this is impossible.
lws_vhost* Server::listen(const std::string& host, int port, const lws_protocols* protocols) {
    // Without an address, libwebsockets listens on IPv4 and IPv6, and reports all errors. With "::", newer
    // versions only accept IPv6.
    const bool acceptsEverybody = host == "::";
    if (!acceptsEverybody && !canBind(host, port)) return nullptr;
    lws_context_creation_info info{};
    info.port = port;
    info.iface = acceptsEverybody ? nullptr : host.c_str();
    info.protocols = protocols;
    info.vhost_name = protocols->name;
    info.options = LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND;
    if (host.find(':') == std::string::npos) info.options |= LWS_SERVER_OPTION_DISABLE_IPV6;
    info.timeout_secs_ah_idle = timeouts::requestHeader;
    info.keepalive_timeout = timeouts::betweenRequests;
    info.retry_and_idle_policy = &pings;
    lws_vhost* listener = lws_create_vhost(context, &info);
    return listener && lws_get_vhost_listen_port(listener) > 0 ? listener : nullptr;
}

void Server::run() {
    while (!isStopped && lws_service(context, 0) >= 0) {
    }
}

void Server::stop() {
    isStopped = true;
    lws_cancel_service(context);  // wakes `lws_service`
}

// Called by libwebsockets for each event on a port. `handler` is the member `http` or `sockets`.
template <auto handler>
int Server::onEvent(lws* client, lws_callback_reasons event, void*, void* data, std::size_t length) {
    int result = closeConnection;  // for a refused connection, and after an exception
    runSafely([&] {
        Server& server = serverOf(client);
        const bool isNewConnection = event == LWS_CALLBACK_FILTER_NETWORK_CONNECTION;
        if (isNewConnection && !server.allowsConnection(data)) return;
        server.countConnection(client, event);
        result = (server.*handler).handle(client, event, static_cast<const char*>(data), length);
    });
    return result;
}

// Returns false if the client's address already has too many connections. `socket` is not a pointer but the
// file descriptor of the new socket.
bool Server::allowsConnection(const void* socket) const {
    return limits.allowsConnection(static_cast<int>(reinterpret_cast<std::intptr_t>(socket)));
}

void Server::countConnection(lws* client, lws_callback_reasons event) {
    if (event == LWS_CALLBACK_SERVER_NEW_CLIENT_INSTANTIATED)
        limits.add(client, static_cast<int>(lws_get_socket_fd(client)));
    if (event == LWS_CALLBACK_WSI_DESTROY) limits.remove(client);
}

// Ends the server when the game that has started it ends or crashes.
void Server::watchParent(int parent) {
    if (getppid() != parent) return stop();  // an orphaned process gets another parent
    constexpr double checkInterval = 0.5;    // seconds
    timers.after(checkInterval, [this, parent] { watchParent(parent); });
}

void Server::tick() {
    // Schedules the next call first, because an exception may end this one early. `Timers` catches the
    // exception.
    timers.after(tickInterval, [this] { tick(); });
    sockets.tick();
    http.closeStalled();
    sockets.closeStalled();
}

// Runs the regular work of the service. After an error, such as a full disk, the service pauses for a minute.
// It has a timer of its own, so that duels continue during this pause.
void Server::tickService() {
    constexpr double pauseAfterError = 60;
    const bool isDone = runSafely([this] { service.tick(); });
    timers.after(isDone ? tickInterval : pauseAfterError, [this] { tickService(); });
}
