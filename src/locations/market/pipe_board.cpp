/*
 * Builds a random pipe puzzle and runs water through it tile by tile. StartSpawn lays a solvable
 * way into tileTypes and then dresses the tiles from it, so the two steps can't change places.
 * Once StartWater has opened the first tile, each tile's Flow draws its stream and reports to
 * OnTileFilled, which hands the water to the neighbour or ends the game. Tiles talk to each other
 * in sides of the board, but look up their pipes in sides of the unturned tile; rotation converts
 * between the two.
 */
#include "locations/market/pipe_board.h"

#include "engine/animate/tween.h"
#include "engine/draw/line.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "locations/market/pipe_game.h"

DESCRIBE(KTCStreetPipeGameTile, tileType, rotation, speed, full, topSR, botSR, waterGo)
    .NotSaved()
    .Ignores({"gates", "x", "y"});
METHODS(KTCStreetPipeGameTile, StopFlowingWater);
DESCRIBE(KTCStreetPipeGameSpawner, tileSprites, backTileSprites, startTileSprite, startBackTileSprite, endTileSprite,
         endBackTileSprite, endWaterInsts)
    .NotSaved()
    .Ignores({"tileSpriteRenderers", "manager", "finishedSpawning"});
EVENTS(KTCStreetPipeGameTile, OnFilled, OnWonGame);
METHODS(KTCStreetPipeGameSpawner, StopParticles);
DESCRIBE(KTCStreetStartTileHandle).NotSaved();
METHODS(KTCStreetStartTileHandle, Rotate);
DESCRIBE(KTCStreetEndTileHandler, water).NotSaved();
METHODS(KTCStreetEndTileHandler, ScaleUp, ScaleDown);

namespace {

constexpr int kDown = 2;  // a side of a tile
// Indexed by side, clockwise from the top: 0 up, 1 right, 2 down, 3 left. So (side + 2) % 4 is the
// opposite side, and a quarter turn adds 1.
const Vector2 kDirections[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};

// For each tile type and each side where water comes in: the side where it leaves. The tile is unturned. -1: closed.
constexpr int kExits[][4] = {{-1, -1, -1, -1}, {2, -1, 0, -1}, {-1, 2, 1, -1}, {3, 2, 1, 0},
                             {2, 3, 0, 1},     {2, -1, 0, -1}, {0, 0, 0, 0}};

bool IsOnBoard(Vector2Int cell) {
    using Board = KTCStreetPipeGameSpawner;
    return cell.x >= 0 && cell.x < Board::kColumns && cell.y >= 0 && cell.y < Board::kRows;
}

// Rows count downwards while directions point upwards, hence the minus: side 2 from cell (0, 0)
// gives (0, 1). The result may lie off the board, so callers check it with IsOnBoard.
Vector2Int NeighbourCell(Vector2Int cell, int side) {
    return {cell.x + int(kDirections[side].x), cell.y - int(kDirections[side].y)};
}

}  // namespace

// ---- a tile

void KTCStreetPipeGameTile::Awake() {
    if (NumOfChilds() < 3) return;
    if (!topSR) topSR = transform->Child(0)->Get<SpriteRenderer>();
    if (!waterGo) waterGo = transform->Child(1)->gameObject;
    if (!botSR) botSR = transform->Child(2)->Get<SpriteRenderer>();
}

// Tiles are used again for every game, so the old water, a turn still under way and the old
// rotation must go before the new pipe appears.
void KTCStreetPipeGameTile::SetTile(TileType type, const Ref<Sprite>& top, const Ref<Sprite>& bottom) {
    SetActive(true);
    StopFlowingWater();
    Tween::Stop(this);
    tileType = type;
    gameObject->name = "Tyle " + std::string(NameOf(type));
    rotation = timesEntered = 0;
    full = false;
    topSR->SetSprite(top);
    botSR->SetSprite(bottom);
    SetLocalRotation(0);
    Tween::ShakeRotation(this, {10, 10, 10}, 0.5f);
}

// The start tile counts as open only at its lower side. Its row in kExits also opens the upper
// one, but that is for the valve and not for a neighbour.
bool KTCStreetPipeGameTile::IsOpen(int side) const {
    int unturned = SideWithoutTurns(side);
    return tileType == TileType::Start ? unturned == kDown : kExits[int(tileType)][unturned] >= 0;
}

void KTCStreetPipeGameTile::OnPointerDown(Vector2) {
    if (full) return;
    // The new rotation counts at once, while the picture needs half a second to follow. Water that
    // arrives during the turn already takes the new way.
    rotation = (rotation + 1) % 4;
    LockFor(0.5f);
    Tween::RotateTo(this, float(-90 * rotation), 0.5f).Ease(Ease::OutBack);
}

