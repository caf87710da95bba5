/*
 * Answers finger queries through one registered hit test, or false without one.
 */
#include "engine/ui/event_system.h"

namespace {
bool (*hitTest)(int) = nullptr;
}

bool EventSystem::IsPointerOver(int fingerId) { return hitTest && hitTest(fingerId); }
void EventSystem::SetHitTest(bool (*isOverWidget)(int fingerId)) { hitTest = isOverWidget; }
