#pragma once
#include "core/objects/clickable.h"

// Lets a saved room remember whether a switch is on, for scripts that have no saved field for it: in the depth of the
// switch, which nobody sees.
//
//     void Start() override { isOn = WasSavedOn(lever); }
//     void BeforeSave() override { SaveSwitch(lever, isOn); }
inline void SaveSwitch(const Ref<KTClickableObject>& part, bool on) {
    if (part) part->transform->SetLocalScale({part->Scale(), on ? -1.f : 1});
}

inline bool WasSavedOn(const Ref<KTClickableObject>& part) { return part && part->transform->LocalScale().z < 0; }
