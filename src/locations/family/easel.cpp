#include "core/script.h"
#include "engine/machine/state_machine.h"

namespace {

// An easel. It tells the state machine of a drawing that the drawing was put on it.
class KTCHomeOnReceiveDrawing : public KTResponse {
    COMPONENT(KTCHomeOnReceiveDrawing, KTResponse)
    void OnBroughtObject(KTDraggableObject* thing) override {
        if (auto fsm = thing->Get<StateMachineFSM>()) StartRoutine(SendFSMEvent(fsm));
    }

    void OnRemovedObject(KTDraggableObject*) override { StopAllRoutines(); }

  private:
    static Routine SendFSMEvent(Ref<StateMachineFSM> fsm) {
        constexpr auto kOnEasel = "ev0";
        co_await FrameEnd();
        if (fsm) fsm->SendEvent(kOnEasel);
    }
};
DESCRIBE(KTCHomeOnReceiveDrawing);

// Small copies of a drawing, with a background and a foreground. After they were wiped off, they come back with the
// next sheet on the board.
class KTCHomeDrawingPreview : public KTBehaviour {
    COMPONENT(KTCHomeDrawingPreview, KTBehaviour)
    List<Ref<SpriteRenderer>> backgroundSRs, foregroundSRs;
    Ref<KTSocket> board;
    Ref<Sprite> background, foreground;

    void WhenLoaded() override {
        if (board) Listen(board->OnReceivedObject, &Self::ShowPreviews);
    }

    void ShowPreviews() { SetBackgrounds(background, foreground); }
    void SetBackgrounds(const Ref<Sprite>& behind, const Ref<Sprite>& before) {
        for (auto& renderer : backgroundSRs)
            if (renderer) renderer->SetSprite(behind);
        for (auto& renderer : foregroundSRs)
            if (renderer) renderer->SetSprite(before);
    }

    void ResetPreviews() { SetBackgrounds(nullptr, nullptr); }
};
DESCRIBE(KTCHomeDrawingPreview, backgroundSRs, foregroundSRs, board, background, foreground)
    .ContentOnly({"board", "background", "foreground"});
METHODS(KTCHomeDrawingPreview, ResetPreviews);
METHOD_AS(KTCHomeDrawingPreview, SetBackgrounds, [](KTCHomeDrawingPreview& previews) { previews.ShowPreviews(); });

}  // namespace
