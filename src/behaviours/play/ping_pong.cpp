#include "behaviours/play/ping_pong.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/play/players_place.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

DESCRIBE(KTCPingPongTable, foldable, ballSound, ballSpeed, ballHeight, leftSocket, rightSocket, ballPrefab, leftSide,
         rightSide);
EVENTS(KTCPingPongTable, OnPingPongStart);

// A racket for ping pong.
class KTEPingPongRacket : public KTBehaviour {
    COMPONENT(KTEPingPongRacket, KTBehaviour)
    Ref<Transform> middle;  // where it hits the ball
};
DESCRIBE(KTEPingPongRacket, middle);

// The place of one player, at an end of the table.
class KTCPingPongTableSocket : public PlayersPlace {
    COMPONENT(KTCPingPongTableSocket, PlayersPlace)
    Ref<Transform> socketSidePoint;        // where the ball touches this half
    List<Ref<KTEPingPongRacket>> rackets;  // in the player's hands

    void BeforeSave() override { rackets.clear(); }

    void OnGuestHidden(KTDraggableObject*) override {  // the other player goes on alone
        rackets.clear();
        auto table = Table();
        table->StopPlaying();
        auto otherPlace = table->leftSocket == this ? table->rightSocket : table->leftSocket;
        if (otherPlace && otherPlace->HasPlayer()) table->SetPath(otherPlace);
    }

    void GetRacketsInSocket() {
        rackets.clear();
        for (auto* racket : gameObject->AllWithin<KTEPingPongRacket>()) {
            auto thing = racket->Get<KTDraggableObject>();
            auto hand = thing ? thing->CurrentSocketParent() : nullptr;
            if (hand && IsHand(hand) && !thing->IsGrowingBack()) rackets.push_back(racket);
        }
    }

  protected:
    void Play() override { Table()->SetPath(this); }

  private:
    Ref<KTCPingPongTable> Table() const { return Above<KTCPingPongTable>(); }
};
DESCRIBE_WITH_UNUSED(KTCPingPongTableSocket, socketSidePoint, placeholder, rackets,
                     UNUSED_FIELD(Vector2, defaultPointPosition), character);

// A half of the table. A tap folds it up, and then it is a wall to play against.
class KTCPingPongTableSide : public KTBehaviour {
    COMPONENT(KTCPingPongTableSide, KTBehaviour)
    bool closed = false;
    Ref<Transform> closedPoint;  // where the ball hits the folded half
    Ref<SpriteRenderer> net;
    Ref<KTCPingPongTableSocket> thisSideSocket;

    void Start() override {
        auto fold = Within<KTEClickObjectAnimation>();
        Listen(fold->onEndAnimReached, &Self::HandleClosed);
        Listen(fold->onStartAnimReached, &Self::HandleOpened);
        Listen(fold->Clickable()->OnPointerDown, &Self::HandleOnPointerDown);
    }

  private:
    void HandleClosed() { SetFolded(true); }
    void HandleOpened() {
        DrawBesideNet(-1);
        SetFolded(false);
    }

    void HandleOnPointerDown() {
        if (!closed) DrawBesideNet(1);
    }

    void SetFolded(bool folded) {
        closed = folded;
        Above<KTCPingPongTable>()->SetPath(thisSideSocket);
    }

    // The right half is drawn before the net (1) while it stands up, and behind the net (-1) while it lies.
    void DrawBesideNet(int order) {
        if (net && Above<KTCPingPongTable>()->rightSide == this)
            Get<SortingGroup>()->SetSortingOrder(net->SortingOrder() + order);
    }
};
DESCRIBE_WITH_UNUSED(KTCPingPongTableSide, closed, closedPoint, UNUSED_FIELD(Vector2, defaultPointPosition), net,
                     thisSideSocket, UNUSED_FIELD(Ref<KTCPingPongTableSide>, otherSide));

METHODS(KTCPingPongTable, SetPath, StopPlaying);

