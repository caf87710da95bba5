/*
 * Drives the controls as a player would, with touches and keys, and checks both their state and
 * the events they send. Events reach a Notebook, which writes each call down as text ending in a
 * semicolon, so one string shows which calls came, in what order and with what values. Reading the
 * notes also empties them, so each check covers what happened since the one before. Most touch and
 * key helpers let a frame pass, because controls react to input during a frame.
 */
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/scroll_rect.h"
#include "widgets.h"

DESCRIBE(Notebook, notes);
METHODS(Notebook, Note);

// The argument holds one alternative at a time, so at most one of these branches writes. An event
// without an argument leaves a bare ";". Floats become percentages, which tells them from whole
// numbers: 1 is noted as "1;" and 3.0f as "300%;".
void Notebook::Note(Argument what) {
    if (auto* number = std::get_if<int>(&what)) notes += std::to_string(*number);
    if (auto* number = std::get_if<float>(&what)) notes += std::to_string(std::lround(*number * 100)) + "%";
    if (auto* on = std::get_if<bool>(&what)) notes += *on ? "on" : "off";
    if (auto* text = std::get_if<std::string>(&what)) notes += *text;
    notes += ";";
}

namespace {

struct ControlsTest : WidgetTest {
    ControlsTest() { notebook = Build(R"({"name": "notebook", "Notebook": {}})")->Get<Notebook>(); }
    // Returns the notes since the last call.
    std::string Notes() { return std::exchange(notebook->notes, ""); }
    // References from a file reach only objects of the same file, so the notebook is connected afterwards.
    template <class E>
    void Hear(E& event) {
        // This replaces whatever calls the event had. The empty last part fixes no argument, so
        // the value that the event sends arrives in Note.
        event.calls = {{notebook->gameObject, "Note", {}}};
    }

    Ref<Notebook> notebook;
};

// A manager that checks in its update whether a finger is over a widget.
class Watcher : public Component {
    COMPONENT(Watcher, Component)
    bool over = false;
    // Asks about finger 0, the one that the helpers of WidgetTest move. In the frame in which the
    // finger lifts it still counts as over the widget, which the checks after a Tap rely on.
    void Update() override { over = Pointers::IsOverWidget(0); }
};
DESCRIBE(Watcher);

TEST_F(ControlsTest, ButtonsAnswerTheFinger) {
    // The panel has a Notebook of its own because ".." in onClick leads from the button to its
    // parent within the same JSON. The call carries the fixed argument "hit".
    auto* root = Build(R"({"name": "panel", "RectTransform": {}, "Notebook": {},
                           "children": [{"name": "button", "RectTransform": {"sizeDelta": [40, 20]}, "Image": {},
                             "Button": {"onClick": ["..", "Note", "hit"],
                              "colors": {"pressedColor": "#ff0000", "disabledColor": "#0000ff",
                               "fadeDuration": 0}}}]})",
                       canvas->transform);
    auto button = root->Within<Button>();
    // Reads the panel's notebook, not the one of the fixture.
    auto notes = [&] { return std::exchange(root->Get<Notebook>()->notes, ""); };
    auto* watcher = GameObject::Create("manager")->Add<Watcher>();
    Frame::Advance();
    Press({100, 50});
    EXPECT_TRUE(watcher->over);
    EXPECT_TRUE(button->IsPressed());
    // With a fadeDuration of 0 the tint is there at once, and no frames have to pass for it.
    EXPECT_EQ(DrawnPixel({100, 50}), "#ff0000");
    EXPECT_EQ(notes(), "");
    Lift();
    EXPECT_EQ(notes(), "hit;");
    EXPECT_EQ(DrawnPixel({100, 50}), "#ffffff");

    Press({100, 50});
    // The button covers y from 40 to 60, so the finger leaves it at 80 without lifting. The press
    // stays with the button, and coming back makes it pressed again.
    Move({100, 80});
    EXPECT_FALSE(watcher->over);
    EXPECT_FALSE(button->IsPressed());
    Move({100, 50});
    EXPECT_TRUE(button->IsPressed()) << "back again";
    Move({100, 80});
    Lift();
    EXPECT_EQ(notes(), "") << "released outside";
    Tap({100, 80});
    EXPECT_FALSE(watcher->over);

    button->SetInteractable(false);
    EXPECT_EQ(DrawnPixel({100, 50}), "#0000ff");
    Tap({100, 50});
    EXPECT_TRUE(watcher->over) << "it still covers what is behind it";
    EXPECT_EQ(notes(), "");
    button->SetInteractable(true);
    Press({100, 50});
    // A cancelled touch ends the press without a click, even though the finger was still on the
    // button.
    Input::Cancel(0);
    Frame::Advance();
    EXPECT_EQ(notes(), "") << "the finger was taken away";
    // Widgets of a canvas that isn't touchable neither react nor count as being under the finger,
    // in contrast to the disabled button above.
    canvas->touchable = false;
    Tap({100, 50});
    EXPECT_FALSE(watcher->over);
    EXPECT_EQ(notes(), "");
}