void KTCStreetPipeGameTile::StartWater(int side) {
    // Set when the water enters, not when it has passed, so that nobody turns the tile under a
    // running stream.
    full = true;
    StartRoutine(Flow(SideWithoutTurns(side)));
}

// Stopping the routine also breaks the chain: a tile that is stopped before its Flow ends never
// passes water on.
void KTCStreetPipeGameTile::StopFlowingWater() {
    StopAllRoutines();
    for (auto& stream : streams) Destroy(stream);
    streams.clear();
}

// A trail that content has switched off until the water comes.
static void StartTrail(const GameObject* stream) {
    constexpr float kForTheWholeGame = 100;  // seconds
    auto trail = stream->Within<TrailRenderer>(Inactive::Include);
    if (!trail) return;
    trail->gameObject->SetActive(true);
    trail->SetEnabled(true);
    trail->time = kForTheWholeGame;
}

// Here from is a side of the unturned tile. The stream is a child of the tile and turns with it,
// so its points need no rotation. A tile with two pipes can be entered twice; each visit adds a
// stream, and the manager learns whether it was the first.
Routine KTCStreetPipeGameTile::Flow(int from) {
    bool isEnd = tileType == TileType::End;
    if (tileType != TileType::Start) Above<KTCStreetPipeGameManager>()->HandleWaterIn(this, timesEntered++ > 0);
    int to = kExits[int(tileType)][from];
    float half = Above<KTCStreetPipeGameSpawner>()->HalfTile();
    Vector2 start = tileType == TileType::Start ? Vector2() : kDirections[from] * half;
    Vector2 end = isEnd ? Vector2() : kDirections[to] * half;
    auto* stream = Instantiate(waterGo, transform);
    streams.push_back(stream);
    stream->SetActive(true);
    StartTrail(stream);
    auto line = stream->Get<LineRenderer>();
    constexpr float kEntering = 0.22f;  // seconds
    co_await Over(kEntering + Distance(start, end) / speed, [=](float part) {
        constexpr int kPoints = 12;
        List<Vector3> points;
        for (int i = 0; i <= kPoints; ++i) {  // a bend around the middle, like the pipe
            float t = part * float(i) / kPoints;
            // A quadratic curve whose control point is the middle of the tile. From the right side
            // to the lower one, t = 0.5 gives a quarter of each: (0.25, -0.25) times half.
            points.push_back(start * (1 - t) * (1 - t) + end * t * t);
        }
        if (line)
            line->SetPositions(points);
        else
            stream->transform->SetLocalPosition(points.back());
    });
    if (isEnd) {
        OnWonGame();
        Above<KTCStreetPipeGameManager>()->WonGame();
    } else {
        // Back to a side of the board: a straight pipe turned once and entered from the right has
        // from 0 and to 2, and so leaves at side 3, the left.
        Above<KTCStreetPipeGameSpawner>()->OnTileFilled(this, (to + rotation) % 4);
    }
}

// ---- the board

// Lays a random way from the valve to the bathtub. At least every second tile of the way is a curve.
List<Vector2Int> KTCStreetPipeGameSpawner::Generate() {
    constexpr size_t kLongest = 14;
    for (auto& column : tileTypes) std::fill(std::begin(column), std::end(column), TileType::None);
    auto typeOf = [this](Vector2Int cell) -> TileType& { return tileTypes[cell.x][cell.y]; };
    auto isFree = [&](Vector2Int cell) { return IsOnBoard(cell) && typeOf(cell) == TileType::None; };

    List<Vector2Int> way;
    Vector2Int head;
    typeOf(head) = TileType::Start;
    // The length is checked only between stretches of one or two tiles, so a way with 13 tiles can
    // still grow to 15. The count includes the end but not the start.
    for (int side = 1 + Random::Index(2); way.size() < kLongest;) {
        if (!isFree(NeighbourCell(head, side))) side = (side + 2) % 4;
        if (!isFree(NeighbourCell(head, side))) break;
        for (int left = 1 + Random::Index(2); left > 0; --left) {
            head = NeighbourCell(head, side);
            // A stretch also bends early when the cell ahead is taken or off the board.
            bool turns = left == 1 || !isFree(NeighbourCell(head, side));
            bool isPlain = Random::Index(2);
            if (turns)
                typeOf(head) = isPlain ? TileType::Curve : TileType::DoubleCurve;
            else
                typeOf(head) = isPlain ? TileType::Straight : TileType::Cross;
            way.push_back(head);
            if (turns) break;
        }
        // A quarter turn to either side: after 1 (right) comes 2 or 0.
        side = (side + 1 + 2 * Random::Index(2)) % 4;
    }
    typeOf(head) = TileType::End;
    return way;
}

