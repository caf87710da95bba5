#include "../visit.h"
#include "behaviours/characters/character.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "core/persistence/identifier.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "player.h"
#include "shell/parental_gate.h"

namespace {

// Its spawner will give it out again.
bool HasItsTurnLater(const KTDraggableObject* thing) {
    auto spawners = GameObject::FindAll<KTSpawnerBase>();
    return std::any_of(spawners.begin(), spawners.end(),
                       [&](auto* spawner) { return spawner->poolTransform == thing->transform->Parent(); });
}

// Clothes in a suitcase through which one leafs.
bool IsUnderOthers(const KTDraggableObject* thing) {
    auto* place = thing->transform->Parent();
    return place && place->Parent() && HasScript(place->Parent()->gameObject, "KTCSuitcase");
}

// A film in a can that has its lid on.
bool IsBelowLid(const KTDraggableObject* thing) {
    auto* place = thing->transform->Parent();
    auto can = place ? place->Above<KTDraggableObject>() : nullptr;
    if (!can) return false;
    auto lids = can->gameObject->AllBelow<KTSocket>(Inactive::Include);
    return std::any_of(lids.begin(), lids.end(),
                       [](auto* lid) { return HasScript(lid->gameObject, "KTEFilmCap") && lid->Count() > 0; });
}

// A hose that hangs from its tap.
bool IsUnrolled(const KTDraggableObject* thing) {
    auto* tap = thing->transform->Parent();
    return thing->GetName() == "Coiled hose" && tap && tap->Get<KTSocket>();
}

// A bag that is emptied onto ten beds.
bool IsInSeeder(const KTDraggableObject* thing) {
    auto* seeder = thing->transform->Parent();
    return seeder && HasScript(seeder->gameObject, "KTCNewSeeder");
}

// Behind a shut door, in the sand until somebody digs, or under the blanket of who wears it.
bool IsCovered(const KTDraggableObject* thing) {
    auto* place = thing->transform->Parent();
    auto wearer = place ? place->Above<KTECharacterController>() : nullptr;
    if (wearer && wearer->charState() == CharState::Sleeping) return true;
    auto socket = place ? place->Get<KTSocket>() : nullptr;
    return socket && (!socket->gameObject->ActiveSelf() || !socket->Collider()->Enabled());
}

// Seen, or where a child would look for it: in a cupboard, or in the strip of people.
bool IsThere(const KTDraggableObject* thing) {
    if (!thing->gameObject->ActiveSelf()) {
        auto person = thing->Get<KTECharacterController>();
        return (person && person->IsInMenu()) || HasItsTurnLater(thing) || IsUnderOthers(thing) || IsBelowLid(thing) ||
               IsUnrolled(thing) || IsInSeeder(thing);
    }
    auto* carrier = thing->transform->Parent();
    auto above = carrier ? carrier->Above<KTDraggableObject>() : nullptr;
    auto pictures = const_cast<KTDraggableObject*>(thing)->Sprites();
    return pictures && (pictures->Active() || IsCovered(thing)) && (!above || IsThere(above));
}

// Content says of a few things that they don't outlast a save.
bool IsKept(const KTDraggableObject* thing) { return !HasScript(thing->gameObject, "KTCDestroyGameObjectBeforeSave"); }

// Everything and everybody that can be carried, by its number. What disappears for a moment isn't lost: it grows back.
class Belongings {
  public:
    Belongings() {
        for (auto& [id, thing] : Find())
            if (thing->gameObject->ActiveInHierarchy() && IsThere(thing) && IsKept(thing))
                all.push_back({id, thing->Describe(), thing});
    }
    void FindAgain() {
        auto found = Find();
        for (auto& one : all) {
            auto [first, last] = found.equal_range(one.id);
            auto same = std::find_if(first, last, [](auto& entry) { return IsThere(entry.second); });
            if (same == last) same = first;
            one.thing = same == last ? nullptr : same->second;
            if (same != last) found.erase(same);
        }
    }
    void Watch(const Player& player) {
        if (!IsInTown()) return;
        bool isNewTown = std::none_of(all.begin(), all.end(), [](auto& one) { return one.thing; });
        if (isNewTown) FindAgain();  // back from a ride by taxi
        for (auto& one : all) {
            if (one.thing && IsThere(one.thing))
                one.lastSeen.clear();
            else if (one.lastSeen.empty())
                one.lastSeen = player.Story();
        }
    }
    void Check(const std::string& when) {
        std::erase_if(all, [&](auto& one) {
            bool isLost = !one.thing || !IsThere(one.thing);
            if (isLost)
                ADD_FAILURE() << one.name << (one.thing ? " hasn't come back " : " is gone for ever ") << when
                              << ". It disappeared after " << one.lastSeen;
            return isLost;
        });
    }

