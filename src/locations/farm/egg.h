#pragma once
#include "core/script.h"

// The farm knows eggs by their names: those of the hens, and painted ones.
inline bool IsEgg(const Object* thing) { return NameContains(thing, "egg", Letters::AnyCase); }
