#include "behaviours/toolkit/settle.h"
#include "core/script.h"

namespace {

// A pole with several flags. After a tap the next flag goes up while the last one comes down.
class KTCBeachFlag : public KTBehaviour {
    COMPONENT(KTCBeachFlag, KTBehaviour)
    List<Ref<GameObject>> flags;
    int flagIndex = 0;                       // the flag that is up
    float topPos = 1.7f, bottomPos = -1.5f;  // heights

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp);
        std::erase(flags, nullptr);
        // If only one flag is up, it was saved so.
        auto isUp = [this](auto& flag) { return flag->transform->LocalPosition().y > (topPos + bottomPos) / 2; };
        if (std::ranges::count_if(flags, isUp) == 1) flagIndex = int(std::ranges::find_if(flags, isUp) - flags.begin());
        ShowFlag();
    }

  private:
    void HandleOnPointerUp() {
        if (flags.empty()) return;
        if (flags.size() > 1) MoveFlag(bottomPos, {0, 0, 0});
        flagIndex = Wrap(flagIndex + 1, flags.size());
        MoveFlag(topPos, {1, 1, 1});
    }

    void ShowFlag() {  // at once
        for (size_t i = 0; i < flags.size(); ++i) {
            bool isUp = int(i) == flagIndex;
            auto* flag = flags[i]->transform;
            PlaceAt(flag, OnlyY(isUp ? topPos : bottomPos));
            flag->SetLocalScale(isUp ? Vector3(1, 1, 1) : Vector3());
        }
    }

    void MoveFlag(float height, Vector3 scale) {  // the one with the number flagIndex
        if (flagIndex < 0 || flagIndex >= int(flags.size())) return;
        auto& flag = flags[flagIndex];
        Tween::MoveTo(flag, OnlyY(height), 2).Local().Ease(Ease::Linear);
        Tween::ScaleTo(flag, scale, 2).Ease(Ease::Linear);
    }
};
DESCRIBE(KTCBeachFlag, flags, flagIndex, topPos, bottomPos).NotSaved();

}  // namespace