TEST_F(ControlsTest, ButtonsMaySwapTheirPicture) {
    auto button = Put<Button>(R"({"name": "button", "RectTransform": {"sizeDelta": [40, 20]}, "Image": {},
                                  "Button": {"transition": "SpriteSwap"}})");
    button->Get<Image>()->SetSprite(Square(kGreen32));
    // The image's own sprite stands for the normal state and has to return when the finger lifts.
    button->spriteState.pressedSprite = Square(kRed32);
    EXPECT_EQ(DrawnPixel({100, 50}), "#00ff00");
    Press({100, 50});
    EXPECT_EQ(DrawnPixel({100, 50}), "#ff0000");
    Lift();
    EXPECT_EQ(DrawnPixel({100, 50}), "#00ff00");
}

TEST_F(ControlsTest, TogglesOfAGroup) {
    auto* group = Build(R"({"name": "group", "RectTransform": {}, "ToggleGroup": {},
                            "children": [{"name": "a", "at": [-30, 0], "RectTransform": {"sizeDelta": [20, 20]},
                              "Image": {}, "Toggle": {"group": "..", "isOn": true}},
                              {"name": "b", "at": [30, 0], "RectTransform": {"sizeDelta": [20, 20]}, "Image": {},
                               "Toggle": {"group": "..", "isOn": false}}]})",
                        canvas->transform);
    auto both = group->AllWithin<Toggle>();
    // Both toggles write into the same notebook, which makes the order of their events visible.
    for (auto* toggle : both) Hear(toggle->onValueChanged);
    Tap({130, 50});
    // The toggle that loses its place reports first, then the tapped one.
    EXPECT_EQ(Notes(), "off;on;");
    EXPECT_FALSE(both[0]->IsOn());
    Tap({130, 50});
    EXPECT_TRUE(both[1]->IsOn()) << "one stays on";
    both[0]->SetIsOn(true);
    EXPECT_FALSE(both[1]->IsOn());
    // This covers the second tap as well: it changed nothing, so it sent nothing.
    EXPECT_EQ(Notes(), "") << "code needn't be told what it did";
    // Now the toggle that is on can be tapped off, and the group is left with none on.
    group->Get<ToggleGroup>()->allowSwitchOff = true;
    Tap({70, 50});
    EXPECT_EQ(Notes(), "off;");
}

TEST_F(ControlsTest, SlidersFollowTheFinger) {
    auto slider = Put<Slider>(R"({"name": "slider", "RectTransform": {"sizeDelta": [100, 20]}, "Image": {},
        "Slider": {"handleRect": "handle", "maxValue": 10, "wholeNumbers": true}, "children": [
            {"name": "handle", "RectTransform": {"sizeDelta": [10, 0]}, "Image": {"color": "#ff0000"}}]})");
    Hear(slider->onValueChanged);
    Frame::Advance();
    // The slider spans x from 50 to 150, so 80 is 0.3 of the way, and 0.3 of 10 gives 3.
    Press({80, 50});
    EXPECT_EQ(slider->Value(), 3);
    EXPECT_EQ(DrawnPixel({80, 50}), "#ff0000");
    // The drag began on the slider, so it goes on outside it, and the value stops at the maximum.
    // Two changes give two notes, 3 as 300% and 10 as 1000%.
    Move({200, 90});
    Lift();
    EXPECT_EQ(slider->Value(), 10);
    EXPECT_EQ(Notes(), "300%;1000%;");
    slider->SetValue(4);
    EXPECT_EQ(Notes(), "");
    // At 4 the handle's middle is at x = 90 and it covers 85 to 95, so the finger takes hold of it
    // 3 units off its middle.
    Press({93, 50});
    EXPECT_EQ(slider->Value(), 4) << "held at its edge, the handle doesn't jump";
}

