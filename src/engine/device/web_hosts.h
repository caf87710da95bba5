#pragma once
#include <vector>

#include "engine/device/http.h"

// The only hosts that something may ask or show: "toys.example", with a port where that is an unusual one.
struct WebHosts {
    std::vector<std::string> names;

    // Whether a grown-up lets the town ask any host for news of its own. Off until then.
    static bool IsAllowed();
    static void Allow(bool on);

    // The address in plain form; "" unless it leads to one of them over http or https.
    std::string Check(const std::string& address) const;
    // As HttpRequest::Get, but it fails unless that is allowed, and no answer leads it on to any other address.
    std::shared_ptr<HttpRequest> Get(const std::string& address, HttpLimits limits = {}) const;
};