void KTCStreetPipeGameSpawner::StartSpawn() {
    constexpr size_t kShortest = 6;
    // A way can run into a dead end early. Generate clears tileTypes each time, so only the last,
    // long enough way remains.
    while (Generate().size() < kShortest) {}
    StopParticles();
    auto children = gameObject->AllWithin<KTCStreetPipeGameTile>(Inactive::Include);
    tiles.assign(children.begin(), children.end());
    // Half the distance between the first two tiles, in a tile's own units, as Flow needs it. They
    // must be neighbours on the board.
    halfTile = tiles[0]->WorldToLocal(tiles[1]->WorldPosition()).Length() / 2;
    for (int i = 0; i < kColumns * kRows; ++i) NewSetTile(i);
}

void KTCStreetPipeGameSpawner::NewSetTile(int number) {
    TileType type = tileTypes[number % kColumns][number / kColumns];
    // Cells beside the way get a random pipe, never a second start or end.
    if (type == TileType::None) type = TileType(1 + Random::Index(4));
    auto& tile = tiles.at(number);
    if (type == TileType::Start) {
        tile->SetTile(type, startTileSprite, startBackTileSprite);
        return;
    }
    if (type == TileType::End) {
        tile->SetTile(type, endTileSprite, endBackTileSprite);
        return;
    }
    size_t look = size_t(type) + 1;  // straight pipes and curves have two looks each, the others one
    if (type == TileType::Straight) look = size_t(Random::Index(2));
    if (type == TileType::Curve) look = size_t(2 + Random::Index(2));
    auto lookOf = [look](auto& sprites) { return look < sprites.size() ? sprites[look] : nullptr; };
    tile->SetTile(type, lookOf(tileSprites), lookOf(backTileSprites));
}

void KTCStreetPipeGameSpawner::StartWater() {
    auto& start = tiles.front();
    start->StartWater(start->rotation);  // from the tile's own upper side, where the valve is
}

// Takes a side of the board. Water leaving at side 1 enters the right neighbour at its side 3; the
// edge of the board or a closed side there means a leak and the end of the game.
void KTCStreetPipeGameSpawner::OnTileFilled(KTCStreetPipeGameTile* tile, int side) {
    int number = int(std::find(tiles.begin(), tiles.end(), tile) - tiles.begin());
    Vector2Int place{number % kColumns, number / kColumns};
    tile->OnFilled(place.x, place.y, side);
    Vector2Int cell = NeighbourCell(place, side);
    auto neighbour = IsOnBoard(cell) ? tiles.at(size_t(cell.y * kColumns + cell.x)) : nullptr;
    int oppositeSide = (side + 2) % 4;
    if (neighbour && neighbour->IsOpen(oppositeSide)) {
        neighbour->StartWater(oppositeSide);
        return;
    }
    for (auto& boardTile : tiles) boardTile->full = true;  // nobody can turn them any more
    if (auto* leak = Leak(side)) {
        static const Vector2 kLeaks[] = {{0, 0.742f}, {0.735f, -0.196f}, {0, -0.804f}, {-0.736f, -0.183f}};
        auto board = tile->transform->Parent();
        // The offsets are in the board's units and ignore the tile's rotation, as side does.
        endWaterInsts[side]->transform->SetPosition(board->TransformPoint(tile->LocalPosition() + kLeaks[side]));
        constexpr int kInFrontOfTiles = 16;
        Sorted* picture = leak;
        if (auto group = endWaterInsts[side]->Get<SortingGroup>()) picture = group.get();
        picture->SetSortingOrder(std::max(picture->SortingOrder(), kInFrontOfTiles));
        leak->Play();
    }
    Above<KTCStreetPipeGameManager>()->GameOver();
}

// Null if content has no effect for this side; the game then ends without a visible leak.
ParticleSystem* KTCStreetPipeGameSpawner::Leak(int side) const {
    auto effect = size_t(side) < endWaterInsts.size() ? endWaterInsts[side] : nullptr;
    return GetWithin<ParticleSystem>(effect).get();
}

void KTCStreetPipeGameSpawner::StopParticles() {
    for (int side = 0; side < 4; ++side) {
        auto* leak = Leak(side);
        if (!leak) continue;
        leak->Stop();
        leak->Clear();
    }
}

void KTCStreetPipeGameSpawner::StopWater() {
    for (auto& tile : tiles) tile->StopFlowingWater();
    StopParticles();
}
