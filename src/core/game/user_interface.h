#pragma once
#include "engine/scene/component.h"

// Marks a piece of the interface, so that what needs the whole screen can put all of it away.
class KTUserInterface : public Component {
    COMPONENT(KTUserInterface, Component)
    static std::vector<KTUserInterface*> interfaces;  // all there are

    // Hides what can be seen of it, but for one piece. The answer is what to show again.
    static std::vector<Ref<KTUserInterface>> HideOthers(const KTUserInterface* mine = nullptr);
    static void Show(std::vector<Ref<KTUserInterface>>& hidden);

    void Awake() override { interfaces.push_back(this); }
    void OnDestroy() override { std::erase(interfaces, this); }
};
