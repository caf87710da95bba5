#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

class KTCStreetPipeGameManager;
class ParticleSystem;

// A tile of the pipe game. A tap turns it a quarter turn clockwise, until water has reached it.
// The sides of a tile have numbers: 0 up, 1 right, 2 down and 3 left.
class KTCStreetPipeGameTile : public KTInteractive {
    COMPONENT(KTCStreetPipeGameTile, KTInteractive)
    enum class TileType { None, Straight, Curve, DoubleCurve, Cross, Start, End };

    Event<int, int, int> OnFilled;  // water has crossed the tile: its column, its row, and the side where it leaves
    Event<> OnWonGame;              // water has reached the last tile

    TileType tileType{};
    int rotation = 0;  // quarter turns
    float speed = 1;   // of the water, in units per second
    bool full = false;
    Ref<SpriteRenderer> topSR, botSR;  // the glass, and the empty pipe behind the water
    Ref<GameObject> waterGo;           // a line or a trail; each stream is a copy of it
    // Whatever is missing is one of the first three children: the glass, the water and the pipe.

    void SetTile(TileType type, const Ref<Sprite>& top, const Ref<Sprite>& bottom);  // unturned and empty
    bool IsOpen(int side) const;
    void StartWater(int side);  // side: where the water comes in
    void StopFlowingWater();

    void Awake() override;
    void OnPointerDown(Vector2 position) override;

  private:
    int SideWithoutTurns(int side) const { return (side + 4 - rotation) % 4; }  // where it would be without the turns
    Routine Flow(int from);

    int timesEntered = 0;
    List<Ref<GameObject>> streams;
};

// The board of the pipe game. Its tiles can always be turned so that they lead from the valve to the bathtub.
class KTCStreetPipeGameSpawner : public KTBehaviour {
    COMPONENT(KTCStreetPipeGameSpawner, KTBehaviour)
    using TileType = KTCStreetPipeGameTile::TileType;
    static constexpr int kColumns = 9, kRows = 6;

    List<Ref<Sprite>> tileSprites, backTileSprites;  // 2 straight pipes, 2 curves, 1 double curve, 1 crossing
    Ref<Sprite> startTileSprite, startBackTileSprite, endTileSprite, endBackTileSprite;
    List<Ref<GameObject>> endWaterInsts;  // leaks at an open end, one for each side of a tile

    void StartSpawn();
    void StartWater();
    void StopParticles();
    void StopWater();  // in all pipes

    float HalfTile() const { return halfTile; }  // from a tile's middle to its side, in the tile's own units

    // A tile calls this when its water leaves through a side.
    void OnTileFilled(KTCStreetPipeGameTile* tile, int side);

  private:
    List<Vector2Int> Generate();  // returns the cells from the valve to the bathtub, without the first
    void NewSetTile(int number);

    ParticleSystem* Leak(int side) const;

    float halfTile = 0.424f;
    TileType tileTypes[kColumns][kRows]{};
    List<Ref<KTCStreetPipeGameTile>> tiles;  // row by row from the top left
};

// The valve on the first tile.
class KTCStreetStartTileHandle : public KTBehaviour {
    COMPONENT(KTCStreetStartTileHandle, KTBehaviour)
    void Rotate() { Tween::RotateBy(this, 2); }
};

// The bathtub on the last tile. It fills when the water arrives.
class KTCStreetEndTileHandler : public KTBehaviour {
    COMPONENT(KTCStreetEndTileHandler, KTBehaviour)
    Ref<GameObject> water;  // this object, unless set

    void Start() override { ScaleDown(); }
    void ScaleUp() { Tween::ScaleTo(Water(), {1, 1}); }
    void ScaleDown() {
        Tween::Stop(Water());
        Water()->transform->SetLocalScale({1, 0, 1});
    }

  private:
    GameObject* Water() const { return water ? water.get() : gameObject; }
};