TEST_F(ControlsTest, ListsScroll) {
    auto view =
        Put<ScrollRect>(R"({"name": "list", "RectTransform": {"sizeDelta": [80, 60]}, "Image": {"color": "#0000ff"},
                            "ScrollRect": {"content": "content", "horizontal": false},
                            "children": [{"name": "content",
                              "RectTransform": {"anchor": "UpperCenter", "sizeDelta": [80, 160]},
                              "children": [{"name": "item", "RectTransform": {"anchor": "Stretch", "sizeDelta": [0, 0]},
                                "Image": {"color": "#ff0000"}, "Button": {}}]}]})");
    auto item = view->Within<Button>();
    Hear(item->onClick);
    // The view covers y from 20 to 80, while the content hangs from its upper edge and reaches
    // down to -80. So 85 is above both, and 15 is within the content but cut off by the view.
    EXPECT_EQ(DrawnPixel({100, 85}), "#000000");
    EXPECT_EQ(DrawnPixel({100, 75}), "#ff0000");
    EXPECT_EQ(DrawnPixel({100, 15}), "#000000") << "what lies beyond the view isn't seen";
    Tap({100, 15});
    EXPECT_EQ(Notes(), "") << "nor touched";
    Tap({100, 75});
    EXPECT_EQ(Notes(), ";");
    // 1 is the top of the content and 0 its bottom.
    EXPECT_EQ(view->NormalizedPosition().y, 1);

    Press({100, 30});
    // Of 160 units 60 fit in, which leaves 100 to scroll. Five steps of 8 move 40 of them, from 1
    // to 0.6. One step per frame also gives the content the speed with which it coasts after the
    // release.
    for (int i = 1; i <= 5; ++i) Move({100, 30.f + i * 8});
    EXPECT_NEAR(view->NormalizedPosition().y, 0.6f, 0.01f) << "40 of the 100 units that don't fit in";
    float thrown = view->NormalizedPosition().y;
    Lift();
    EXPECT_EQ(Notes(), "") << "a button that was used to scroll isn't hit";
    Frame::Advance(5);
    EXPECT_LT(view->NormalizedPosition().y, thrown - 0.05f) << "it coasts";
    // Long enough for the coasting to end, and the content must not come to rest beyond its lower
    // end.
    Frame::Advance(120);
    EXPECT_GE(view->NormalizedPosition().y, -0.001f);

    view->SetNormalizedPosition({0, 1});
    Press({100, 75});
    // Pulling down 50 units at the top would give 1.5 if the content followed fully. The limits of
    // 1.05 and 1.4 show that it follows in part.
    Move({100, 25});
    EXPECT_GT(view->NormalizedPosition().y, 1.05f) << "beyond its end it gives way";
    EXPECT_LT(view->NormalizedPosition().y, 1.4f);
    Lift();
    Frame::Advance(60);
    EXPECT_NEAR(view->NormalizedPosition().y, 1, 0.001f) << "and comes back";
}