void KTCPingPongTable::Start() { knock = KeepSound(ballSound); }

Ref<KTCPingPongTableSide> KTCPingPongTable::FoldedSide(const KTCPingPongTableSocket* player) const {
    if (foldable)
        for (auto& side : {leftSide, rightSide})
            if (side && side->thisSideSocket == player && side->closed) return side;
    return nullptr;
}

bool KTCPingPongTable::HasPlayer(const KTCPingPongTableSocket* player) const {
    return player && !player->rackets.empty() && !FoldedSide(player);
}

// The path of the ball when the player at this place begins. From its end the ball flies back to its beginning.
KTCPingPongTable::Points KTCPingPongTable::PathFrom(const Ref<KTCPingPongTableSocket>& player,
                                                    const Ref<KTCPingPongTableSocket>& opposite) const {
    auto racket = player->rackets[0]->middle;
    auto half = player->socketSidePoint;
    if (auto wall = FoldedSide(opposite)) return {racket, half, wall->closedPoint, half};
    if (HasPlayer(opposite)) return {racket, opposite->socketSidePoint, opposite->rackets[0]->middle, half};
    if (player->rackets.size() == 2) return {racket, player->rackets[1]->middle};
    return {racket};
}

void KTCPingPongTable::SetPath(const Ref<KTCPingPongTableSocket>& changed) {
    StopPlaying();
    changed->GetRacketsInSocket();
    auto opposite = leftSocket == changed ? rightSocket : leftSocket;
    if (!HasPlayer(changed) && !HasPlayer(opposite)) return;
    Points path = HasPlayer(changed) ? PathFrom(changed, opposite) : PathFrom(opposite, changed);
    ball = Instantiate(ballPrefab, path[0]->Position());
    ball->name = "PINGPONGBALL";
    ball->Within<SpriteRenderer>()->SetSortingLayer("S_INTERACTIVE");
    StartRoutine(YBounce(path));
    if (path.size() > 1) OnPingPongStart();
}

void KTCPingPongTable::StopPlaying() {
    if (!ball) return;
    StopAllRoutines();
    Destroy(ball);
    ball = nullptr;
}

bool KTCPingPongTable::IsOnTable(const Ref<Transform>& point) const {
    for (auto& place : {leftSocket, rightSocket})
        if (place && place->socketSidePoint == point) return true;
    return false;
}

// How far beside the point the ball hits: to the side on the table, higher or lower on a folded half.
Vector2 KTCPingPongTable::RandomizePoint(const Ref<Transform>& point) const {
    if (IsOnTable(point)) return {Random::Range(-0.5f, 0.5f), 0};
    for (auto& side : {leftSide, rightSide})
        if (foldable && side && side->closedPoint == point) return {0, shift / 2};
    return {};
}

// The ball flies from point to point, round and round.
Routine KTCPingPongTable::YBounce(Points path) {
    Vector2 startOffset;
    for (size_t i = 0;; ++i) {
        auto start = path[i % path.size()], end = path[(i + 1) % path.size()];
        Vector2 endOffset = RandomizePoint(end);
        Vector2 from = Vector2(start->Position()) + startOffset;
        Vector2 control = (from + Vector2(end->Position()) + endOffset) * 0.5f + Vector2(0, float(ballHeight));
        knock.SetPitch(Random::Range(0.9f, 1.1f));
        knock.Play();
        for (float part = 0; part < 1; part += 2 * float(ballSpeed) * Time::Delta()) {
            Vector2 a = Vector2(start->Position()) + startOffset, b = Vector2(end->Position()) + endOffset;
            Vector2 position = Lerp(Lerp(a, control, part), Lerp(control, b, part), part);
            ball->transform->SetPosition(Vector3(position));
            if (path.size() > 1) ball->transform->SetEuler({0, 0, position.x > from.x ? 90.f : -90});
            co_await NextFrame();
        }
        if (IsOnTable(start)) shift = -startOffset.x;
        startOffset = endOffset;
    }
}
