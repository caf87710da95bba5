#include "behaviours/characters/away.h"
#include "behaviours/containers/tagged.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

void StandUp(KTDraggableObject* guest) {
    if (auto person = guest->Get<KTECharacterController>()) person->ChangeToStanding();
    if (auto pet = guest->Get<KTEPetController>()) pet->ChangeToStanding();
}

void LetGo(KTSocket* socket, KTDraggableObject* guest) {  // who then falls or flies
    socket->Remove(guest);
    StandUp(guest);
    guest->Physics()->SwitchOn();
    guest->Physics()->SetKinematic(false);
}

// The pool, with parts of different depth. Children and floating things bob on the water, all others stand on the
// ground. A tap splashes.
class KTCSwimmingpool : public KTBehaviour {
    COMPONENT(KTCSwimmingpool, KTBehaviour)
    Ref<AudioClip> splashSound;
    List<RComponent> waterSprite;              // the waves, drawn one in front of the other
    float floatoffset = 0;                     // how deep a floating person is in the water
    List<Ref<KTPlacementCollider>> colliders;  // the ground of each part
    List<Ref<KTSocket>> socket;                // the socket of each part
    List<float> waterLevel;                    // the surface in each part, relative to the pool
    float speed1 = 0, speed2 = 0;              // shares of the way in a second: up over the surface, and back
    float jumpOffset = 0;
    bool nofloat = false;
    // The part of a thing's height that is under water; a worn ring can only lift its person then. 0: things and worn
    // rings are floatoffset deep in the water, too.
    float floatingShare = 0;

    void WhenLoaded() override {
        splash = Effect(Within<KTEInstantiateParticleSystem>());
        if (auto water = Within<KTClickableObject>()) Listen(water->OnPointerDown, &Self::HandleClick);
        for (size_t part = 0; part < PartCount(); ++part) {
            if (!socket[part]) continue;
            Listen(socket[part]->OnReceivedObject, &Self::HandleRecieve);
            Listen(socket[part]->OnRemovedObject, &Self::SortSoon);
            for (auto& thing : socket[part]->DraggablesList())
                if (!IsAway(thing)) thing->SetWorldPositionY(FindRestingPlace(part, thing).height);
        }
        SortSoon();
    }

  private:
    static constexpr float kHalfBody = 0.4f;  // half of a body's width

    void HandleClick(Vector2 position) {
        int order = KTUtilities::GetOrderByY(position.y);
        Splash(position, InFrontOf(order));
    }

    // The sorting order for a splash: just in front of the first wave that would cover it.
    int InFrontOf(int order) const {
        constexpr int kFront = 30001;
        List<int> orders;
        for (auto& wave : waterSprite)
            if (auto picture = wave.GetTarget<SpriteRenderer>()) orders.push_back(picture->SortingOrder());
        std::sort(orders.begin(), orders.end());
        if (orders.empty() || order < orders.front() || order >= orders.back()) return kFront;
        return *std::lower_bound(orders.begin(), orders.end(), order) + 1;
    }

    void Splash(Vector2 position, int order) {
        PlaySound(splashSound);
        if (!splash) return;
        splash.PlayAt(position);
        auto group = splash->Get<SortingGroup>();
        if (!group) return;
        group->SetSortingLayer("S_INTERACTIVE");
        group->SetSortingOrder(order);
    }

    // The ball or swimming ring that floats: the thing itself, or one that the person wears or holds. Null: none.
    static Ref<KTDraggableObject> FloaterOn(const KTDraggableObject* thing) {
        for (auto* carried : thing->gameObject->AllWithin<KTDraggableObject>())
            if (IsTagged(carried, "floater")) return carried;
        return nullptr;
    }

    struct RestingPlace {
        float height;  // where the thing comes to rest, in the world
        bool floats;
    };
    size_t PartCount() const { return std::min({socket.size(), colliders.size(), waterLevel.size()}); }
    size_t PartOf(const Object* partSocket) const {
        return size_t(std::find(socket.begin(), socket.end(), partSocket) - socket.begin());
    }

    float WaterHeight(size_t part) const { return WorldPosition().y + waterLevel[part]; }
    RestingPlace FindRestingPlace(size_t part, KTDraggableObject* thing) const {
        float overFeet = thing->WorldPosition().y - thing->Physics()->SupportBottom();
        float depth = WaterHeight(part) - colliders[part]->WorldPosition().y;
        auto person = thing->Get<KTECharacterController>();
        auto floater = FloaterOn(thing);
        bool isLight = person ? person->bodyType != CharacterBodyType::Adult : bool(floater);
        if (nofloat || !isLight || overFeet - floatoffset >= depth)
            return {socket[part]->WorldPosition().y + overFeet, false};
        float lift = overFeet;
        if (floater && floater != thing) {  // it is worn
            float overRing = thing->WorldPosition().y - floater->Physics()->SupportBottom() - 0.1f;
            lift = floatingShare == 0 ? overRing : std::max(lift, overRing);
        }
        return {WaterHeight(part) + lift - DepthInWater(thing), true};
    }

