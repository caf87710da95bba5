/*
 * Waits until three sockets are filled, then replaces their contents with a doll. An arrival or a
 * load checks IsReady; after an arrival, a routine locks the things for half a second, checks
 * again and calls Finish. The cloth decides which doll appears, since its KTESewingDoll makes the
 * copy and puts it into the fabric socket.
 */
#include "behaviours/play/sewing_machine.h"

#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/audio_controller.h"

DESCRIBE(KTESewingDoll, doll, temp);

void KTESewingDoll::SpawnDoll(KTSocket* socket) {
    auto sewn = GiveCopy(doll, socket->transform);
    // OnEnable keeps the pattern's doll inactive, so the copy has to be switched on here.
    sewn->SetActive(true);
    socket->Receive(sewn, &temp);
}

namespace {

// Makes a doll of stuffing, thread and patterned cloth.
class KTESewingMachine : public KTBehaviour {
    COMPONENT(KTESewingMachine, KTBehaviour)
    Ref<AudioClip> sewingMachine;
    Effect delayPuff, smokePuff;
    Ref<KTSocket> stufflingSocket, stringSocket, fabricSocket;
    bool clothGrowsBack = false;  // the cloth returns to its place, else it is used up

    void WhenLoaded() override {
        for (auto& socket : {stufflingSocket, stringSocket, fabricSocket})
            Listen(socket->OnReceivedObject, &Self::HandleReceive);
        if (!IsReady() || sewing) return;
        SetTouchable(true);  // it was sewing when the town was saved
        Finish();
    }

    void HandleReceive(Object* socket, KTDraggableObject*) {
        if (sewing) return;
        if (IsReady())
            sewing = StartRoutine(Receiving());
        else if (stufflingSocket->FirstChild() && stringSocket->FirstChild() && fabricSocket->FirstChild())
            ReportCloth(socket);
    }

  private:
    void ReportCloth(const Object* last) const {
        if (last == stufflingSocket) LogWarning("KTESewingDoll is missing.", this);
        if (last == fabricSocket) LogWarning("KTESewingDoll is missing from the fabric.", this);
    }

    Ref<KTESewingDoll> Pattern() const { return fabricSocket->Within<KTESewingDoll>(); }
    bool IsReady() const { return stufflingSocket->FirstChild() && stringSocket->FirstChild() && Pattern(); }
    void SetTouchable(bool touchable) const {
        for (auto& socket : {stufflingSocket, stringSocket, fabricSocket})
            if (auto thing = socket->FirstChild()) thing->Physics()->DraggableCollider()->SetEnabled(touchable);
    }

    Routine Receiving() {
        SetTouchable(false);
        auto whirr = PlaySoundHere(sewingMachine);
        co_await Seconds(0.5f);
        if (whirr) whirr->Stop();
        // This comes before Finish because SetTouchable reaches only what the sockets still hold,
        // and Finish takes the cloth out.
        SetTouchable(true);
        if (IsReady()) Finish();
    }

    // Needs IsReady to be true, as it uses the children of all three sockets and the pattern
    // directly.
    void Finish() {
        smokePuff.Play();
        delayPuff.Play();
        stufflingSocket->FirstChild()->DestroyMe();
        stringSocket->FirstChild()->DestroyMe();
        // Pattern searches the fabric socket, so it is asked while the cloth is still there. The
        // cloth then leaves to make room for the doll, but is destroyed only after SpawnDoll has
        // used the pattern's fields.
        auto pattern = Pattern();
        auto cloth = fabricSocket->FirstChild();
        fabricSocket->Remove(cloth);
        pattern->SpawnDoll(fabricSocket);
        if (clothGrowsBack)
            cloth->DestroyMe();
        else
            Destroy(cloth->gameObject);
    }

    RoutineHandle sewing;
};
DESCRIBE(KTESewingMachine, sewingMachine, delayPuff, smokePuff, stufflingSocket, stringSocket, fabricSocket,
         clothGrowsBack)
    .ContentOnly({"clothGrowsBack"});

}  // namespace
