/*
 * Keeps the grown-up's choice about news as a preference, and checks addresses against the list of
 * hosts. An address must pass the test for plain characters before curl takes it apart and its
 * scheme, user, host and port are judged.
 */
#include "engine/device/web_hosts.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstring>

#include "engine/device/device.h"

static constexpr auto kNewsAllowed = "PromotionAllowed";
bool WebHosts::IsAllowed() { return Preferences::GetInt(kNewsAllowed) == 1; }
void WebHosts::Allow(bool on) { Preferences::Set(kNewsAllowed, int(on)); }

// Programs don't agree about the meaning of unusual addresses, so only plain characters are allowed.
static bool IsPlain(const std::string& address) {
    constexpr size_t kMostLetters = 4000;
    // Bytes beyond ASCII fail one of the two comparisons, whether char is signed or not.
    return address.size() < kMostLetters && std::ranges::all_of(address, [](char letter) {
               return letter > ' ' && letter < '\x7f' && !std::strchr("\\\"'<>`{}|^", letter);
           });
}

std::string WebHosts::AllowedAddress(const std::string& address) const {
    std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), curl_url_cleanup);
    if (!IsPlain(address) || curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK) return "";
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(url.get(), which, &text, CURLU_NO_DEFAULT_PORT);
        std::unique_ptr<char, void (*)(void*)> own(text, curl_free);
        return std::string(text ? text : "");
    };
    auto scheme = part(CURLUPART_SCHEME), host = part(CURLUPART_HOST), port = part(CURLUPART_PORT);
    bool isNamed =
        !part(CURLUPART_USER).empty() || !part(CURLUPART_PASSWORD).empty();  // "https://toys.example@evil.example"
    if ((scheme != "https" && scheme != "http") || isNamed) return "";
    // Entries in names must be in lower case to match.
    std::transform(host.begin(), host.end(), host.begin(), [](unsigned char letter) { return std::tolower(letter); });
    if (!port.empty()) host += ":" + port;
    // Only whole names match, so a subdomain needs its own entry.
    return std::count(names.begin(), names.end(), host) ? part(CURLUPART_URL) : "";
}
