#pragma once
#include <set>

#include "core/script.h"

// What is told to the analytics service, and when: one event of one thing.
struct Report {
    RECORD(Report)
    RGameObject of = RGameObject();
    std::string on;
    std::string event = "room", parameter, value;  // parameter "": the room's name; value "": the thing's name
    // Conditions, if they are set:
    std::string after;                   // this event has come before: "OnPointerDrag"
    std::string flag;                    // "isOn !isOpen": these fields or machine variables are on, or off with a !
    RGameObject flagOf = RGameObject();  // where the flags are: on, above or below this; null: on or above "of"
    RGameObject full = RGameObject();    // something is in there
    RGameObject empty = RGameObject();   // nothing is in there
    RGameObject toFill = RGameObject();  // a cup is there that isn't full
    std::string received;                // the received thing has this script, or this name
    List<std::string> tags;              // the socket that the event is about has one of them: "Default\\CharHat"
};

// The base of scripts that tell what is played with. Nothing is sent before a grown-up allows it.
class Reporter : public KTBehaviour {
    COMPONENT(Reporter, KTBehaviour)
    void WhenLoaded() override;  // loading a save may have replaced the things

  protected:
    Reporter() = default;
    virtual List<Report> Rows() const = 0;

  private:
    void Watch(const Report& report, const std::string& name, const NamedEvent::Callback& listener);
    void HandleEvent(size_t row, const List<Argument>& arguments);

    List<Report> rows;
    std::set<size_t> preparedRows;  // those whose "after" event has come
    List<std::pair<Ref<Component>, const NamedEvent*>> watched;
};
