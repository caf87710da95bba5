#include "core/script.h"

namespace {

// A balloon. It flies back to its post from every place where a finger lets it go.
class KTEBalloon : public KTInteractive {
    COMPONENT(KTEBalloon, KTInteractive)
    Ref<KTSocket> whichSocket;
    void OnPointerUp(Vector2) override { FlyBack(); }
    void OnRemovedFromSocket(KTSocket*) override { After(0, &Self::FlyBack); }  // its holder lets go

  private:
    void FlyBack() {
        if (!Draggable()->IsMoving() && !Above<KTSocket>() && whichSocket) whichSocket->Receive(Draggable());
    }
};
DESCRIBE(KTEBalloon, whichSocket);

}  // namespace
