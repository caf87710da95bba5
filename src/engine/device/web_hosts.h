#pragma once
#include <vector>

#include "engine/device/http.h"

// A list of the only hosts that a part of the town may ask or show: "toys.example", with a port if it isn't the usual
// one.
struct WebHosts {
    std::vector<std::string> names;

    // Whether a grown-up allows the town to ask hosts for news. False at first.
    static bool IsAllowed();
    static void Allow(bool on);

    // The address in its normal form. "" when it doesn't lead to one of the hosts by http or https.
    std::string AllowedAddress(const std::string& address) const;
    // Like HttpRequest::Get, but it fails while IsAllowed() is false, for other hosts, and when the host redirects it.
    std::shared_ptr<HttpRequest> Get(const std::string& address, HttpLimits limits = {}) const;
};
