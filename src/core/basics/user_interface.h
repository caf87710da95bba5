#pragma once
#include "engine/scene/component.h"

// Marks a part of the user interface. A script that needs the whole screen can hide all marked parts.
class KTUserInterface : public Component {
    COMPONENT(KTUserInterface, Component)
    static List<KTUserInterface*> interfaces;  // all that exist

    // Hides all visible parts except one, and adds them to a list for Show. Two fingers may call it twice.
    static void HideOthers(List<Ref<KTUserInterface>>& hidden, const KTUserInterface* visible = nullptr);
    static void Show(List<Ref<KTUserInterface>>& hidden);

    void Awake() override { interfaces.push_back(this); }
    void OnDestroy() override { std::erase(interfaces, this); }
};
