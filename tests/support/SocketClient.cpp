// A WebSocket client for tests, on top of libwebsockets. Its functions wait until their work is done.
#include "SocketClient.h"

#include <chrono>
#include <utility>

SocketClient::SocketClient(int port, const std::string& path) : path(path) {
    static const lws_protocols protocols[] = {{"", onEvent, 0, 0, 0, nullptr, 0}, {}};  // {} ends the list
    lws_set_log_level(0, nullptr);
    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    info.protocols = protocols;
    info.gid = info.uid = static_cast<decltype(info.uid)>(-1);  // the process keeps its system user
    info.fd_limit_per_thread = 20;   // the library reserves memory for each file descriptor
    info.http_proxy_address = ":0";  // ignores the proxy that the environment may set
    info.user = this;                // for `onEvent`
    context = lws_create_context(&info);
    connect(port);
}

SocketClient::~SocketClient() {
    lws_context_destroy(context);
}

void SocketClient::connect(int port) {
    lws_client_connect_info target{};
    target.context = context;
    target.address = target.host = target.origin = "127.0.0.1";
    target.port = port;
    target.path = path.c_str();
    target.pwsi = &socket;
    lws_client_connect_via_info(&target);
    waitUntil(patience, [this] { return hasOpened || isOver; });
    if (!hasOpened) isOver = true;
}

void SocketClient::send(const std::string& text) {
    if (isOver) return;
    outgoing.push_back(text);
    lws_callback_on_writable(socket);
    waitUntil(patience, [this] { return outgoing.empty() || isOver; });
}

std::string SocketClient::next(double seconds) {
    waitUntil(seconds, [this] { return !incoming.empty() || isOver; });
    if (incoming.empty()) return "";
    const std::string text = incoming.front();
    incoming.pop_front();
    return text;
}

bool SocketClient::closes(double seconds) {
    waitUntil(seconds, [this] { return isOver; });
    return isOver;
}

// Runs the library's event loop until the condition is true or the time is up.
void SocketClient::waitUntil(double seconds, auto isDone) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    // `lws_service` sleeps until something happens, so a timer wakes it regularly.
    lws_sorted_usec_list_t timer{};
    const auto wake = [](lws_sorted_usec_list_t*) {};
    while (!isDone() && std::chrono::steady_clock::now() < end) {
        lws_sul_schedule(context, 0, &timer, wake, LWS_US_PER_SEC / 50);
        lws_service(context, 0);
    }
    lws_sul_cancel(&timer);
}

// Called by `lws_service`.
int SocketClient::onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length) {
    auto& client = *static_cast<SocketClient*>(lws_context_user(lws_get_context(wsi)));
    switch (reason) {
        case LWS_CALLBACK_CLIENT_ESTABLISHED: client.hasOpened = true; break;
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        case LWS_CALLBACK_CLIENT_CLOSED: client.isOver = true; break;
        case LWS_CALLBACK_CLIENT_RECEIVE: client.receive(wsi, static_cast<const char*>(in), length); break;
        case LWS_CALLBACK_CLIENT_WRITEABLE: client.sendNext(wsi); break;
        default: return lws_callback_http_dummy(wsi, reason, user, in, length);
    }
    return 0;
}

void SocketClient::receive(lws* wsi, const char* bytes, std::size_t length) {
    partial.append(bytes, length);
    const bool isComplete = lws_is_final_fragment(wsi) && lws_remaining_packet_payload(wsi) == 0;
    if (isComplete) incoming.push_back(std::exchange(partial, {}));
}

void SocketClient::sendNext(lws* wsi) {
    if (outgoing.empty()) return;
    const std::string text = std::move(outgoing.front());
    outgoing.pop_front();
    std::string frame = std::string(LWS_PRE, '\0') + text;  // the library writes its header before the text
    lws_write(wsi, reinterpret_cast<unsigned char*>(frame.data()) + LWS_PRE, text.size(), LWS_WRITE_TEXT);
    if (!outgoing.empty()) lws_callback_on_writable(wsi);
}
