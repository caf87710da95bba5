#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/town_opening.h"
#include "behaviours/wearables/head_items.h"
#include "core/game/utilities.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/physics/physics.h"

// The view, the carpet, the calendar and the other things of the flat.
namespace {

// The view from the window: morning, day and night follow each other, and now and then it rains.
class KCTStreetBedroomWeather : public KTBehaviour {
    COMPONENT(KCTStreetBedroomWeather, KTBehaviour)
    List<Ref<GameObject>> dayCycles;
    Ref<GameObject> rain, rainBg;  // the drops, and the grey sky
    float waitTime = 15;           // seconds
    float rainChance = 0.3f;

    void Start() override {
        dayTime = Random::Index(int(dayCycles.size()));
        for (int i = 0; i < int(dayCycles.size()); ++i) SetSkyShown(dayCycles[i], i == dayTime, 0);
        SetSkyShown(rainBg, false, 0);
        SetRaining(false);
        Every(waitTime, waitTime + kChange, &Self::ChangeWeather);
    }

  private:
    static constexpr float kChange = 1.5f;  // seconds until the last sky is gone

    void ChangeWeather() {
        bool rains = Random::Value() <= rainChance;
        if (!dayCycles.empty()) {  // no time of day is seen while it rains
            if (rains || dayCycles.size() > 1) SetSkyShown(dayCycles[dayTime], false, 1, rains ? 1 : 0.5f);
            dayTime = Wrap(dayTime + 1, dayCycles.size());
            if (!rains) SetSkyShown(dayCycles[dayTime], true, isRaining ? 0 : 1);
        }
        if (rains == isRaining) return;
        SetSkyShown(rainBg, rains, 1);
        if (rains)
            SetRaining(true);
        else
            After(1, [this] { SetRaining(false); });
    }

    void SetRaining(bool on) {
        isRaining = on;
        SetShown(rain, on);
    }

    static void SetSkyShown(const Ref<GameObject>& sky, bool isSeen, float seconds, float delay = 0) {
        if (!sky) return;
        if (isSeen) sky->SetActive(true);
        Tween::FadeTo(sky, isSeen, seconds).Delay(delay);
    }

    int dayTime = 0;
    bool isRaining = false;
};
DESCRIBE(KCTStreetBedroomWeather, dayCycles, rain, rainBg, waitTime, rainChance).NotSaved();

// A carpet that covers a trap door and can be folded back. When the door opens, the things on it fall down in front of
// it. While the door is open, the carpet can't be moved.
class KTCStreetBedroomRugColliderHandler : public KTBehaviour {
    COMPONENT(KTCStreetBedroomRugColliderHandler, KTBehaviour)
    RGameObject aboveRugCollider, belowRugCollider, hiddenDoorCollider;  // surfaces where things can stand
    Ref<KTEClickObjectAnimation> hiddenDoor;
    bool open = false, hiddenDoorOpened = false;

    void Start() override {
        MakeTouchable(this);
        for (auto& moving : {Rug(), hiddenDoor}) {
            if (auto touched = GetFrom<KTClickableObject>(moving)) Listen(touched->OnPointerDown, &Self::HandleTap);
            if (!moving) continue;
            Listen(moving->onEndAnimReached, &Self::UpdateSurfaces);
            Listen(moving->onStartAnimReached, &Self::UpdateSurfaces);
        }
    }

    void WhenLoaded() override {
        if (opening.IsNow()) UpdateSurfaces();
    }

  private:
    Ref<KTEClickObjectAnimation> Rug() const { return Get<KTEClickObjectAnimation>(); }
    static bool IsOpen(const Ref<KTEClickObjectAnimation>& moving) {  // true also while it opens
        return moving && (moving->isPlaying ? !moving->inverse : moving->index > 0);
    }

    void HandleTap() {
        wasTapped = true;
        After(0, &Self::UpdateSurfaces);  // when the tap has set it in motion
    }

    void UpdateSurfaces() {
        open = IsOpen(Rug());
        hiddenDoorOpened = IsOpen(hiddenDoor);
        SwitchSurface(aboveRugCollider, !open);
        SwitchSurface(belowRugCollider, open);
        SwitchSurface(hiddenDoorCollider, open && !hiddenDoorOpened);
        if (hiddenDoor) hiddenDoor->SetCollider(open);
        SetCollider(!hiddenDoorOpened);
        if (hiddenDoorOpened) DropThingsOnDoor();
    }

    // Switches a surface on or off. When it is switched off, the things on it fall to the floor.
    void SwitchSurface(const RGameObject& surface, bool on) const {
        if (!surface.Target()) return;
        List<Transform*> children = surface.Target()->transform->Children();
        SetShown(surface, on);
        if (on || !wasTapped) return;
        for (auto* child : children) {
            auto thing = child->gameObject->Get<KTDraggableObject>();
            if (!thing) continue;
            KTUtilities::FreeTransform(thing);
            thing->BeginDrop();
        }
    }

    void DropThingsOnDoor() {
        constexpr float kInFrontOfDoor = 0.15f;  // units
        Bounds door = hiddenDoor->Get<Collider2D>()->GetBounds();
        for (auto* collider : Physics2D::OverlapBoxAll(door.center, door.Size(), 0)) {
            auto thing = collider->Get<KTDraggableObject>();
            if (!thing || thing->IsMoving() || thing->HaveASocketParent() || thing->Above<KTSocket>()) continue;
            Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
            if (!door.Contains({feet, door.center.z})) continue;
            thing->SetWorldPositionY(thing->WorldPosition().y - feet.y + door.Min().y - kInFrontOfDoor);
            thing->BeginDrop();
        }
    }

