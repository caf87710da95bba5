#pragma once
#include "behaviours/food/sliced_cake.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"

// The base of machines that bake cakes. Children pour a bowl of batter into a machine, and choose a cake.
class CakeMachine : public CakeServer {
    COMPONENT(CakeMachine, CakeServer)

    Ref<KTClickableObject> changeBread, changeBreadResults;  // buttons to choose the dough and the cake
    Effect psInst;                                           // the batter that flows
    RComponent targetSock;                                   // where the cake comes out
    int currentBreadIndex = 0;
    Ref<SpriteRenderer> breadTypeSR, breadResultSR;  // show what is chosen
    bool isPreparingFood = false, hasAccepted = false;
    float delay = 3;  // seconds until a cake is done
    Effect puffInst;
    Ref<Transform> readySwitch;  // its children: pictures for ready, for at work
    Ref<AudioClip> pouringClip;
    Ref<KTSocket> sock;  // over which the bowl is held

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override { StopPouring(); }

  protected:
    struct Choice {
        Ref<Sprite> bread, result;
        GameObject* spawner = nullptr;
        int* number = nullptr;  // of the chosen result, from 0 to count - 1
        int count = 0;
    };
    CakeMachine() = default;
    virtual Choice Chosen() = 0;
    // A template for both machines, because each machine has record types of its own.
    template <class Types, class Result>
    Choice ChosenOf(Types& breads, Ref<Sprite> Result::*picture) const {
        auto& type = breads.at(currentBreadIndex);
        auto& made = type.breadSpawnerAndSprite.at(type.currentBreadResultIndex);
        return {type.breadType, made.*picture, made.clickSpawner.Target(), &type.currentBreadResultIndex,
                int(type.breadSpawnerAndSprite.size())};
    }

    virtual int BreadCount() const = 0;
    virtual bool CanChooseBread() const = 0;
    virtual bool CanChooseResult() const = 0;
    virtual bool IsNextButton(KTClickableObject* button, Vector2 finger) const = 0;  // false: the one before
    virtual void HandleFilled() {}
    virtual void HandleBaked() {}
    virtual void ShowState();

    Ref<KTSocket> OutputSocket() const { return targetSock.GetTarget<KTSocket>(); }
    void StartBaking();
    void Grow(const Ref<SpriteRenderer>& picture);

  private:
    void HandleBreadButton(Vector2 finger);
    void HandleResultButton(Vector2 finger);
    void ChooseNeighbour(int& number, int count, KTClickableObject* button, Vector2 finger);

    bool Refuses(KTDraggableObject* thing);
    bool TakesBatterOf(KTDraggableObject* thing) const;
    void HandleBowl(KTDraggableObject* thing);
    void HandleBowlLetGo(KTDraggableObject* thing);
    void HandleBowlGone(KTDraggableObject* thing);
    Routine Pour();
    void StopPouring();
    void FillFrom(const Ref<KTDraggableObject>& filledBowl);

    void SpawnTarget();
    void Serve(const Ref<KTClickSpawner>& chosen);
    void HandleCakeOut(KTDraggableObject* cake);

    OwnSound sound;
    TimedWork baking;
    Ref<KTDraggableObject> bowl;  // the bowl that is being poured out; null: none
    RoutineHandle pouring;
};
