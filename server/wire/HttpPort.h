#pragma once

#include <libwebsockets.h>

#include <map>
#include <memory>
#include <string>

#include "store/Packages.h"
#include "wire/AddressLimits.h"
#include "wire/Service.h"
#include "wire/Timers.h"

// The port for requests and downloads over HTTP. POST requests go to the service, and GET requests download
// packages.
class HttpPort {
public:
    HttpPort(Service& service, const Packages& packages, Timers& timers, AddressLimits& limits);
    ~HttpPort();
    HttpPort(const HttpPort&) = delete;
    HttpPort& operator=(const HttpPort&) = delete;

    // Handles an event of libwebsockets. Returns `keepOpen` or `closeConnection`.
    int handle(lws* client, lws_callback_reasons event, const char* data, std::size_t length);
    // Closes connections on which a request or a reply makes no progress.
    void closeStalled();

private:
    struct Exchange;

    int startExchange(lws* client, const std::string& path);
    int startDownload(lws* client, Exchange& exchange);
    void applyFault(Exchange& exchange, const Json& fault);

    Exchange* incompleteRequest(lws* client);
    int receiveBody(lws* client, const char* bytes, std::size_t length);
    int queueRequest(lws* client);
    int continueExchange(lws* client);
    int answerRequest(lws* client, Exchange& exchange);

    int writeLater(lws* client, const Exchange& exchange);
    int writeNextPart(lws* client, Exchange& exchange);
    int endExchange(lws* client, const Exchange& exchange);

    Service& service;
    const Packages& packages;
    Timers& timers;
    AddressLimits& limits;
    std::map<lws*, std::unique_ptr<Exchange>> exchanges;  // at most one for each connection
    int lastNumber = 0;                                   // the number of the last exchange
};