    bool wasTapped = false;  // until then, things may lie hidden below the rug
    TownOpening opening;
};
DESCRIBE(KTCStreetBedroomRugColliderHandler, aboveRugCollider, belowRugCollider, hiddenDoorCollider, hiddenDoor, open,
         hiddenDoorOpened)
    .NotSaved();

// The hole below the trap door. Things lie completely inside of it, so it refuses things that are too tall.
class KTCStreetUnderRugSocket : public KTResponse {
    COMPONENT(KTCStreetUnderRugSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return HeightOf(thing) > Hole().Size().y; }
    void OnReceivedObject(KTDraggableObject* thing) override {
        Bounds area = thing->Physics()->DraggableCollider()->GetBounds();
        float up = std::max(Hole().Min().y - area.Min().y, 0.f);
        float down = std::max(area.Max().y - Hole().Max().y, 0.f);
        thing->SetWorldPosition(thing->WorldPosition() + Vector2(0, up - down));
    }

  private:
    Bounds Hole() const { return Get<Collider2D>()->GetBounds(); }
    static float HeightOf(KTDraggableObject* thing) {
        return thing->Physics()->DraggableCollider()->GetBounds().Size().y;
    }
};
DESCRIBE(KTCStreetUnderRugSocket);

// A wall calendar with three places for stickers. A while after one was stuck on, its poster appears.
class KTCStreetCalendar : public KTBehaviour {
    COMPONENT(KTCStreetCalendar, KTBehaviour)
    Ref<SpriteRenderer> firstPoster, secondPoster, thirdPoster;  // each is also the socket for its sticker
    bool needsSticker = false;  // a poster doesn't appear if its sticker was taken away in the meantime

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        for (auto& poster : {firstPoster, secondPoster, thirdPoster}) {
            auto socket = GetFrom<KTSocket>(poster);
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::HandleChange);
            Listen(socket->OnRemovedObject, &Self::HandleChange);
        }
        ShowPosters();
    }

  private:
    void HandleChange(Object* place) {
        constexpr float kWait = 35;  // seconds
        if (Saving::IsLoading()) {
            ShowPosters();
            return;
        }
        auto* socket = As<KTSocket>(place);
        auto poster = socket->Get<SpriteRenderer>();
        if (poster->Enabled() && socket->Count()) return;  // the sticker was there already when the town was opened
        poster->SetEnabled(false);
        if (socket->Count())
            After(kWait, [poster, this] {
                if (poster) poster->SetEnabled(!needsSticker || poster->Get<KTSocket>()->Count());
            });
    }

    void ShowPosters() {
        for (auto& poster : {firstPoster, secondPoster, thirdPoster}) ShowPoster(poster);
    }

    static void ShowPoster(const Ref<SpriteRenderer>& poster) {
        if (auto socket = GetFrom<KTSocket>(poster)) poster->SetEnabled(socket->Count());
    }

    TownOpening opening;
};
DESCRIBE(KTCStreetCalendar, firstPoster, secondPoster, thirdPoster, needsSticker).ContentOnly({"needsSticker"});

// After each tap, shows one object if another one is hidden, and hides it if the other one is shown.
class KTCStreetGetInactiveWith : public KTInteractive {
    COMPONENT(KTCStreetGetInactiveWith, KTInteractive)
    Ref<GameObject> getInactivityFrom, setInactiveTo;

    void Start() override { UpdateActive(); }
    void OnPointerDown(Vector2) override { After(0, &Self::UpdateActive); }

  private:
    void UpdateActive() {
        if (setInactiveTo && getInactivityFrom) setInactiveTo->SetActive(!getInactivityFrom->ActiveSelf());
    }
};
DESCRIBE(KTCStreetGetInactiveWith, getInactivityFrom, setInactiveTo).NotSaved();

// A peg for hats, which takes no wigs.
class KTCStreetDiscardWigs : public KTResponse {
    COMPONENT(KTCStreetDiscardWigs, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return thing->Get<KTEWig>(); }
};
DESCRIBE(KTCStreetDiscardWigs);

// A socket that takes only things with certain names, and ignores all others.
class KTCStreetNameSensitiveSocket : public KTResponse {
    COMPONENT(KTCStreetNameSensitiveSocket, KTResponse)
    List<std::string> names;  // parts, in small letters

    bool Refuses(KTDraggableObject* thing) override { return !NameContainsAny(thing, names); }
};
DESCRIBE(KTCStreetNameSensitiveSocket, names);

// A cookie jar. A cookie that is put back disappears, and can come out of the jar again.
class KTCStreetCookieJarReturnToPool : public KTResponse {
    COMPONENT(KTCStreetCookieJarReturnToPool, KTResponse)

    void Start() override {
        if (auto jar = Above<KTClickSpawner>()) Listen(jar->OnDraggableSpawned, &Self::HandleTaken);
    }

    bool Refuses(KTDraggableObject* cookie) override { return cookie == newCookie && Time::Now() < refusedUntil; }
    void OnReceivedObject(KTDraggableObject* cookie) override { cookie->DestroyMe(); }

  private:
    void HandleTaken(KTDraggableObject* cookie) {
        constexpr float kTap = 0.6f;  // seconds; the tap that takes a cookie out must not put it back
        newCookie = cookie;
        refusedUntil = Time::Now() + kTap;
    }

    Ref<KTDraggableObject> newCookie;
    double refusedUntil = 0;
};
DESCRIBE_WITH_UNUSED(KTCStreetCookieJarReturnToPool, UNUSED_FIELD(std::string, draggableName));

}  // namespace
