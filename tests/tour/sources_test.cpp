// Does everything that gives out things go on giving them, whatever happens to the things? The tour uses up what
// each box, stack and machine of the town gives, and asks again.

#include "behaviours/characters/character.h"
#include "behaviours/characters/shifter.h"
#include "behaviours/food/food_item.h"
#include "core/game/identifier.h"
#include "core/game/rooms.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "visit.h"

namespace {

class TourOfSources : public Visit {
  protected:
    void SetUp() override { Tour::Open("Town"); }

    struct Source {
        std::string path;
        Ref<KTSpawnerBase> spawner;
        size_t shipped = 0;           // number of pieces in content
        std::optional<int> fullness;  // state of the first food that the source gave
        Ref<KTDraggableObject> newest;
        std::vector<Ref<KTDraggableObject>> used;
        int rests = 0;  // rounds in a row without a thing, like those of a shorn goat
    };
    std::vector<Source> sources;

    void Find();
    void AskAll(int round);
    void CheckReach();
    void Use(Source& source, const Ref<KTDraggableObject>& piece, int round);
    static bool Gives(KTSpawnerBase* spawner);
    static Ref<KTDraggableObject> Ask(Source& source);
    static std::string FaultOf(Source& source, KTDraggableObject* piece);
    std::vector<Ref<KTSocket>> hands;  // the hands that were free when the round began
    static std::vector<Ref<KTSocket>> FreeHands();
    static size_t PiecesOf(const Source& source) {
        return KTPoolManager::Instance()->GetActiveObjects(source.spawner->prefabsToSpawn).size();
    }
};

// Whether the spawner gives a thing when it is asked. Others wait for bees, for corn in a machine, for a finger that
// rests on a cake, or for somebody who waits in the strip.
bool TourOfSources::Gives(KTSpawnerBase* spawner) {
    auto* button = As<KTClickSpawner>(spawner);
    if (!spawner->gameObject->ActiveInHierarchy() || !spawner->Above<KTRoom>()) return false;
    if (spawner->runsOut || spawner->prefabsToSpawn.empty()) return false;
    return !button || (button->canSpawn && button->itemsLeft != 0 && !button->spawnAfterOldDestroyed);
}

void TourOfSources::Find() {
    for (auto* spawner : GameObject::FindAll<KTSpawnerBase>()) {
        if (Gives(spawner))
            sources.push_back({spawner->gameObject->Path(), spawner, spawner->prefabsToSpawn.size(), {}, {}, {}, 0});
    }
}

Ref<KTDraggableObject> TourOfSources::Ask(Source& source) {
    Ref<KTDraggableObject> piece;
    auto* ear = KTPoolManager::Instance().get();
    source.spawner->OnDraggableSpawned.Add(ear, [&](Object*, KTDraggableObject* newPiece) { piece = newPiece; });
    if (auto* button = As<KTClickSpawner>(source.spawner)) {
        button->GenerateNewItem();
    } else if (auto* stand = As<KTConstantSpawner>(source.spawner)) {
        auto& places = stand->spawnTargets;
        if (places.empty() || !places[0]) return nullptr;
        piece = places[0]->Within<KTDraggableObject>();  // the next thing already waits there
        if (!piece) stand->GenerateNewItem();
    }
    source.spawner->OnDraggableSpawned.RemoveAll(ear);
    return piece;
}

// What is wrong with a given thing; "" if nothing is, or while a machine still keeps the thing inside.
std::string TourOfSources::FaultOf(Source& source, KTDraggableObject* piece) {
    if (!piece->gameObject->ActiveInHierarchy()) return "";
    auto pictures = piece->gameObject->AllWithin<SpriteRenderer>();
    bool isSeen = std::ranges::any_of(pictures, [](auto* picture) {
        return picture->Enabled() && picture->GetSprite() && picture->GetColor().a > 0.1f;
    });
    if (!isSeen) return "can't be seen";
    auto food = piece->Get<KTEFoodItem>();
    int fullness = food ? food->currentState : 0;
    if (fullness < source.fullness.value_or(fullness)) return "isn't whole";
    source.fullness = fullness;
    return "";
}

// What happens to a given thing depends on the round: it stays about, goes into a hand, is thrown away or eaten.
void TourOfSources::Use(Source& source, const Ref<KTDraggableObject>& piece, int round) {
    if (auto socket = piece->CurrentSocketParent()) socket->Remove(piece);
    auto letGo = [&] {  // puts the thing onto the floor in front of its source
        if (auto beside = piece->Get<KTEDraggableShifter>()) beside->OnPointerDown({});  // as a finger does
        piece->transform->SetParent(source.spawner->Above<KTRoom>()->transform);
        piece->SetWorldPosition({source.spawner->WorldPosition().x, 1.2f});
        piece->BeginDrop();
    };
    switch (round % 4) {
        case 0: return letGo();
        case 1:
            for (auto& hand : hands) {
                if (hand && hand->Count() == 0 && piece->ContainsSocketTag(hand->socketTag) && hand->Receive(piece)) {
                    source.used.push_back(piece);
                    return;
                }
            }
            return letGo();
        case 2: piece->DestroyMe(); return;
        default:
            if (auto food = piece->Get<KTEFoodItem>())
                for (int bite = 0; bite < 9 && piece && piece->Active(); ++bite) food->ConsumeFood(true);
            if (piece && piece->Active()) letGo();
    }
}

std::vector<Ref<KTSocket>> TourOfSources::FreeHands() {
    std::vector<Ref<KTSocket>> free;
    for (auto* person : KTECharacterController::characters) {
        for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand})
            if (hand && hand->gameObject->ActiveInHierarchy() && hand->Count() == 0) free.push_back(hand);
    }
    return free;
}

