// Does a finger get what a child sees? In each room the tour compares the picture with what a touch finds there.

#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/clickable.h"
#include "core/objects/placement.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "player.h"
#include "visit.h"

namespace {

class TourOfLooks : public Visit, public testing::WithParamInterface<std::string> {
  protected:
    using Thing = IRequireOrderAndLayerUpdate;
    TourOfLooks() { isSecondDay = false; }
    void SetUp() override { OpenRooms(RoomsOf(GetParam())); }

    struct Missed {
        std::string fault;
        Vector2 place;  // of a visible point; of the touched area when the thing is hidden
    };
    std::map<Thing*, Missed> FindMissed(const std::string& room);

  private:
    std::vector<bool> ChangedWithout(const std::vector<SpriteRenderer*>& pictures);
    static Vector2 PointAt(size_t pixel);
    std::vector<std::vector<Vector2>> PointsOf(const std::vector<Thing*>& things);
    static std::string WhatIsMet(Thing* thing, std::vector<Vector2> seen);
    static std::string FaultOf(Thing* thing, const std::vector<Vector2>& seen, bool isHidden);

    std::vector<uint8_t> whole;
    static constexpr int kSmaller = 4;
    static constexpr Vector2Int kWide{1728, 720}, kSmall{kWide.x / kSmaller, kWide.y / kSmaller};
};

std::vector<uint8_t> Draw(Vector2Int size) {
    return KTCameraManager::Instance()->GameCamera()->Photograph(size.x, size.y)->Pixels();
}

Component* TakenAt(Vector2 place) { return As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(place)); }

std::vector<SpriteRenderer*> PicturesOf(IRequireOrderAndLayerUpdate* thing) {
    std::vector<SpriteRenderer*> pictures;
    for (auto* picture : thing->gameObject->AllWithin<SpriteRenderer>()) {
        if (picture->Enabled() && picture->GetSprite() && picture->GetColor().a > 0.5f &&
            picture->Above<IRequireOrderAndLayerUpdate>() == thing)
            pictures.push_back(picture);
    }
    return pictures;
}

// For each pixel: whether the room looks different there without these pictures.
std::vector<bool> TourOfLooks::ChangedWithout(const std::vector<SpriteRenderer*>& pictures) {
    for (auto* picture : pictures) picture->SetEnabled(false);
    auto without = Draw(kSmall);
    for (auto* picture : pictures) picture->SetEnabled(true);
    std::vector<bool> changed(kSmall.x * kSmall.y);
    for (size_t i = 0; i < changed.size(); ++i)
        changed[i] = !std::equal(&whole[i * 4], &whole[i * 4 + 3], &without[i * 4],
                                 [](int a, int b) { return std::abs(a - b) < 16; });
    return changed;
}

Vector2 TourOfLooks::PointAt(size_t pixel) {
    return KTCameraManager::Instance()->GameCamera()->ScreenToWorld(
        Vector2(pixel % kSmall.x + 0.5f, pixel / kSmall.x + 0.5f) * float(kSmaller));
}

// The points where each thing is seen. Each drawing leaves out half of the things, and gives one bit of the number of
// the thing at a pixel. One drawing for each thing would take minutes.
std::vector<std::vector<Vector2>> TourOfLooks::PointsOf(const std::vector<Thing*>& things) {
    std::vector<std::vector<SpriteRenderer*>> pictures;
    for (auto* thing : things) pictures.push_back(PicturesOf(thing));
    std::vector<size_t> owner(kSmall.x * kSmall.y);
    std::vector<bool> isClear(owner.size(), true);  // the pixel shows one thing alone, not one through another
    for (size_t bit = 1; bit <= things.size(); bit *= 2) {
        std::vector<SpriteRenderer*> halves[2];
        for (size_t i = 0; i < things.size(); ++i) {
            auto& half = halves[(i + 1) & bit ? 1 : 0];
            half.insert(half.end(), pictures[i].begin(), pictures[i].end());
        }
        auto changedByOthers = ChangedWithout(halves[0]);
        auto changed = ChangedWithout(halves[1]);
        for (size_t i = 0; i < owner.size(); ++i) {
            if (changed[i] == changedByOthers[i]) isClear[i] = false;
            if (changed[i]) owner[i] += bit;
        }
    }
    std::vector<std::vector<Vector2>> seen(things.size());
    for (size_t i = 0; i < owner.size(); ++i)
        if (isClear[i] && owner[i] > 0 && owner[i] <= things.size()) seen[owner[i] - 1].push_back(PointAt(i));
    return seen;
}

