// Components and assets that belong to state machines in saved rooms. They do nothing, and are only kept so that rooms
// of other people lose nothing. The touched things themselves send touches to machines.
#include "engine/machine/state_machine.h"

namespace {

// Handed to NotInContent as the reason why content can't use these classes.
constexpr auto* kOnlyKept = "only kept, for rooms that others saved";

// Holds the list of machines once for all classes that RELAY makes, so they share its description
// and its key.
class StateMachineProxyBase : public Component {
    COMPONENT(StateMachineProxyBase, Component)
    List<Ref<StateMachineFSM>> TargetFSMs;
};
// The name and the number identify the field in saved rooms. If either changes, the list in
// existing rooms is no longer found.
DESCRIBE(StateMachineProxyBase, TargetFSMs).Key("TargetFSMs", -1884172851);

// Makes a class that adds no field to its base, and describes it. The macro ends with its own
// semicolon, so its uses have none.
#define RELAY(Class)                             \
    class Class : public StateMachineProxyBase { \
        COMPONENT(Class, StateMachineProxyBase)  \
    };                                           \
    DESCRIBE(Class).NotInContent(kOnlyKept);

// These are the class names as saved rooms spell them, so they can't be renamed. Without its line
// here, a component of that class would have no class to be loaded into.
RELAY(StateMachineAnimatorIK)
RELAY(StateMachineAnimatorMove)
RELAY(StateMachineApplicationEvents)
RELAY(StateMachineCollisionEnter)
RELAY(StateMachineCollisionEnter2D)
RELAY(StateMachineCollisionExit)
RELAY(StateMachineCollisionExit2D)
RELAY(StateMachineCollisionStay)
RELAY(StateMachineCollisionStay2D)
RELAY(StateMachineControllerColliderHit)
RELAY(StateMachineFixedUpdate)
RELAY(StateMachineLateUpdate)
RELAY(StateMachineMouseEvents)
RELAY(StateMachineTriggerEnter)
RELAY(StateMachineTriggerEnter2D)
RELAY(StateMachineTriggerExit)
RELAY(StateMachineTriggerExit2D)
RELAY(StateMachineTriggerStay)
RELAY(StateMachineTriggerStay2D)
RELAY(StateMachineParticleCollision)
RELAY(StateMachineJointBreak)
RELAY(StateMachineJointBreak2D)

class StateMachineUiEventBase : public Component {
    // The same idea as StateMachineProxyBase, but here the field is spelled targetFsms and has
    // another key. Saved rooms tell the two apart, so the bases can't be merged.
    COMPONENT(StateMachineUiEventBase, Component)
    List<Ref<StateMachineFSM>> targetFsms;
};
DESCRIBE(StateMachineUiEventBase, targetFsms).Key("targetFsms", 1465591213);

// The counterpart of RELAY for this base, for relays that hold nothing but the list of machines.
#define UI_RELAY(Class)                            \
    class Class : public StateMachineUiEventBase { \
        COMPONENT(Class, StateMachineUiEventBase)  \
    };                                             \
    DESCRIBE(Class).NotInContent(kOnlyKept);
// A relay that watches a widget. The field's key in saved rooms depends on the widget's class.
#define WIDGET_RELAY(Class, widget, key)           \
    class Class : public StateMachineUiEventBase { \
        COMPONENT(Class, StateMachineUiEventBase)  \
        Ref<Component> widget;                     \
    };                                             \
    DESCRIBE(Class, widget).Key(#widget, key).NotInContent(kOnlyKept);

// The second argument becomes the member itself and, as text, the name given to Key. This line
// makes a field called toggle, so the argument is part of the saved format and not a free choice.
// The member is a plain Component reference, whatever widget the room has there.
WIDGET_RELAY(StateMachineUiBoolValueChangedEvent, toggle, -1308939937)
WIDGET_RELAY(StateMachineUiClickEvent, button, -1989336421)
UI_RELAY(StateMachineUiDragEvents)
UI_RELAY(StateMachineUiDropEvent)
WIDGET_RELAY(StateMachineUiEndEditEvent, inputField, 367416663)
WIDGET_RELAY(StateMachineUiIntValueChangedEvent, dropdown, 1721974105)
UI_RELAY(StateMachineUiPointerEvents)
WIDGET_RELAY(StateMachineUiVector2ValueChangedEvent, scrollRect, -1411250663)

class StateMachineUiFloatValueChangedEvent : public StateMachineUiEventBase {
    // Written out in full because it has two widgets, each with its own key, and WIDGET_RELAY
    // makes room for one.
    COMPONENT(StateMachineUiFloatValueChangedEvent, StateMachineUiEventBase)
    Ref<Component> slider, scrollbar;
};
DESCRIBE(StateMachineUiFloatValueChangedEvent, slider, scrollbar)
    .Key("slider", -301234503)
    .Key("scrollbar", 19821303)
    .NotInContent(kOnlyKept);

class StateMachineCanvasRaycastFilterProxy : public Component {
    // Derives straight from Component, as it has no list of machines to keep. The switch is
    // stored, but no code here filters touches by it.
    COMPONENT(StateMachineCanvasRaycastFilterProxy, Component)
    bool RayCastingEnabled = true;
};
DESCRIBE(StateMachineCanvasRaycastFilterProxy, RayCastingEnabled).NotInContent(kOnlyKept);

class TweenFSMEvents : public Component {
    // The number and the flags are kept as they were loaded. No tween is looked up by tweenID
    // here.
    COMPONENT(TweenFSMEvents, Component)
    int32_t tweenID = 0;
    bool donotfinish = false, islooping = false;
};
DESCRIBE(TweenFSMEvents, tweenID, donotfinish, islooping).Key("tweenID", -501456486).NotInContent(kOnlyKept);

class StateMachineGUI : public Component {
    // Whatever these switches say, nothing here draws labels or controls a cursor. The values
    // matter just for being saved again as they were.
    COMPONENT(StateMachineGUI, Component)
    bool previewOnGUI = true, enableGUILayout = true, drawStateLabels = true, enableStateLabelsInBuilds = false;
    bool GUITextureStateLabels = true, GUITextStateLabels = true, filterLabelsWithDistance = false;
    float maxLabelDistance = 10;
    bool controlMouseCursor = false;
    float labelScale = 1;
};
DESCRIBE(StateMachineGUI, previewOnGUI, enableGUILayout, drawStateLabels, enableStateLabelsInBuilds,
         GUITextureStateLabels, GUITextStateLabels, filterLabelsWithDistance, maxLabelDistance, controlMouseCursor,
         labelScale)
    .NotInContent(kOnlyKept);

class StateMachineOnGUI : public Component {
    // Names a single machine and not a list, so neither of the two bases above fits.
    COMPONENT(StateMachineOnGUI, Component)
    Ref<StateMachineFSM> stateMachineFSM;
    bool previewInEditMode = true;
};
DESCRIBE(StateMachineOnGUI, stateMachineFSM, previewInEditMode)
    .Key("stateMachineFSM", -806964585)
    .NotInContent(kOnlyKept);

class StateMachineGlobals : public Asset {
    // An asset and not a component, so it isn't part of a game object. Its variables and events
    // are held as data, and this class has no method that hands them to a machine.
    ASSET(StateMachineGlobals, Asset)
    FsmVariables variables;
    List<std::string> events;
};
DESCRIBE(StateMachineGlobals, variables, events).NotInContent(kOnlyKept);

class StateMachinePrefs : public Asset {
    // Nothing here pairs colors with colorNames, so the two lists may differ in length and are
    // kept as they come.
    ASSET(StateMachinePrefs, Asset)
    bool logPerformanceWarnings = true, showEventHandlerComponents = true;
    List<Color> colors;
    List<std::string> colorNames;
    Color tweenFromColor, tweenToColor;
};
DESCRIBE(StateMachinePrefs, logPerformanceWarnings, showEventHandlerComponents, colors, colorNames, tweenFromColor,
         tweenToColor)
    .NotInContent(kOnlyKept);

}  // namespace