TEST_F(ControlsTest, AChoiceFromAList) {
    auto* object = Build(R"({"use": "ui/Dropdown", "scale": 0.3, "Dropdown": {"options": ["red", "green", "blue"]}})",
                         canvas->transform);
    auto dropdown = object->Get<Dropdown>();
    auto label = object->transform->FindChild("Label")->gameObject->Get<Text>();
    Hear(dropdown->onValueChanged);
    EXPECT_EQ(label->GetText(), "red");
    Frame::Advance();
    // Opens the list and taps one of its options. The list appears with the first tap, and the
    // frame after it lets the options find their places before their positions are read. A failed
    // ASSERT leaves this lambda but not the test.
    auto tapOption = [&](int option) {
        Tap({100, 50});
        ASSERT_TRUE(dropdown->IsOpen());
        Frame::Advance();
        auto options = object->AllWithin<Toggle>();
        ASSERT_EQ(options.size(), 3u);
        // Options have world positions while Tap takes pixels, so the camera that shows the
        // dropdown's canvas converts them.
        Tap(dropdown->Above<Canvas>()->ShowingCamera()->WorldToScreen(options[option]->transform->Position()));
    };
    tapOption(1);
    EXPECT_EQ(Notes(), "1;");
    EXPECT_EQ(label->GetText(), "green");
    EXPECT_FALSE(dropdown->IsOpen());
    tapOption(1);
    EXPECT_EQ(Notes(), "") << "the same again";
    // The first tap opens the list, and the second, far from it, closes it without a choice.
    Tap({100, 50});
    Tap({5, 95});
    EXPECT_FALSE(dropdown->IsOpen());
    // A value past the end becomes the last index, 2 of three options, and setting it in code
    // sends no event.
    dropdown->SetValue(7);
    EXPECT_EQ(dropdown->Value(), 2);
    EXPECT_EQ(Notes(), "");
}

TEST_F(ControlsTest, WritingIntoAField) {
    auto field =
        Build(R"({"use": "ui/InputField", "scale": 0.3, "InputField": {"characterLimit": 5}})", canvas->transform)
            ->Get<InputField>();
    Hear(field->onEndEdit);
    Frame::Advance();
    auto press = [](const char* key) {
        Input::PressKey(key);
        Frame::Advance();
    };
    auto type = [](const char* text) {
        Input::Type(text);
        Frame::Advance();
    };
    type("lost");
    EXPECT_EQ(field->GetText(), "") << "nobody writes into it yet";
    Tap({100, 50});
    ASSERT_TRUE(field->IsFocused());
    // The limit counts characters and not bytes: "ö" takes two bytes in UTF-8, so five bytes would
    // end at "Jörg".
    type("Jörgen");
    EXPECT_EQ(field->GetText(), "Jörge");
    // The caret starts behind the last letter. Left puts it before "e", Backspace removes "g",
    // Home goes to the start, and Delete removes "J".
    press("Left");
    press("Backspace");
    press("Home");
    press("Delete");
    EXPECT_EQ(field->GetText(), "öre");
    press("Return");
    EXPECT_EQ(Notes(), "öre;");
    Tap({100, 50});
    type("x");
    EXPECT_EQ(field->GetText(), "x") << "what was there was selected";
    // A tap elsewhere ends the writing and sends the event just as Return does.
    Tap({5, 5});
    EXPECT_FALSE(field->IsFocused());
    EXPECT_EQ(Notes(), "x;");
    // The field gets the focus back from within its own end event, so it must not drop it again
    // when the event is over. Focus selects the old "x", which is why "yz" replaces it.
    field->onEndEdit.Add(field, [field](auto&&...) { field->Focus(); });  // refuses what was written
    field->Focus();
    press("Return");
    type("yz");
    EXPECT_EQ(field->GetText(), "yz");

    struct Row {
        const char *fields, *typed, *kept;
    };
    // Unfit characters are dropped one by one, and the rest is kept. A minus counts at the start
    // alone, so "a-1-2.5" becomes "-125". A second point or "@" is dropped, and a name loses its
    // leading space, its doubled space and its digit.
    for (auto& [fields, typed, kept] : {Row{R"({"contentType": "IntegerNumber"})", "a-1-2.5", "-125"},
                                        Row{R"({"contentType": "DecimalNumber"})", "1.2.3x", "1.23"},
                                        Row{R"({"contentType": "Name"})", " Zoë  O'Neil3", "Zoë O'Neil"},
                                        Row{R"({"contentType": "EmailAddress"})", "a@b@c.de, f", "a@bc.def"},
                                        Row{R"({"readOnly": true})", "abc", ""}}) {
        auto other = Put<InputField>(R"({"use": "ui/InputField", "InputField": )" + std::string(fields) + "}");
        // Focus is given in code here, so the read-only row shows that even a field asked to take
        // the focus keeps typed text out.
        other->Focus();
        Frame::Advance();
        type(typed);
        EXPECT_EQ(other->GetText(), kept) << fields;
        DestroyNow(other->gameObject);
    }
}

}  // namespace
