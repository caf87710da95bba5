/*
 * Runs a counter that trades notes for things behind glass, and a sign that moves when tapped. The
 * number of notes held, moneyCount, drives the trade: a tap lets a spawner make a note, GotMoney
 * takes one from the slot and raises the count, and SetCount turns the count into one blinking
 * lamp and one glass that answers taps. Tapping that glass spends the whole count and frees the
 * spawner behind it; what is spawned there shuts the glass again. Start must fill the shelves
 * before SetCount runs, because the count is an index into them. Apart from this, a text scrolls
 * while the room is shown.
 */
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "shell/translation.h"

namespace {

// A money exchange, which hands out notes and takes them back. When it has taken one, two or three, the glass with that
// price can be opened, and the thing behind the glass can be taken. It keeps at most three notes.
class KTCAirportMoneyExchange : public RoomFollower<KTBehaviour> {
    COMPONENT(KTCAirportMoneyExchange, RoomFollower<KTBehaviour>)
    Ref<KTCMallSoundManager> giveMoneySound, getMoneyBackSound;
    Color offColor, onColor;
    Ref<SpriteRenderer> number1, number2, number3;  // the lamps
    Ref<TextMesh> eu, us, gb, japan;                // the rates of these currencies
    Ref<GameObject> glass1, glass2, glass3;
    Ref<KTSocket> trashSocket;  // the slot for notes
    Ref<Animator> animator;     // with the triggers "Spawn", "Unspawn" and "GiveBack", and states of these names
    Ref<KTClickableObject> moneySpawner, clickToMoney;
    Ref<ParticleSystem> poofParticle, poofBack;
    Ref<Transform> moneySpawnHere, moneyGiveBackHere;
    Vector3 moveToGlass1, moveToGlass2, moveToGlass3;              // open
    Vector3 moveBackToGlass1, moveBackToGlass2, moveBackToGlass3;  // closed
    Ref<KTClickSpawner> glassSpawner1, glassSpawner2, glassSpawner3;
    Ref<Transform> xPosToStartSecondScroll, tpTo;  // when one text has passed the first, the other begins at the second
    Ref<IText> scrollingText1, scrollingText2;
    std::string translationKey;
    // How far a held note must move over the slot until it is taken, and not at once: for a slot near the tray with new
    // notes, in units.
    float shortestMove = 0;

    void Start() override {
        shelves = {{number1, glass1, glassSpawner1, moveToGlass1, moveBackToGlass1},
                   {number2, glass2, glassSpawner2, moveToGlass2, moveBackToGlass2},
                   {number3, glass3, glassSpawner3, moveToGlass3, moveBackToGlass3}};
        for (auto& shelf : shelves) {
            if (auto glass = GetFrom<KTClickableObject>(shelf.glass)) Listen(glass->OnPointerDown, &Self::GlassClicked);
            if (shelf.glass) shelf.glass->transform->SetLocalPosition(shelf.closed);
            if (!shelf.spawner) continue;
            Listen(shelf.spawner->OnDraggableSpawned, &Self::SpawnedPhone);
            // Off until the glass in front is opened, so that nothing can be taken unpaid.
            shelf.spawner->SetCollider(false);
        }
        if (clickToMoney) Listen(clickToMoney->OnPointerDown, &Self::ClickToMoneyClick);
        if (auto notes = GetFrom<KTClickSpawner>(moneySpawner))
            Listen(notes->OnHaveItemsAgain, &Self::HandleHaveItemsAgain);
        if (trashSocket) {
            Listen(trashSocket->OnDraggableEnterOverMe, &Self::HandleEntered);
            Listen(trashSocket->OnDraggableHoldOverMe, &Self::HandleHeld);
            Listen(trashSocket->OnReceivedObject, &Self::GotMoney);
        }
        ShowRate(eu, 20);
        ShowRate(us, 25);
        ShowRate(gb, 18);
        ShowRate(japan, 60);
        if (auto* title = TranslationManager::GetDataFromKey(translationKey))
            for (auto& text : {scrollingText1, scrollingText2})
                if (text) text->SetText("Lum Vik - " + *title);
        // Comes last because it reads the shelves; with a count of 0 all lamps are off and no
        // glass answers a tap.
        SetCount(0);
    }

