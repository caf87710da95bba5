#pragma once
#include "core/script.h"

// Says in the log what a script lacks. The names of its object and of the parent follow the text.
inline void LogSetupError(const std::string& text, const Component& script) {
    auto parent = script.transform->Parent();
    std::string place = (parent ? parent->gameObject->name : "") + "/" + script.gameObject->name;
    LogError("<color=brown><b>" + text + place + "</b></color>", &script);
}