    // Those that lie about, in nobody's hand and in no machine.
    std::vector<Ref<KTDraggableObject>> Loose() const {
        std::vector<Ref<KTDraggableObject>> loose;
        for (auto& one : all) {
            auto* ground = one.thing ? one.thing->transform->Parent() : nullptr;
            if (ground && ground->Get<KTPlacementCollider>() && one.thing->gameObject->ActiveInHierarchy())
                loose.push_back(one.thing);
        }
        return loose;
    }

  private:
    struct Belonging {
        int id;
        std::string name;
        Ref<KTDraggableObject> thing;
        std::string lastSeen;  // what was done just before; empty while it is there
    };
    static std::multimap<int, KTDraggableObject*> Find() {
        std::multimap<int, KTDraggableObject*> found;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            if (int id = thing->IdentifierID()) found.emplace(id, thing);
        return found;
    }
    std::vector<Belonging> all;
};

struct TourOfLoss : Visit, testing::WithParamInterface<std::string> {
    void SetUp() override {
        isSecondDay = false;
        OpenRooms(RoomsOf(GetParam()));
    }

    static bool IsDrawn(const KTDraggableObject* thing) {
        auto pictures = thing->gameObject->AllBelow<SpriteRenderer>();
        return std::any_of(pictures.begin(), pictures.end(), [](auto* picture) {
            return picture->Enabled() && picture->GetSprite() && picture->GetColor().a > 0.1f &&
                   std::abs(picture->transform->LossyScale().x) > 0.01f;
        });
    }
    // What is in a cell stays there until that is opened with a key.
    static bool IsCaught(KTDraggableObject* thing) {
        for (auto* place = thing->transform->Parent(); place; place = place->Parent())
            if (HasScript(place->gameObject, "KTCPoliceBricks"))
                return thing->Physics()->DraggableCollider()->IsLocked();
        return false;
    }
    // What can be moved away may lie over it, and a door that a tap opens, but no machine and no arrow.
    static std::string FaultOf(KTDraggableObject* thing) {
        if (!IsDrawn(thing)) return "isn't seen";
        if (IsCaught(thing)) return "";
        Show(thing);
        if (Reach(thing)) return "";
        const Bounds bounds = thing->Physics()->DraggableCollider()->GetBounds();
        std::string cover = "nothing that answers";
        Vector2 met = bounds.center;
        for (float x : {-0.4f, 0.f, 0.4f})
            for (float y : {-0.4f, 0.f, 0.4f}) {
                const Vector2 place = bounds.center + Vector2(x, y) * Vector2(bounds.Size());
                auto* input = KTCameraManager::Instance()->GetObjectAtPosition(place);
                if (As<KTDraggableObject>(input)) return "";
                if (input) cover = As<Object>(input)->Describe(), met = place;
            }
        Touch(met);
        Wait(1.5f);
        if (Reach(thing)) return "";
        return "at " + Where(bounds.center) + " can't be reached: there is " + cover;
    }
};

// With a restart at the end, and every ten rooms. TOWN_MINUTES plays longer.
TEST_P(TourOfLoss, NobodyAndNothingIsLost) {
    constexpr int kStay = 10 * 30, kVisits = 10;  // frames in a room; rooms between two restarts
    const auto rooms = RoomsOf(GetParam());
    const int visits = std::max(Setting("TOWN_MINUTES", 0) * 60 * 30 / kStay, int(rooms.size()));
    Player player(100);
    Belongings belongings;
    for (int visit = 0; visit < visits; ++visit) {
        GoTo(rooms[size_t(visit) % rooms.size()], 0);
        for (int frame = 0; frame < kStay; ++frame) {
            player.Play();
            if (frame % 10 == 0) belongings.Watch(player);
        }
        CheckLog(player.Story());
        if (visit % kVisits < kVisits - 1 && visit + 1 < visits) continue;
        player.LetGo();
        if (auto question = GameObject::FindAny<UIScreenParentalControl>()) question->Close();
        for (int second = 0; second < 40; ++second) Frame::Advance(30), belongings.Watch(player);
        Check(player.Story());
        belongings.Check("after a rest");
        for (auto& thing : belongings.Loose())
            if (auto fault = thing ? FaultOf(thing) : ""; !fault.empty())
                ADD_FAILURE() << thing->Describe() << " " << fault << ", after " << player.Story();
        Device::ReportPause(true);
        Frame::Reset();
        OpenRooms(rooms);
        belongings.FindAgain();
        belongings.Check("after a restart");
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfLoss, testing::ValuesIn(Content::List("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