void TourOfSources::AskAll(int round) {
    hands = FreeHands();
    for (auto& source : sources) {
        if (!source.spawner || (!Gives(source.spawner.get()) && ++source.rests < 4)) continue;
        auto piece = Ask(source);
        std::string when = " in round " + std::to_string(round);
        EXPECT_TRUE(piece) << source.path << " gives nothing" << when;
        source.newest = piece;
        if (!piece) continue;
        source.rests = 0;
        std::erase_if(source.used, [](auto& used) { return !used || !used->HaveASocketParent(); });
        for (auto& used : source.used) EXPECT_NE(piece, used) << source.path << " takes what is in use" << when;
        auto fault = FaultOf(source, piece);
        EXPECT_EQ(fault, "") << piece->gameObject->Path() << " of " << source.path << when;
        Use(source, piece, round);
    }
    Wait(2);
    if (round == 0) CheckReach();
}

// A finger must reach each new thing after it was let go. Another toy may cover it, because a finger can take that
// away.
void TourOfSources::CheckReach() {
    for (auto& source : sources) {
        auto piece = source.newest;
        auto* button = As<KTClickSpawner>(source.spawner);
        if (!piece || !button || !button->generateInPointer || !piece->gameObject->ActiveInHierarchy() ||
            RoomOf(piece).empty())
            continue;
        Show(piece);
        if (!piece || TouchPlaceOf(piece.get())) continue;
        auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(piece)));
        EXPECT_TRUE(As<KTDraggableObject>(over) && over != piece.get())
            << piece->gameObject->Path() << " of " << source.path << " is out of reach behind "
            << (over ? over->Describe() : "nothing");
    }
}

TEST_F(TourOfSources, GiveAsOftenAsTheyAreAsked) {
    Wait(3);
    Find();
    EXPECT_GT(sources.size(), 150u);
    auto things = [] { return GameObject::FindAll<KTDraggableObject>(Inactive::Include).size(); };
    size_t before = things();
    Wait(20);
    EXPECT_LE(things(), before + 2) << "more and more comes though nobody asks";
    std::map<std::string, size_t> shipped;
    for (auto& source : sources) shipped[source.path] = source.shipped;
    int round = 0;
    for (int enough : {9, 15}) {
        while (round < enough) AskAll(round++);
        for (auto& source : sources) {
            if (!source.spawner || !shipped.contains(source.path)) continue;
            EXPECT_LE(PiecesOf(source), shipped[source.path] + 12) << source.path << " fills its room";
        }
        if (enough == 15) break;
        OpenAgain();
        Wait(3);
        sources.clear();
        Find();
        EXPECT_GT(sources.size(), 150u) << "after a restart";
    }
}

}  // namespace