    float DepthInWater(KTDraggableObject* thing) const {
        if (floatingShare == 0 || thing->Get<KTECharacterController>()) return floatoffset;
        return KTUtilities::CalculateBoundsFromRenderers(thing->gameObject, thing->Sprites()->MainSprite()).height *
               floatingShare;
    }

    // Moves a new thing aside if its place is taken, because the slide lets all out at the same place. The free place
    // may be in the next part.
    void MakeRoom(size_t part, KTDraggableObject* thing) {
        float before = thing->WorldPosition().x;
        float x = FreeX(part, thing);
        thing->SetWorldPositionX(x);
        size_t nextPart = part + 1;
        bool isInPart = x <= before || x <= socket[part]->Collider()->GetBounds().Max().x;
        if (isInPart || nextPart == PartCount() || !socket[nextPart] || x < LeftEnd(nextPart)) return;
        KTSocketTag anyTag{socket[nextPart]->socketTag};
        const KTSocketTag* ownTag = thing->ContainsSocketTag(anyTag.socketTag);
        socket[part]->Remove(thing);
        socket[nextPart]->Receive(thing, ownTag ? ownTag : &anyTag);
    }

    float LeftEnd(size_t part) const { return socket[part]->Collider()->GetBounds().Min().x + kHalfBody; }
    float FreeX(size_t part, const KTDraggableObject* thing) const {
        float spacing = thing->Get<KTECharacterController>() ? 1.3f : 0.7f;  // people need more room than balls
        float from = thing->WorldPosition().x;
        auto last = std::find_if(socket.rbegin(), socket.rend(), [](auto& water) { return bool(water); });
        float right = (*last)->Collider()->GetBounds().Max().x - kHalfBody;
        for (float aside : {0.f, spacing, 2 * spacing, -spacing, -2 * spacing, 3 * spacing}) {
            float x = from + aside;
            bool isInPool = aside == 0 || (x >= LeftEnd(part) && x <= right);
            if (isInPool && IsFree(part, x, spacing * 0.6f, thing)) return x;
        }
        return from;
    }

    bool IsFree(size_t part, float x, float around, const KTDraggableObject* thing) const {
        bool isPerson = thing->Get<KTECharacterController>();
        for (size_t i = 0; i < PartCount(); ++i) {
            if (!socket[i] || waterLevel[i] != waterLevel[part]) continue;  // farther away, or nearer
            for (auto& swimmer : socket[i]->DraggablesList()) {
                if (!swimmer || swimmer == thing) continue;
                bool isSameKind = bool(swimmer->Get<KTECharacterController>()) == isPerson;
                if (isSameKind && std::abs(swimmer->WorldPosition().x - x) < around) return false;
            }
        }
        return true;
    }

    void SortSoon() { Postpone(0, &Self::SortRings); }  // after the sockets have sorted all

    // Rings float behind the people, because they would hide children's faces. A ball would be hidden there.
    void SortRings() {
        constexpr float kWiderThanHeads = 1.5f;
        for (auto& partSocket : socket) {
            if (!partSocket) continue;
            for (auto& thing : partSocket->DraggablesList()) {
                if (!thing || FloaterOn(thing) != thing) continue;
                bool isRing = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width > kWiderThanHeads;
                if (isRing) thing->SetSortingOrder(0);
            }
        }
    }

    void HandleRecieve(Object* partSocket, KTDraggableObject* thing) {
        SortSoon();
        auto part = PartOf(partSocket);
        MakeRoom(part, thing);
        if (!socket[part]->Contains(thing)) return;  // it has gone to the next part
        Splash({thing->WorldPosition().x, WaterHeight(part)}, colliders[part]->Order() + 1);
        auto restingPlace = FindRestingPlace(part, thing);
        if (restingPlace.floats)
            StartRoutine(YMove(thing, socket[part], WaterHeight(part), restingPlace.height));
        else
            thing->SetWorldPositionY(restingPlace.height);
    }

    // Lifts the thing over the surface, and then lowers it to the height where it floats.
    Routine YMove(Ref<KTDraggableObject> thing, Ref<KTSocket> poolPart, float surface, float floatingHeight) {
        struct Leg {
            float height, speed;
        };
        thing->StopFalling();
        thing->Physics()->SetKinematic(true);
        const Leg legs[] = {{surface + jumpOffset, speed1}, {floatingHeight, speed2}};
        for (auto& leg : legs) {
            float from = thing->WorldPosition().y;
            for (float share = 0; share < 1; co_await NextFrame()) {
                if (!thing || !poolPart->Contains(thing)) co_return;  // a finger has it
                if (IsAway(thing)) continue;                          // waits until the person is seen
                share = std::min(share + Time::Delta() * leg.speed, 1.f);
                thing->SetWorldPositionY(Lerp(from, leg.height, share));
            }
        }
    }

    Effect splash;
};
DESCRIBE_WITH_UNUSED(KTCSwimmingpool, splashSound, UNUSED_FIELD(Ref<GameObject>, splashParticle), waterSprite,
                     UNUSED_FIELD(float, offset), floatoffset, colliders, socket, waterLevel, speed1, speed2,
                     jumpOffset, nofloat, floatingShare)
    .ContentOnly({"floatingShare"});

