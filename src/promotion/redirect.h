#pragma once
#include <limits>
#include <memory>

#include "promotion/configuration.h"

class OrvellaSystem;
class SimpleVarReplacer;

// What a tap on one of the other apps does when it isn't on this device, and who hears that one was shown. Of all
// handlers that want to the one with the lowest Order does it.
class IOrvellaRedirectHandler {
  public:
    virtual ~IOrvellaRedirectHandler() = default;
    virtual int Order() const = 0;
    virtual void Initialize(OrvellaSystem* system) = 0;  // once all of them are known
    virtual bool ShouldUse(const OrvellaConfiguration&, const GamesGroup&, const GameInfo&) const { return true; }
    virtual void Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                          const Customizer& customizer) = 0;
    virtual void Impression(const OrvellaConfiguration&, const GamesGroup&, const GameInfo&, const Customizer&) {}
};

// Names a handler to the whole town: static const RedirectHandlerImplementation<MyHandler> added;
struct RedirectHandlers {
    using Make = std::unique_ptr<IOrvellaRedirectHandler> (*)();
    static std::vector<std::unique_ptr<IOrvellaRedirectHandler>> GetRedirectHandlers();  // made anew
    static void Add(Make make);
};
template <class T>
struct RedirectHandlerImplementation {
    RedirectHandlerImplementation() {
        RedirectHandlers::Add([]() -> std::unique_ptr<IOrvellaRedirectHandler> { return std::make_unique<T>(); });
    }
};

// Opens the page that the group names, or else the configuration. It serves when nobody else wants to.
class DefaultOrvellaRedirectHandler : public IOrvellaRedirectHandler {
  public:
    int Order() const override { return std::numeric_limits<int>::max(); }
    void Initialize(OrvellaSystem* of) override { system = of; }
    void Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                  const Customizer& customizer) override;

  protected:
    // In its address places in braces are filled in: {SENDER}. False when it may not be opened.
    bool OpenPageOf(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                    const Customizer& customizer, const std::string& data = "") const;
    OrvellaSystem* system = nullptr;
};
