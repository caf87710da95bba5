#include <set>

#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/vehicles/skateboards.h"
#include "core/objects/character.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

// The conveyor belt for the farm's goods.
namespace {

// A belt between the yard, the barn and the market. Each of its three buttons turns it on and off. It carries things to
// the right, from one section to the next. At the end they fall off.
class KTCConveyorBelt : public KTBehaviour {
    COMPONENT(KTCConveyorBelt, KTBehaviour)
    struct BeltEntry {
        RECORD(BeltEntry)
        float width = 0;
        RComponent socket;  // in the section's middle
    };
    RComponent rbuttonYard, rbuttonBarn, rbuttonMarket;
    RComponent rsocketYard, rsocketBarn, rsocketMarket;  // where things are put on the belt
    bool beltIsOn = false;
    Ref<AudioClip> buttonOn, buttonOff, loopSound;
    Ref<SpriteRenderer> yardTopLight, yardBotLight, barnBotLight, marketTopLight, martketBotLight;
    Ref<Sprite> topLightGreen, botLightGreen, topLightRed, botLightRed;
    RComponent elevatorMarket, elevatoeBarn;
    Ref<Animator> elevatorYard;
    List<BeltEntry> entrys;  // the sections, from left to right

    void WhenLoaded() override {
        for (auto* button : {&rbuttonYard, &rbuttonBarn, &rbuttonMarket}) {
            if (auto clickable = button->GetTarget<KTClickableObject>())
                Listen(clickable->OnPointerUp, &Self::HandleButton);
        }
        auto stations = Stations();
        stationHums.resize(stations.size());
        for (size_t i = 0; i < stations.size(); ++i) {
            Listen(stations[i]->OnReceivedObject, &Self::HandleAdd);
            if (!stationHums[i]) stationHums[i] = stations[i]->LoopSound(loopSound, 0.3f);
        }
        if (!yardTopLight) yardTopLight = LightOf(rbuttonYard, 0);
        if (!yardBotLight) yardBotLight = LightOf(rbuttonYard, 1);
        if (!barnBotLight) barnBotLight = LightOf(rbuttonBarn, 0);
        auto yard = rbuttonYard.GetTarget<KTClickableObject>();
        if (!elevatorYard && yard && yard->transform->Parent())
            elevatorYard = yard->transform->Parent()->gameObject->Within<Animator>();
        ShowState();
    }

    void Update() override {
        if (!beltIsOn) return;
        auto sockets = Stations();  // these can be sections, too
        for (auto& entry : entrys) sockets.push_back(entry.socket.GetTarget<KTSocket>());
        std::set<KTDraggableObject*> carried;
        for (auto& socket : sockets) MoveThings(socket, carried);
    }

  private:
    static constexpr float kSpeed = 1;     // units a second
    static constexpr float kEdge = 0.25f;  // units

    List<Ref<KTSocket>> Stations() const {
        List<Ref<KTSocket>> stations;
        for (auto* station : {&rsocketBarn, &rsocketMarket, &rsocketYard})
            if (auto socket = station->GetTarget<KTSocket>()) stations.push_back(socket);
        return stations;
    }

    // Saved rooms lose their references to lights in other rooms: those are the first children of their buttons.
    Ref<SpriteRenderer> LightOf(const RComponent& button, int number) const {
        auto post = button.GetTarget<KTClickableObject>();
        bool hasLight = post && post->NumOfChilds() > number;
        auto light = hasLight ? post->transform->Child(number)->gameObject->Get<SpriteRenderer>() : nullptr;
        const std::vector looks{topLightGreen, botLightGreen, topLightRed, botLightRed};
        return light && IsListed(looks, light->GetSprite()) ? light : nullptr;
    }

    void HandleButton() {
        beltIsOn = !beltIsOn;
        PlaySound(beltIsOn ? buttonOn : buttonOff, 0.6f);
        ShowState();
    }