// Touches the middle of the thing's visible part, and of both halves of this part. Describes what the finger gets there
// instead of the thing; "" if at most one touch fails.
std::string TourOfLooks::WhatIsMet(Thing* thing, std::vector<Vector2> seen) {
    std::sort(seen.begin(), seen.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; });
    size_t half = seen.size() / 2;
    auto middle = [&](size_t from, size_t to) {
        Vector2 sum;
        for (size_t i = from; i < to; ++i) sum += seen[i];
        sum = sum / float(to - from);
        return *std::min_element(&seen[from], &seen[to - 1] + 1,
                                 [&](Vector2 a, Vector2 b) { return Distance(a, sum) < Distance(b, sum); });
    };
    const std::pair<const char*, Vector2> places[] = {// one of them may be covered
                                                      {"middle", middle(0, seen.size())},
                                                      {"left half", middle(0, half)},
                                                      {"right half", middle(half, seen.size())}};
    std::string met;
    int misses = 0;
    for (auto& [part, place] : places) {
        auto* taken = TakenAt(place);
        bool isPart = taken && taken->transform->IsWithin(thing->transform);
        bool isPile = taken && taken->transform->Parent() == thing->transform->Parent();
        if (taken == thing || isPart || isPile) continue;
        met += std::string(++misses > 1 ? "; " : "") + part + " " + DescribePlace(place) + ": " +
               (taken ? taken->Describe() : "nothing");
    }
    return misses > 1 ? met : "";
}

bool MayBeHardToTake(const Component* thing) {
    static const std::set<std::string> kHardToTake{
        "Moon helmet",   // taken by its lamp: its glass lets fingers reach the face
        "Red balloon"};  // must be blown up first
    return kHardToTake.count(thing->gameObject->name) > 0;
}

// The middle of the area that a finger touches; none when no finger can touch the thing.
std::optional<Vector2> TouchedMiddle(IRequireOrderAndLayerUpdate* thing) {
    if (!As<IInput>(thing) || !thing->Enabled() || !thing->Within<SpriteRenderer>()) return {};
    for (auto* collider : thing->gameObject->GetAll<Collider2D>())
        if (collider->IsTrigger() && collider->Enabled() && !collider->IsLocked()) return collider->GetBounds().center;
    return {};
}

// Why a finger that touches these points doesn't get the thing; "" if nothing is wrong.
std::string TourOfLooks::FaultOf(Thing* thing, const std::vector<Vector2>& seen, bool isHidden) {
    bool isReached = false;
    size_t step = seen.size() / 40 + 1;
    for (size_t i = 0; i < seen.size() && !isReached; i += step) {
        auto* taken = TakenAt(seen[i]);
        isReached = taken && FurnitureOf(taken) == FurnitureOf(thing);
    }
    if (!isReached) {
        Vector2 middle = seen[seen.size() / 2];
        auto* taken = TakenAt(middle);
        return thing->Describe() + (isHidden ? " is hidden, " : " is seen, but a finger doesn't get it, ") + "at " +
               DescribePlace(middle) + ": " + (taken ? taken->Describe() : "nothing") + " is there";
    }
    bool isLoose = As<KTDraggableObject>(thing) && !thing->Above<ICharacter>();  // held things may be covered
    std::string met = isLoose && !isHidden ? WhatIsMet(thing, seen) : "";
    return met.empty() ? "" : thing->Describe() + " is seen, but a finger gets, in its " + met;
}

