#include "SocketClient.h"

#include <chrono>
#include <utility>

SocketClient::SocketClient(int port, const std::string& path) : path(path) {
    static const lws_protocols protocols[] = {{"", onEvent, 0, 0, 0, nullptr, 0}, {}};
    lws_set_log_level(0, nullptr);
    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    info.protocols = protocols;
    info.gid = info.uid = static_cast<decltype(info.uid)>(-1);
    info.fd_limit_per_thread = 20;
    info.user = this;
    info.http_proxy_address = ":0";
    context = lws_create_context(&info);
    lws_client_connect_info target{};
    target.context = context;
    target.address = target.host = target.origin = "127.0.0.1";
    target.port = port;
    target.path = this->path.c_str();
    target.pwsi = &socket;
    lws_client_connect_via_info(&target);
    waitUntil(patience, [this] { return isOpen || isOver; });
}

SocketClient::~SocketClient() {
    lws_context_destroy(context);
}

int SocketClient::onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length) {
    auto& client = *static_cast<SocketClient*>(lws_context_user(lws_get_context(wsi)));
    switch (reason) {
        case LWS_CALLBACK_CLIENT_ESTABLISHED: client.isOpen = true; break;
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        case LWS_CALLBACK_CLIENT_CLOSED: client.isOver = true; break;
        case LWS_CALLBACK_CLIENT_RECEIVE:
            client.partial.append(static_cast<const char*>(in), length);
            if (lws_is_final_fragment(wsi) && lws_remaining_packet_payload(wsi) == 0) {
                client.incoming.push_back(std::exchange(client.partial, {}));
            }
            break;
        case LWS_CALLBACK_CLIENT_WRITEABLE:
            if (!client.outgoing.empty()) {
                std::string frame(LWS_PRE, '\0');
                frame += client.outgoing.front();
                client.outgoing.pop_front();
                lws_write(wsi, reinterpret_cast<unsigned char*>(frame.data()) + LWS_PRE,
                          frame.size() - LWS_PRE, LWS_WRITE_TEXT);
                if (!client.outgoing.empty()) lws_callback_on_writable(wsi);
            }
            break;
        default: return lws_callback_http_dummy(wsi, reason, user, in, length);
    }
    return 0;
}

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

void SocketClient::send(const std::string& text) {
    outgoing.push_back(text);
    if (isOver) return;
    lws_callback_on_writable(socket);
    waitUntil(patience, [this] { return outgoing.empty() || isOver; });
}

std::string SocketClient::next(double seconds) {
    waitUntil(seconds, [this] { return !incoming.empty() || isOver; });
    if (incoming.empty()) return "";
    const std::string frame = incoming.front();
    incoming.pop_front();
    return frame;
}

bool SocketClient::isClosed(double seconds) {
    waitUntil(seconds, [this] { return isOver; });
    return isOver;
}