// A diving board. It bends below a guest, and throws the guest off.
class KTCJumpdeck : public KTBehaviour {
    COMPONENT(KTCJumpdeck, KTBehaviour)
    List<RGameObject> plank;  // its pictures: straight, bent, most bent, bent, straight
    float jumpLenght = -15, jumpHeight = 11;
    float offsetX = 0, offsetY = 0;  // jumps differ by up to this much
    Ref<AudioClip> jumpSound;
    int orderInAir = 0;  // sorting order of guests who fly; 0: that of the socket

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        if (jumping) return;
        StraightenPlank();
        if (socket->Count()) HandleRecieve();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (shown && socket && socket->Count()) HandleRecieve();
    }

    void BeforeSave() override { StraightenPlank(); }

  private:
    void HandleRecieve() {
        if (!jumping) jumping = StartRoutine(YJump());
    }

    Routine YJump() {
        constexpr float kFrame = 0.05f, kPause = 0.5f, kUntilHeard = 0.2f;
        socket->SetCollider(false);
        After(kUntilHeard, &Self::PlayJump);
        for (int look = 0; look < int(plank.size()); ++look) {
            BendPlank(look);
            co_await Seconds(kFrame);
        }
        Jump();
        BendPlank(0);
        co_await Seconds(kPause);
        StraightenPlank();
    }

    void PlayJump() { PlaySoundHere(jumpSound); }
    void StraightenPlank() {
        BendPlank(0);
        socket->SetCollider(true);
    }

    void BendPlank(int look) {
        const Vector2 offsets[] = {{}, {0.082f, -0.073f}, {0.076f, -0.18f}};  // of the guest: straight, bent, most bent
        constexpr int kStraightAgain = 4;
        for (int i = 0; i < int(plank.size()); ++i) SetShown(plank[i], i == look);
        socket->SetLocalPosition(offsets[std::max(std::min(look, kStraightAgain - look), 0)]);
    }

    void Jump() {
        auto guest = socket->FirstChild();
        if (!guest) return;
        LetGo(socket, guest);
        Vector2 force{jumpLenght - Random::Range(-offsetX, offsetX), jumpHeight - Random::Range(-offsetY, offsetY)};
        guest->Physics()->AddForce(force, ForceMode2D::Impulse);
        guest->UpdateSorting(orderInAir == 0 ? socket->SortingOrder() : orderInAir, SpriteLayer::S_INTERACTIVE);
    }

    Ref<KTSocket> socket;
    RoutineHandle jumping;
};
DESCRIBE_WITH_UNUSED(KTCJumpdeck, plank, jumpLenght, jumpHeight, UNUSED_FIELD(float, jumpDelay, 0.5f), offsetX, offsetY,
                     jumpSound, orderInAir)
    .ContentOnly({"orderInAir"});

// The water slide. People and pets whoosh down, things stay at the top.
class KTCSlide : public KTBehaviour {
    COMPONENT(KTCSlide, KTBehaviour)
    Vector2 endPoint;  // relative to the slide
    float slideSpeed = 1.2f;
    Ref<AudioClip> slideSound;
    Vector2 petOffset{0, -0.4f};  // of the way that pets take

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        if (!socket) return;
        if (!whoosh) whoosh = KeepSound(slideSound);
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnDiscardObject, &Self::HandleRemove);
        if (sliding) return;
        socket->SetLocalPosition({});
        if (auto guest = socket->FirstChild()) HandleRecieve(guest);
    }

  private:
    void HandleRecieve(KTDraggableObject* guest) {
        bool isPet = guest->Get<KTEPetController>();
        if (!isPet && !guest->Get<KTECharacterController>()) return;
        sliding.Stop();
        sliding = StartRoutine(YSlide(guest, isPet ? petOffset : Vector2()));
    }

    void HandleRemove() {
        whoosh.Stop();
        socket->SetLocalPosition({});
    }

    Routine YSlide(Ref<KTDraggableObject> guest, Vector2 offset) {
        whoosh.Play();
        for (float part = 0; guest && socket->Contains(guest); co_await NextFrame()) {
            if (IsAway(guest)) continue;  // waits until the person is seen
            if (part == 1) break;
            part = std::min(part + Time::Delta() * slideSpeed, 1.f);
            socket->SetLocalPosition(Lerp(offset, endPoint + offset, part));
        }
        if (guest && socket->Contains(guest)) {
            constexpr int kOrder = 26635;
            LetGo(socket, guest);
            guest->UpdateSorting(kOrder, SpriteLayer::S_INTERACTIVE);
        }
        socket->SetLocalPosition({});
    }

    Ref<KTSocket> socket;
    OwnSound whoosh;
    RoutineHandle sliding;
};
DESCRIBE(KTCSlide, endPoint, slideSpeed, slideSound, petOffset).ContentOnly({"petOffset"});

}  // namespace
