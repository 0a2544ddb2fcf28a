// A client on a WebSocket: the queue of frames that are waiting for it, and what happens if it stops reading.
#include "wire/SocketConnection.h"

#include "wire/Network.h"
#include "wire/Timeouts.h"

namespace {

// How many bytes may wait for one client. A phone that sleeps while the chat is open stops reading, but its
// connection still looks alive.
constexpr std::size_t maxUnread = 256 * 1024;

}  // namespace

void SocketConnection::send(const std::string& text, const std::string& kind) {
    // Without a fault from a test, `apply` returns the text unchanged.
    const Delivery delivery = Faults::apply(faults.take(kind), text);
    if (delivery.isDropped) return;
    if (delivery.isClosed) return close();
    const std::string frame = delivery.text.substr(0, delivery.maxBytes);
    const int copies = delivery.isRepeated ? 2 : 1;
    for (int i = 0; i < copies; ++i) {
        if (delivery.delay > 0) {
            enqueueLater(frame, delivery.delay);
        } else {
            enqueue(frame);
        }
    }
}

void SocketConnection::enqueue(const std::string& frame) {
    if (outgoing.empty()) noteProgress();  // the client had nothing to read before
    outgoing.push_back(frame);
    unreadBytes += frame.size();
    writeWhenReady(client);
    if (unreadBytes > maxUnread) closeSoon(client);
}

void SocketConnection::enqueueLater(const std::string& frame, double delay) {
    timers.after(delay, [connection = weak_from_this(), frame] {
        if (const auto stillOpen = connection.lock()) stillOpen->enqueue(frame);
    });
}

void SocketConnection::close() {
    const bool startsWaiting = !closesAfterLastFrame && outgoing.empty();
    if (startsWaiting) noteProgress();
    closesAfterLastFrame = true;
    writeWhenReady(client);
}

int SocketConnection::writeNextFrame() {
    if (outgoing.empty()) return closesAfterLastFrame ? closeConnection : keepOpen;
    const std::string frame = std::move(outgoing.front());
    outgoing.pop_front();
    unreadBytes -= frame.size();
    noteProgress();
    if (!writeBytes(client, frame, LWS_WRITE_TEXT)) return closeConnection;
    if (!outgoing.empty() || closesAfterLastFrame) writeWhenReady(client);
    return keepOpen;
}

bool SocketConnection::isStalled() const {
    const bool isWaitingForClient = closesAfterLastFrame || !outgoing.empty();
    return isWaitingForClient && timers.now() - lastProgress > timeouts::unreadData;
}