    void BeforeSave() override {
        // A note that is still on its way comes out at once, without the rest of the animation, so
        // the tap that asked for it isn't lost.
        if (!handingOut) return;
        handingOut.Stop();
        HandOutNote(poofParticle, moneySpawnHere);
    }

  private:
    // What belongs to one price. The shelf for a price of n notes has the index n - 1.
    struct Shelf {
        Ref<SpriteRenderer> lamp;
        Ref<GameObject> glass;
        Ref<KTClickSpawner> spawner;
        Vector3 open, closed;
    };
    // Also the number of shelves: SetCount goes through this many, so Start must fill in as many.
    static constexpr int kMostNotes = 3;
    static constexpr float kHoldSeconds = 0.3f;  // over a slot with a shortestMove

    void Follow(bool isShown) override {
        // Stopped in either case, since a second loop beside the first would move the texts twice
        // as fast.
        news.Stop();
        if (isShown) news = StartRoutine(ScrollTheText());
    }

    // Picks a whole number from lowest to lowest + 9, so 20 gives a rate from 20 to 29.
    static void ShowRate(const Ref<TextMesh>& board, int lowest) {
        if (board) board->SetText(std::to_string(lowest + Random::Index(10)));
    }

    void SetCount(int count) {
        moneyCount = count;
        // Before the lamps are reset, or the old routine would light its lamp again.
        blinking.Stop();
        for (int i = 0; i < kMostNotes; ++i) {
            if (shelves[i].lamp) shelves[i].lamp->SetColor(offColor);
            // Only the glass whose price is exactly the count can be tapped: with 2 notes the
            // second one, and no longer the first.
            if (auto glass = GetFrom<BoxCollider2D>(shelves[i].glass)) glass->SetEnabled(i + 1 == count);
        }
        if (count && shelves[count - 1].lamp) blinking = StartRoutine(Blink(shelves[count - 1].lamp));
    }

    Routine Blink(Ref<SpriteRenderer> lamp) {
        for (bool on = true;; on = !on) {
            lamp->SetColor(on ? onColor : offColor);
            co_await Seconds(0.5f);
        }
    }

    void HandleHaveItemsAgain() { MakeTouchable(clickToMoney); }

    void ClickToMoneyClick() {
        // One note at a time: taps during the animation are ignored.
        if (handingOut) return;
        PlayOrStop(giveMoneySound, true);
        handingOut = StartRoutine(HandOutAfter("Spawn", poofParticle, moneySpawnHere));
    }

    // The state's name is also the name of the trigger that leads to it. The note appears when
    // that state is nine tenths over, or at once without an animator.
    Routine HandOutAfter(const char* state, Ref<ParticleSystem> poof, Ref<Transform> place) {
        if (animator) {
            animator->SetTrigger(state);
            co_await Until([=, this] { return animator->IsInState(state) && animator->NormalizedTime() >= 0.9f; });
        }
        HandOutNote(poof, place);
    }

    void HandOutNote(const Ref<ParticleSystem>& poof, const Ref<Transform>& place) {
        // Done before the checks below, so clickToMoney is made touchable even if no note comes
        // out.
        HandleHaveItemsAgain();
        auto spawner = GetFrom<KTClickSpawner>(moneySpawner);
        if (!spawner || !spawner->GenerateNewItem()) return;
        if (poof) poof->Play();
        auto note = spawner->SpawnedDraggable();
        if (place) note->SetWorldPosition(place->Position());
        note->BeginDrop();
    }

    static bool IsMoney(const KTDraggableObject* note) { return NameContains(note, "money", Letters::AnyCase); }
    void HandleEntered(KTDraggableObject* note, Vector2 position) {
        // HandleHeld measures the note's way from here.
        lastNoteEntry = position;
        if (shortestMove == 0 && IsMoney(note)) GotMoney(note);
    }

    void HandleHeld(KTDraggableObject* note, Vector2 position) {
        if (shortestMove == 0 || !IsMoney(note)) return;
        // With a shortestMove of 1, a note 0.6 from its entry point has its hover time reset again
        // and again; from a distance of 1 on, the time can add up to kHoldSeconds.
        if (Distance(position, lastNoteEntry) < shortestMove)
            note->ResetHoverTime();
        else if (TakeHoldTime(note, kHoldSeconds))
            GotMoney(note);
    }