std::map<TourOfLooks::Thing*, TourOfLooks::Missed> TourOfLooks::FindMissed(const std::string& room) {
    constexpr int kFewest = 12;  // with fewer visible points a thing counts as hidden
    Device::SetScreenSize(kWide);
    GoTo(room, 0);
    whole = Draw(kSmall);
    std::vector<Thing*> things;
    std::vector<Vector2> middles;  // of the areas that a finger touches
    for (auto* thing : GameObject::FindAll<Thing>()) {
        if (RoomOf(thing) != room || PlaceOf(thing) != thing->transform || MayBeHardToTake(thing)) continue;
        if (auto middle = TouchedMiddle(thing)) {
            things.push_back(thing);
            middles.push_back(*middle);
        }
    }
    std::map<Thing*, Missed> missed;
    auto allSeen = PointsOf(things);
    for (size_t number = 0; number < things.size(); ++number) {
        auto* thing = things[number];
        auto seen = allSeen[number];
        bool isHidden = int(seen.size()) < kFewest;
        if (isHidden) seen = {middles[number]};
        std::string fault = FaultOf(thing, seen, isHidden);
        if (!fault.empty()) missed[thing] = {fault, seen[seen.size() / 2]};
    }
    Device::SetScreenSize(kPhone);
    return missed;
}

// Somebody who passes by may cover a thing, and so may a shut door. So the test taps each missed thing's place, waits,
// and looks again.
TEST_P(TourOfLooks, AFingerGetsWhatItSees) {
    for (auto& room : RoomsOf(GetParam())) {
        auto missedBefore = FindMissed(room);
        if (missedBefore.empty()) continue;
        for (auto& [thing, missed] : missedBefore) {
            Tap(missed.place);
            Frame::Advance(45);
        }
        GoTo(room, 0);
        for (auto& [thing, missed] : FindMissed(room))
            if (missedBefore.count(thing)) ADD_FAILURE() << room << ": " << missed.fault;
    }
}

// Things on a table or a counter are drawn in front of it.
TEST_P(TourOfLooks, ThingsAreDrawnInFrontOfWhatTheyStandOn) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        for (auto* surface : GameObject::FindAll<KTPlacementCollider>()) {
            auto table = surface->Above<SpriteRenderer>();
            if (surface->gameObject->Layer() != PhysicsLayer::L_SHELF() || !table || !table->GetSprite() ||
                RoomOf(surface) != room)
                continue;
            Bounds board = surface->Collider()->GetBounds();
            for (auto* thing : GameObject::FindAll<Thing>()) {
                auto picture = thing->Within<SpriteRenderer>();
                if (!picture || !picture->GetSprite() || table->transform->IsWithin(thing->transform) ||
                    RoomOf(thing) != room)
                    continue;
                Bounds bounds = picture->GetBounds();
                Vector2 feet(bounds.center.x, bounds.Min().y);
                if (feet.x < board.Min().x || feet.x > board.Max().x || feet.y < board.Min().y - 0.1f ||
                    feet.y > board.Max().y + 0.1f)
                    continue;
                float covered = table->GetBounds().Max().y - feet.y;
                if (covered < bounds.Size().y / 2) continue;  // a board may hide a small part of the things on it
                EXPECT_TRUE(KTUtilities::IsAInFront(picture.get(), table.get()))
                    << room << ": " << thing->Describe() << " stands on " << surface->Describe()
                    << " and is drawn behind it";
            }
        }
    }
}

// A person on a low board of a shelf reaches up to the next boards: the things there must not cover the face.
TEST_P(TourOfLooks, LowerBoardsAreInFront) {
    auto boards = GameObject::FindAll<KTPlacementCollider>();
    std::erase_if(boards, [](auto* board) { return board->IsFloor() || !board->SortingGroup(); });
    for (auto* lower : boards) {
        Bounds low = lower->Collider()->GetBounds();
        for (auto* upper : boards) {
            Bounds high = upper->Collider()->GetBounds();
            float height = high.Max().y - low.Max().y;
            constexpr float kPerson = 2.5f;
            if (lower->transform->Parent() != upper->transform->Parent() || height < 0.3f || height > kPerson ||
                low.Max().x < high.Min().x || high.Max().x < low.Min().x)
                continue;
            bool isLater = lower->transform->SiblingIndex() > upper->transform->SiblingIndex();
            bool isInFront = lower->Order() > upper->Order() || (lower->Order() == upper->Order() && isLater);
            EXPECT_TRUE(isInFront) << RoomOf(lower) << ": " << lower->Describe() << " is behind " << upper->Describe();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfLooks, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
