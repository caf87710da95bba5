/*
 * Finds the device's preferred language as a code such as "pt-BR", and turns such codes into
 * SystemLanguage values through a fixed table.
 */
#include "engine/device/language.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>

#include <map>
#include <memory>

#include "engine/device/device.h"

std::string Device::Language() {
    // SDL returns one block with the most preferred locale first, so a single SDL_free releases
    // the whole list; null means that SDL can't tell.
    std::unique_ptr<SDL_Locale, void (*)(void*)> preferred(SDL_GetPreferredLocales(), SDL_free);
    if (!preferred || !preferred->language || std::string_view(preferred->language).size() < 2) return "en";
    // country may be null; the result is then just "de", for example.
    return std::string(preferred->language) + (preferred->country ? "-" + std::string(preferred->country) : "");
}

// Tries the whole code before its first part: "zh-TW" gives ChineseTraditional, while "de-AT"
// isn't in the table and falls back to "de", German. Codes are compared exactly, so "EN" and
// "pt_BR" give Unknown.
SystemLanguage LanguageOf(const std::string& code) {
    using enum SystemLanguage;
    // clang-format off
    static const std::map<std::string, SystemLanguage> known = {
        {"af", Afrikaans}, {"ar", Arabic}, {"eu", Basque}, {"be", Belarusian}, {"bg", Bulgarian}, {"ca", Catalan},
        {"zh", Chinese}, {"cs", Czech}, {"da", Danish}, {"nl", Dutch}, {"en", English}, {"et", Estonian},
        {"fo", Faroese}, {"fi", Finnish}, {"fr", French}, {"de", German}, {"el", Greek}, {"he", Hebrew},
        {"hu", Hungarian}, {"is", Icelandic}, {"id", Indonesian}, {"it", Italian}, {"ja", Japanese}, {"ko", Korean},
        {"lv", Latvian}, {"lt", Lithuanian}, {"nb", Norwegian}, {"nn", Norwegian}, {"no", Norwegian}, {"pl", Polish},
        {"pt", Portuguese}, {"ro", Romanian}, {"ru", Russian}, {"sr", SerboCroatian}, {"hr", SerboCroatian},
        {"bs", SerboCroatian}, {"sk", Slovak}, {"sl", Slovenian}, {"es", Spanish}, {"sv", Swedish}, {"th", Thai},
        {"tr", Turkish}, {"uk", Ukrainian}, {"vi", Vietnamese}, {"zh-CN", ChineseSimplified},
        {"zh-SG", ChineseSimplified}, {"zh-TW", ChineseTraditional}, {"zh-HK", ChineseTraditional}
    };
    // clang-format on
    for (auto& wanted : {code, code.substr(0, code.find('-'))})  // "pt-BR", then "pt"
        if (auto language = known.find(wanted); language != known.end()) return language->second;
    return Unknown;
}