    void ShowState() {
        auto& top = beltIsOn ? topLightGreen : topLightRed;
        auto& bottom = beltIsOn ? botLightGreen : botLightRed;
        for (auto* light : {&yardTopLight, &marketTopLight}) ShowSprite(*light, top);
        for (auto* light : {&yardBotLight, &barnBotLight, &martketBotLight}) ShowSprite(*light, bottom);
        for (auto& sound : stationHums) sound.SetPlaying(beltIsOn);
        const std::pair<Ref<Animator>, std::string_view> elevators[] = {
            {elevatorMarket.GetTarget<Animator>(), "elevator1"},
            {elevatoeBarn.GetTarget<Animator>(), "elevator2"},
            {elevatorYard, "elevator3"}};
        for (auto& [elevator, stateWhileOn] : elevators) {
            auto state = beltIsOn ? stateWhileOn : "Default";
            if (elevator && !elevator->IsInState(state)) elevator->Play(state);
        }
    }

    // The belt refuses a skateboard with a person on it.
    void HandleAdd(Object* sender, KTDraggableObject* thing) {
        if (IsSkateboard(thing) && thing->Within<ICharacter>()) As<KTSocket>(sender)->Discard(thing);
    }

    // The index of the section at x, or -1 if there is none. Things at the edge of a section lie on it, too.
    int GetIndex(float x) const {
        int nearest = -1;
        float nearestDistance = kEdge;
        for (size_t i = 0; i < entrys.size(); ++i) {
            auto socket = entrys[i].socket.GetTarget<KTSocket>();
            float distance = socket ? std::abs(x - socket->WorldPosition().x) - entrys[i].width / 2 : nearestDistance;
            if (distance < nearestDistance) {
                nearest = int(i);
                nearestDistance = distance;
            }
        }
        return nearest;
    }

    void MoveThings(const Ref<KTSocket>& socket, std::set<KTDraggableObject*>& carried) {
        if (!socket) return;
        for (auto& thing : std::vector(socket->DraggablesList())) {
            if (!thing || thing->IsMoving() || carried.contains(thing.get())) continue;
            carried.insert(thing.get());
            int index = GetIndex(thing->WorldPosition().x);
            if (index < 0) continue;
            auto& entry = entrys[index];
            float end = entry.socket.GetTarget<KTSocket>()->WorldPosition().x + entry.width / 2;
            float x = thing->WorldPosition().x + kSpeed * Time::Delta();
            if (x < end - 0.1f)
                thing->SetWorldPositionX(x);
            else
                PassToNext(thing, socket, size_t(index) + 1);
        }
    }

    // Moves a thing to the beginning of the next section. Behind the last section, the thing falls off.
    void PassToNext(const Ref<KTDraggableObject>& thing, const Ref<KTSocket>& socket, size_t nextIndex) {
        auto nextSocket = nextIndex < entrys.size() ? entrys[nextIndex].socket.GetTarget<KTSocket>() : nullptr;
        if (!nextSocket) {
            socket->Discard(thing);
            return;
        }
        thing->SetWorldPositionX(nextSocket->WorldPosition().x - entrys[nextIndex].width / 2 + 0.01f);
        if (nextSocket == socket || !nextSocket->CanRecieve(thing)) return;
        socket->ForceRemove(thing);
        nextSocket->Receive(thing);
    }

    List<OwnSound> stationHums;
};
DESCRIBE(KTCConveyorBelt::BeltEntry, width, socket);
DESCRIBE_WITH_UNUSED(KTCConveyorBelt, rbuttonYard, rbuttonBarn, rbuttonMarket, rsocketYard, rsocketBarn, rsocketMarket,
                     beltIsOn, buttonOn, buttonOff, loopSound, yardTopLight, yardBotLight, barnBotLight, marketTopLight,
                     martketBotLight, topLightGreen, botLightGreen, topLightRed, botLightRed, elevatorMarket,
                     elevatoeBarn, elevatorYard, UNUSED_FIELD(List<float>, positions), entrys);

// Keeps the click spawner on its object from becoming empty, also in a town where spawners run out.
class KTCFarmHouseConveyorBeltFixer : public KTBehaviour {
    COMPONENT(KTCFarmHouseConveyorBeltFixer, KTBehaviour)
    void Start() override {
        if (auto spawner = Get<KTClickSpawner>()) spawner->runsOut = false;
    }
};
DESCRIBE_WITH_UNUSED(KTCFarmHouseConveyorBeltFixer, UNUSED_FIELD(List<RGameObject>, spawnedList))
    .NotInContent("the spawners of this town never run out");

}  // namespace
