#pragma once
#include <limits>
#include <memory>

#include "promotion/configuration.h"

class OrvellaSystem;
class SimpleVarReplacer;

// Handles a tap on another app that isn't on this device, and hears when an app was shown. Among all handlers that want
// to (ShouldUse), the one with the lowest Order does it.
class IOrvellaRedirectHandler {
  public:
    virtual ~IOrvellaRedirectHandler() = default;
    virtual int Order() const = 0;
    virtual void Initialize(OrvellaSystem* system) = 0;  // when all handlers are known
    virtual bool ShouldUse(const OrvellaConfiguration&, const GamesGroup&, const GameInfo&) const { return true; }
    virtual void Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                          const Customizer& customizer) = 0;
    virtual void Impression(const OrvellaConfiguration&, const GamesGroup&, const GameInfo&, const Customizer&) {}
};

// Registers a handler: static const RedirectHandlerImplementation<MyHandler> added;
struct RedirectHandlers {
    using Make = std::unique_ptr<IOrvellaRedirectHandler> (*)();
    static List<std::unique_ptr<IOrvellaRedirectHandler>> CreateHandlers();  // new objects
    static void Add(Make make);
};
template <class T>
struct RedirectHandlerImplementation {
    RedirectHandlerImplementation() {
        RedirectHandlers::Add([]() -> std::unique_ptr<IOrvellaRedirectHandler> { return std::make_unique<T>(); });
    }
};

// Opens the page of the group, or else that of the configuration. It is used when no other handler wants to.
class DefaultOrvellaRedirectHandler : public IOrvellaRedirectHandler {
  public:
    int Order() const override { return std::numeric_limits<int>::max(); }
    void Initialize(OrvellaSystem* of) override { system = of; }
    void Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                  const Customizer& customizer) override;

  protected:
    // Names in braces in the page's address get their values: {SENDER}. False when the page mustn't be opened.
    bool OpenPageOf(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                    const Customizer& customizer, const std::string& data = "") const;
    OrvellaSystem* system = nullptr;
};
