// An operation that can be called by name: from content, from clips and from other peers.
#pragma once

#include <span>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "engine/object/component.h"
#include "engine/object/enum.h"
#include "engine/object/value.h"

struct NetworkMessageInfo;
class FieldReader;
template <class T>
struct FieldKind;

class OperationInfo {
 public:
  explicit OperationInfo(std::string name) : name(std::move(name)) {}
  virtual ~OperationInfo() = default;

  // Whether it is that member function; `kind` is the type of the pointer to it.
  virtual bool Is(const std::type_info& kind, const void* pointer) const = 0;
  // `info` reaches an operation whose last parameter is a NetworkMessageInfo; without one such an operation fits
  // nothing.
  virtual bool Fits(std::span<const Value> arguments, const NetworkMessageInfo* info = nullptr) const = 0;
  // Throws a ValueError when the arguments do not fit.
  virtual void Call(Component& target, std::span<const Value> arguments,
                    const NetworkMessageInfo* info = nullptr) const = 0;
  // Makes of a value as content writes it the kind that the one parameter takes; false when that cannot be.
  virtual bool ReadArgument(const Value& written, Value& argument, FieldReader& reader) const = 0;

  const std::string name;
  bool isRemote = false;  // other peers may call it
};

// C may be a class beside Component that the target derives from too.
template <class C, class F, class... A>
class MemberOperation final : public OperationInfo {
 public:
  MemberOperation(const char* name, F operation) : OperationInfo(name), _operation(operation) {}

  bool Is(const std::type_info& kind, const void* pointer) const override {
    return kind == typeid(F) && *static_cast<const F*>(pointer) == _operation;
  }
  bool Fits(std::span<const Value> arguments, const NetworkMessageInfo* info) const override {
    return arguments.size() == Count && (info || !WantsInfo) && FitsEach(arguments, std::index_sequence_for<A...>());
  }
  void Call(Component& target, std::span<const Value> arguments, const NetworkMessageInfo* info) const override {
    if (!Fits(arguments, info)) throw ValueError("the arguments do not fit " + name);
    Invoke(dynamic_cast<C&>(target), arguments, info, std::index_sequence_for<A...>());
  }
  bool ReadArgument(const Value& written, Value& argument, FieldReader& reader) const override {
    return Count == 1 && (ReadAs<A>(written, argument, reader) || ...);
  }

 private:
  template <class P>
  static constexpr bool IsInfo = std::is_same_v<std::decay_t<P>, NetworkMessageInfo>;
  static constexpr bool WantsInfo = (IsInfo<A> || ...);
  static constexpr size_t Count = sizeof...(A) - (WantsInfo ? 1 : 0);

  template <size_t... I>
  static bool FitsEach([[maybe_unused]] std::span<const Value> arguments, std::index_sequence<I...>) {
    return (FitsOne<A>(arguments, I) && ...);
  }
  template <class P>
  static bool FitsOne([[maybe_unused]] std::span<const Value> arguments, [[maybe_unused]] size_t i) {
    if constexpr (IsInfo<P>) {
      return true;
    } else {
      return IsMember<std::decay_t<P>>(arguments[i]);
    }
  }
  // A number that no member of the enumeration has could come from another peer.
  template <class T>
  static bool IsMember(const Value& value) {
    if constexpr (DescribedEnum<T>) {
      return value.Is<T>() && IsMemberOf(value.As<T>());
    } else {
      return value.Is<T>();
    }
  }
  template <size_t... I>
  void Invoke(C& target, [[maybe_unused]] std::span<const Value> arguments,
              [[maybe_unused]] const NetworkMessageInfo* info, std::index_sequence<I...>) const {
    (target.*_operation)(Argument<A>(arguments, I, info)...);
  }
  template <class P>
  static decltype(auto) Argument(std::span<const Value> arguments, size_t i, const NetworkMessageInfo* info) {
    if constexpr (IsInfo<P>) {
      return *info;
    } else {
      return arguments[i].As<std::decay_t<P>>();
    }
  }
  template <class P>
  static bool ReadAs(const Value& written, Value& argument, FieldReader& reader) {
    using T = std::decay_t<P>;
    if constexpr (requires(T & read) { FieldKind<T>::Read(written, read, reader); }) {
      T read{};
      if (!FieldKind<T>::Read(written, read, reader)) return false;
      argument = Value(std::move(read));
      return true;
    } else {
      return false;
    }
  }

  F _operation;
};
