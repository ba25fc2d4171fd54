#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

/// One receiver of an event: anything that can be called with the event's argument.
template <class T>
using JOT_Delegate1 = std::function<void(T)>;

/// A callback with any number of receivers, called in the order in which they were attached.
///
/// A receiver may do as it likes with the event that calls it: attach more (they are called from
/// the next time on), clear it, or delete the object it belongs to. Nobody is called after a clear.
/// An event belongs to one thread and is not copied.
template <class T>
class JOT_Event {
 public:
  JOT_Event() = default;
  JOT_Event(JOT_Event&&) noexcept = default;
  JOT_Event& operator=(JOT_Event&& other) noexcept {
    if (this != &other) {
      Clear();
      m_pState = std::move(other.m_pState);
    }
    return *this;
  }
  ~JOT_Event() { Clear(); }

  /// An empty function is not attached.
  void Attach(JOT_Delegate1<T> delegate) {
    if (!delegate) return;
    if (!m_pState) m_pState = std::make_shared<State>();
    m_pState->receivers.push_back(std::make_shared<Receiver>(Receiver{std::move(delegate)}));
  }

  template <class C, class B>
  void Attach(C* target, void (B::*operation)(T)) {
    Attach([target, operation](T argument) { (target->*operation)(std::forward<T>(argument)); });
  }

  void Clear() {
    if (!m_pState) return;
    for (auto& receiver : m_pState->receivers) receiver->attached = false;
    m_pState->receivers.clear();
  }

  bool IsEmpty() const { return !m_pState || m_pState->receivers.empty(); }

  /// A disabled event calls nobody through Fire.
  void Enable(bool enable) {
    if (!m_pState) m_pState = std::make_shared<State>();
    m_pState->enabled = enable;
  }

  /// Calls every receiver. False, calling none, when there is none, when the event is disabled, or
  /// when it is being fired already.
  bool Fire(T argument) {
    if (IsEmpty() || m_pState->firing || !m_pState->enabled) return false;
    // The event may be gone after any call, so only the shared state is used from here on.
    const std::shared_ptr<State> state = m_pState;
    const auto receivers = state->receivers;
    state->firing = true;
    for (const auto& receiver : receivers)
      if (receiver->attached) receiver->call(argument);
    state->firing = false;
    return true;
  }

  /// As Fire, but a single receiver is called whatever the event is doing: it may raise the event
  /// again from inside.
  void Raise(T argument) {
    if (m_pState && m_pState->receivers.size() == 1) {
      const auto receiver = m_pState->receivers.front();
      receiver->call(std::forward<T>(argument));
    } else {
      Fire(std::forward<T>(argument));
    }
  }

 private:
  struct Receiver {
    JOT_Delegate1<T> call;
    bool attached = true;
  };
  struct State {
    std::vector<std::shared_ptr<Receiver>> receivers;
    bool firing = false;
    bool enabled = true;
  };

  std::shared_ptr<State> m_pState;  // made with the first receiver: most events never get one
};
