#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/placement.h"
#include "core/objects/tags.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

// Tables of the dining room, and the things around them.
namespace {

// A key of a piano. Notes fly out while it is down.
class KTCPianoKey : public KTInteractive {
    COMPONENT(KTCPianoKey, KTInteractive)
    Effect ps;
    Ref<ParticleSystem> particle;  // plays when there is no ps
    Ref<Transform> highlight;
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2) override {
        PlaySoundHere(sound);
        SetPressed(true);
    }

    void OnPointerUp(Vector2) override { SetPressed(false); }
    void OnDestroy() override { SetPressed(false); }

  private:
    void SetPressed(bool on) {
        auto* notes = ps ? ps.System() : particle.get();
        if (notes && on) notes->emission = true;  // the template may have it off
        PlayOrStop(notes, on);
        SetShown(highlight, on);
    }
};
DESCRIBE(KTCPianoKey, ps, highlight, sound, particle);

// A gong or the like. A tap plays the state "ring" of its animator.
class KTCAlarm : public KTInteractive {
    COMPONENT(KTCAlarm, KTInteractive)
    void OnPointerUp(Vector2) override { Get<Animator>()->Play("ring"); }
};
DESCRIBE(KTCAlarm);

// A row of lamps. Each tap changes how they shine: not at all, steadily, blinking, or one after the other.
class KTCHotelLights : public TapCycle {
    COMPONENT(KTCHotelLights, TapCycle)
    List<Ref<SpriteRenderer>> sprites;
    int effectNum = 0, curNum = 0;  // how many effects the taps go through; the present one

    void Start() override { Show(curNum); }
    void OnPointerDown(Vector2) override {}
    void OnPointerUp(Vector2) override { Next(); }

  protected:
    int& Current() override { return curNum; }
    int Count() const override { return effectNum; }
    void Show(int number) override {
        enum { Off, On, Blink, Run };
        StopAllRoutines();
        if (number > Run) return;  // the lamps stay as they are
        for (size_t i = 0; i < sprites.size(); ++i)
            if (sprites[i]) SetPictureShown(sprites[i], number == On || (number == Blink && i % 2 == 0));
        if (number == Blink) StartRoutine(YBlink());
        if (number == Run) StartRoutine(YRun());
    }

  private:
    static void Toggle(const Ref<SpriteRenderer>& lamp) {
        if (lamp) SetPictureShown(lamp, !lamp->Enabled());
    }

    Routine YBlink() {
        while (true) {
            co_await Seconds(0.3f);
            for (auto& lamp : sprites) Toggle(lamp);
        }
    }

    Routine YRun() {
        for (size_t i = 0; !sprites.empty(); i = Wrap(i + 1, sprites.size())) {
            Toggle(sprites[i]);
            co_await Seconds(0.1f);
        }
    }
};
DESCRIBE(KTCHotelLights, sprites, effectNum, curNum);

// A button that shows another object while a finger is on the button.
class KTCShowObjectOnClick : public KTInteractive {
    COMPONENT(KTCShowObjectOnClick, KTInteractive)
    Ref<Transform> showObj;
    void OnPointerDown(Vector2) override { Show(true); }
    void OnPointerUp(Vector2) override { Show(false); }
    void OnDestroy() override { Show(false); }

  private:
    void Show(bool on) { SetShown(showObj, on); }
};
DESCRIBE(KTCShowObjectOnClick, showObj);

// Wind or smoke blows out the candles that stand here.
class KTCCandleUnlight : public KTBehaviour {
    COMPONENT(KTCCandleUnlight, KTBehaviour)
    RComponent part;

    void Update() override {  // in each frame, because a short puff is enough
        Effect wind = part.GetTarget<KTEInstantiateParticleSystem>();
        if (wind.IsPlaying() && wind.System()->IsEmitting()) BroadcastMessage("PutOut");
    }
};
DESCRIBE(KTCCandleUnlight, part);

