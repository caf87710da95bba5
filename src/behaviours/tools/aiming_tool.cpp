/*
 * Turns a held tool towards a fitting socket, and back to rest afterwards. Each hold event looks
 * for the socket again; a change of socket stores or keeps the rest angle, and Aim then turns the
 * picture a little further. Leaving the socket or lifting the finger starts ReturnToRest, whose
 * handle tells the next hold whether the picture is still on its way back.
 */
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/utilities.h"

namespace {

// A drill or a spray: held near a socket of its kind, it turns towards the socket, plays its sound and works.
class KTELookTo : public KTInteractive {
    COMPONENT(KTELookTo, KTInteractive)
    float animateSpeed = 4;
    Ref<AudioClip> sound;
    Effect partInst;
    float pointerUpRotation = 0;
    Vector2 clampRotation;  // degrees: the smallest and the largest tilt
    SensitiveType socketTag;
    Ref<Transform> circleCastTarget;  // it looks for sockets around this place; around itself, unless set
    Vector2 radius;                   // units to the socket: at least x, at most y
    bool ignoreSocketChilds = false;  // also turns towards sockets that hold something

    void Start() override { hum = LoopSound(sound); }
    void OnPointerHold(Vector2 position) override {
        if (!Get<KTDraggableObject>()) return;
        finger = position;
        auto socket = FindSocket();
        if (socket != currentSocket) {
            if (currentSocket) Leave();
            currentSocket = socket;
            startLerp = 0;
            // While the picture is returning, its angle is somewhere in between, so the rest angle
            // stored earlier is kept. This also covers a direct change from one socket to another,
            // as Leave has just started the return.
            if (socket && !returning) defaultRotation = Pictures()->LocalRotation();
            if (socket) returning.Stop();
        }
        if (socket) Aim();
    }

    void OnPointerUp(Vector2) override {
        hum.Stop();
        partInst.Stop();
        // Set before Leave, so that the return starts from this angle.
        Pictures()->SetLocalRotation(pointerUpRotation);
        if (currentSocket) Leave();
        currentSocket = nullptr;
    }

  private:
    Ref<KTSprites> Pictures() { return Draggable()->Sprites(); }
    bool IsOthers(KTSocket* socket) { return socket->socketTag != socketTag; }
    Ref<KTSocket> FindSocket() {
        Vector2 centre = circleCastTarget ? Vector2(circleCastTarget->Position()) : WorldPosition();
        // The veto list belongs to the draggable, so this veto stays in it for the one query only.
        auto& vetoes = Draggable()->socketIgnoreInterogations;
        vetoes.Add(this, &Self::IsOthers);
        auto region = Draggable()->Physics()->GetSensitiveUnderMe(Draggable(), centre, true, radius.y);
        vetoes.Remove(this, &Self::IsOthers);
        Ref<KTSocket> socket = As<KTSocket>(region);
        if (!socket || IsOthers(socket) || IsCovered(socket) || Distance(socket->WorldPosition(), centre) < radius.x)
            return nullptr;
        auto data = Get<KTEDataHolder>();
        // A socket that holds something counts only with ignoreSocketChilds, or when the tool's
        // own data has bools set.
        return socket->Count() == 0 || ignoreSocketChilds || (data && data->bools) ? socket : nullptr;
    }

    // Whether another thing under the finger hides the socket. Parts of the socket's own furniture don't count.
    bool IsCovered(KTSocket* socket) {
        auto* cover = As<IRequireOrderAndLayerUpdate>(Draggable()->Physics()->IsOverIInput(finger, kAtFinger));
        if (!cover || !KTUtilities::IsAInFront(cover->SortingGroup(), socket->SortingGroup())) return false;
        auto thing = cover->Get<KTDraggableObject>();
        if (cover->transform->IsWithin(socket->transform) || (thing && thing->HaveASocketParent())) return false;
        auto owner = socket->transform->Parent();
        return !owner || !cover->transform->IsWithin(owner);
    }

    void Aim() {
        auto pictures = Pictures();
        if (!hum.IsPlaying()) hum.Play();
        if (!partInst.IsPlaying()) partInst.Play();
        // Rises from 0 to 1 in a quarter of a second, so that the turn starts softly.
        startLerp = std::min(startLerp + Time::Delta() * 4, 1.f);
        Vector2 direction = (currentSocket->WorldPosition() - pictures->WorldPosition()).Normalized();
        // The tilt comes from the height alone, and the mirroring gives the side: direction (-0.8,
        // 0.6) is a tilt of about 37 degrees, set as -37 on the mirrored picture if the limits
        // allow it. The inner clamp keeps rounding from pushing asin out of its range.
        float tilt = Clamp(std::asin(Clamp(direction.y, -1, 1)) * kDegrees, clampRotation.x, clampRotation.y);
        bool isLeft = direction.x < 0;
        SetMirrored(isLeft);
        float turn = startLerp * animateSpeed * Time::Delta();
        pictures->SetWorldRotation(LerpAngle(pictures->WorldRotation(), isLeft ? -tilt : tilt, turn));
    }

    void SetMirrored(bool mirrored) {
        auto pictures = Pictures();
        // Without the absolute value, a second call with true would flip the picture back.
        float width = std::abs(pictures->Scale().x);
        pictures->SetScale({mirrored ? -width : width, pictures->Scale().y});
    }

    void Leave() {
        hum.Stop();
        partInst.Stop();
        SetMirrored(false);
        returning = StartRoutine(ReturnToRest());
    }

    Routine ReturnToRest() {
        float from = Pictures()->LocalRotation();
        // Takes about a tenth of a second, and ends early once the tool is inside a socket.
        for (float t = 0; t < 1 && !Above<KTSocket>(); co_await NextFrame()) {
            t = std::min(t + Time::Delta() * 10, 1.f);
            Pictures()->SetLocalRotation(LerpAngle(from, defaultRotation, t));
        }
    }

    static constexpr auto kAtFinger = KTPhysics::SweepType::RaycastFromMouse;
    Vector2 finger;
    Ref<KTSocket> currentSocket;
    float startLerp = 0, defaultRotation = 0;
    RoutineHandle returning;
    OwnSound hum;
};
DESCRIBE(KTELookTo, animateSpeed, sound, partInst, pointerUpRotation, clampRotation, socketTag, circleCastTarget,
         radius, ignoreSocketChilds);

}  // namespace