    // Reached by a note held over the slot as well as by anything dropped into it, so the name is
    // checked here again. Other things are put out of the slot.
    void GotMoney(KTDraggableObject* note) {
        if (!IsMoney(note)) {
            trashSocket->Discard(note);
            return;
        }
        note->DestroyMe();
        PlayOrStop(getMoneyBackSound, true);
        if (animator) animator->SetTrigger("Unspawn");
        // A fourth note leaves the count at 3, and a new one is handed out at the other place in
        // exchange.
        if (moneyCount < kMostNotes)
            SetCount(moneyCount + 1);
        else
            StartRoutine(HandOutAfter("GiveBack", poofBack, moneyGiveBackHere));
    }

    void GlassClicked() {
        if (!moneyCount) return;
        // Looked up before SetCount(0), which clears the count that the index comes from.
        auto& shelf = shelves[moneyCount - 1];
        SetCount(0);
        MakeTouchable(shelf.spawner);
        Tween::MoveTo(shelf.glass, shelf.open).Local();
    }

    // Each payment gives one thing: as soon as it is spawned, its spawner is locked and the glass
    // slides shut.
    void SpawnedPhone(Object* sender) {
        for (auto& shelf : shelves) {
            if (shelf.spawner != sender) continue;
            shelf.spawner->SetCollider(false);
            if (shelf.glass) Tween::MoveTo(shelf.glass, shelf.closed).Local();
        }
    }

    // Two copies of the news follow each other.
    Routine ScrollTheText() {
        // The loop moves transforms, so both texts must also be components; if one of the four
        // parts is missing, nothing scrolls.
        auto *first = As<Component>(scrollingText1), *second = As<Component>(scrollingText2);
        if (!first || !second || !xPosToStartSecondScroll || !tpTo) co_return;
        Ref<Transform> leading = first->transform, following = second->transform;
        for (;;) {
            // Half a unit per second to the left, whatever the frame rate.
            Vector3 step(Time::Delta() / 2, 0, 0);
            for (auto& text : {leading, following}) text->SetPosition(text->Position() - step);
            // The text behind jumps to tpTo and is now the one to watch. tpTo must lie to the
            // right of the mark, or the two would swap on every frame.
            if (leading->Position().x < xPosToStartSecondScroll->Position().x) {
                following->SetPosition(tpTo->Position());
                std::swap(leading, following);
            }
            co_await NextFrame();
        }
    }

    List<Shelf> shelves;
    int moneyCount = 0;
    Vector2 lastNoteEntry;  // where the last note came over the slot
    RoutineHandle news, blinking, handingOut;
};
DESCRIBE(KTCAirportMoneyExchange, giveMoneySound, getMoneyBackSound, offColor, onColor, number1, number2, number3, eu,
         us, gb, japan, glass1, glass2, glass3, trashSocket, animator, moneySpawner, clickToMoney, poofParticle,
         poofBack, moneySpawnHere, moneyGiveBackHere, moveToGlass1, moveToGlass2, moveToGlass3, moveBackToGlass1,
         moveBackToGlass2, moveBackToGlass3, glassSpawner1, glassSpawner2, glassSpawner3, xPosToStartSecondScroll, tpTo,
         scrollingText1, scrollingText2, translationKey, shortestMove)
    .NotSaved()
    .Ignores({"giveBack"});

// The sign beside the money exchange. A tap shakes the phone on the sign and turns the ring around the phone.
class KTCAirportMoneyExchangeSign : public KTInteractive {
    COMPONENT(KTCAirportMoneyExchangeSign, KTInteractive)
    float phoneRotation = 0, time = 1;  // degrees, seconds
    Ref<GameObject> phone, circle;

    // The phone and the ring are independent, so a sign with only one of them still works.
    void OnPointerDown(Vector2) override {
        if (phone) Tween::ShakeRotation(phone, {0, 0, phoneRotation}, time);
        if (circle) Tween::RotateBy(circle, -2, time);
    }
};
DESCRIBE(KTCAirportMoneyExchangeSign, phoneRotation, time, phone, circle).NotSaved();

}  // namespace