// A small table. A cover on it hides the other things there. The number in a thing's KTEDataHolder says whether the
// thing is the cover, or to which side of the table it belongs.
class KTCHotelSmallTable : public KTResponse {
    COMPONENT(KTCHotelSmallTable, KTResponse)
    int rcapac = 0, rleftSpawn = 0, rrightSpawn = 0;
    float offsetX = 0.3f;

    void WhenLoaded() override {
        if (!Socket()) return;
        Listen(Socket()->OnGrownBack, &Self::UpdateCover);
        UpdateCover();
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        float height = thing->WorldPosition().y - thing->Physics()->SupportBottom();
        if (IsOfKind(thing, rcapac)) thing->SetLocalPosition({0, height});
        if (IsOfKind(thing, rleftSpawn)) thing->SetLocalPosition({offsetX, height});
        if (IsOfKind(thing, rrightSpawn)) thing->SetLocalPosition({-offsetX, height});
        UpdateCover();
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        SetThingVisible(thing, true);
        UpdateCover();
    }

  private:
    static bool IsOfKind(const KTDraggableObject* thing, int kind) {
        auto data = thing->Get<KTEDataHolder>();
        return data && data->ints == kind;
    }

    bool HasCover() {
        auto& things = Socket()->DraggablesList();
        return std::ranges::any_of(things,
                                   [&](auto& thing) { return IsOfKind(thing, rcapac) && !thing->IsGrowingBack(); });
    }

    void UpdateCover() {
        bool hasCover = HasCover();
        for (auto& thing : Socket()->DraggablesList())
            if (!IsOfKind(thing, rcapac)) SetThingVisible(thing, !hasCover);
        Socket()->SetCollider(!hasCover);
    }

    static void SetThingVisible(KTDraggableObject* thing, bool on) {
        thing->Sprites()->SetActive(on);
        thing->Physics()->SetSimulated(on);
    }
};
DESCRIBE(KTCHotelSmallTable, rcapac, rleftSpawn, rrightSpawn, offsetX);

// A cover for dishes. In a socket with its tag, the cover hides all other things and lets nothing in.
class KTCCapac : public KTInteractive {
    COMPONENT(KTCCapac, KTInteractive)
    SensitiveType socketTag;

    void WhenLoaded() override { UpdateCover(); }
    void BeforeSave() override {  // after a restart a socket has only the things that were active
        auto socket = Draggable()->CurrentSocketParent();
        if (socket && socket->HasTag(socketTag)) SetCovered(socket, false);
    }

    bool RefusesSocket(KTSocket* socket) override { return !Draggable()->ContainsSocketTag(socket->socketTag); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        SetWorldPositionX(socket->WorldPosition().x);
        if (!socket->HasTag(socketTag)) return;
        Listen(socket->OnGrownBack, &Self::UpdateCover);  // the cover or a thing below it
        if (!Draggable()->IsGrowingBack()) SetCovered(socket, true);
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (!socket->HasTag(socketTag)) return;
        Unlisten(socket->OnGrownBack, &Self::UpdateCover);
        SetCovered(socket, false);
    }

  private:
    void UpdateCover() {
        if (auto socket = Draggable()->CurrentSocketParent()) OnOverSocketRecieve(socket);
    }

    void SetCovered(KTSocket* socket, bool on) {
        socket->SetCollider(!on);
        for (auto& thing : socket->DraggablesList())
            if (thing != Draggable()) thing->SetActive(!on);
    }
};
DESCRIBE(KTCCapac, socketTag);

// A surface that takes nothing more when its socket is full.
class KTCDisableCollider : public KTBehaviour {
    COMPONENT(KTCDisableCollider, KTBehaviour)
    int maxNum = 0;

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::SetPlacement);
        Listen(socket->OnRemovedObject, &Self::SetPlacement);
        SetPlacement();
    }

  private:
    void SetPlacement() {
        if (auto surface = Within<KTPlacementCollider>(Inactive::Include))
            surface->SetColliders(socket->Count() < maxNum);
    }

    Ref<KTSocket> socket;
};
DESCRIBE(KTCDisableCollider, maxNum);

}  // namespace
