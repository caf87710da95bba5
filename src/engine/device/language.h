#pragma once
#include "engine/object/type.h"

// The languages that a device may speak. Content and preferences name them.
enum class SystemLanguage {  // clang-format off
    Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian,
    Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean,
    Latvian, Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian, Spanish,
    Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown
};  // clang-format on

SystemLanguage LanguageOf(const std::string& code);  // "en", "zh-TW"; Unknown for a language that isn't in the list
