// An operation that can be called by name: from content, from clips and from other peers.
#pragma once

#include <array>
#include <bit>
#include <span>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/object/component.h"
#include "engine/object/enum.h"
#include "engine/object/value.h"

struct NetworkMessageInfo;
class FieldReader;
template <class T>
struct FieldKind;

// Functions for all operations with the same parameters.
struct OperationType {
  using Operation = std::array<ptrdiff_t, 2>;  // the bytes of a pointer to a member function of any signature
  bool (*fits)(std::span<const Value> arguments, const NetworkMessageInfo* info);
  void (*call)(Operation operation, Referable& target, std::span<const Value> arguments,
               const NetworkMessageInfo* info);
  bool (*readArgument)(const Value& written, Value& argument, FieldReader& reader);
};
template <class C, class R, class... A>
const OperationType& OperationTypeOf();

class OperationInfo {
 public:
  template <class C, class R, class... A>
  OperationInfo(std::string name, R (C::*operation)(A...))
      : name(std::move(name)), _operation(Stored(operation)), _type(&TypeFor(operation)) {}

  // `info` is passed to operations whose last parameter is a NetworkMessageInfo; these cannot be called without it.
  bool Fits(std::span<const Value> arguments, const NetworkMessageInfo* info = nullptr) const {
    return _type->fits(arguments, info);
  }
  // Throws a ValueError when the arguments do not fit.
  void Call(Referable& target, std::span<const Value> arguments, const NetworkMessageInfo* info = nullptr) const;
  // Converts a value from content to the type of the operation's only parameter. Returns false if that is impossible.
  bool ReadArgument(const Value& written, Value& argument, FieldReader& reader) const {
    return _type->readArgument(written, argument, reader);
  }

  // The bytes of a pointer to a member function, as stored here. Virtual functions of different classes may have equal
  // ones.
  template <class C, class R, class... A>
  static OperationType::Operation Stored(R (C::*operation)(A...)) {
    if constexpr (std::is_base_of_v<Component, C>) {
      return std::bit_cast<OperationType::Operation>(static_cast<R (Component::*)(A...)>(operation));
    } else {
      return std::bit_cast<OperationType::Operation>(operation);
    }
  }
  bool Is(const OperationType::Operation& stored) const { return _operation == stored; }

  std::string name;
  bool isRemote = false;  // other peers may call it

 private:
  // Operations of all components are treated as members of Component, so that they share one OperationType. Others
  // belong to SceneObject, or to an interface that the component implements.
  template <class C, class R, class... A>
  static const OperationType& TypeFor(R (C::*)(A...)) {
    return OperationTypeOf<std::conditional_t<std::is_base_of_v<Component, C>, Component, C>, R, A...>();
  }

  OperationType::Operation _operation;
  const OperationType* _type;
};

// ---- Parameters

template <class P>
inline constexpr bool IsMessageInfo = std::is_same_v<std::decay_t<P>, NetworkMessageInfo>;

template <class P>
bool ArgumentFits([[maybe_unused]] std::span<const Value> arguments, [[maybe_unused]] size_t i) {
  using T = std::decay_t<P>;
  if constexpr (IsMessageInfo<P>) {
    return true;
  } else if constexpr (DescribedEnum<T>) {  // another peer may send a number that no member has
    return arguments[i].Is<T>() && IsMemberOf(arguments[i].As<T>());
  } else {
    return arguments[i].Is<T>();
  }
}

template <class P>
decltype(auto) ArgumentAs(std::span<const Value> arguments, size_t i, const NetworkMessageInfo* info) {
  if constexpr (IsMessageInfo<P>) {
    return *info;
  } else {
    return arguments[i].As<std::decay_t<P>>();
  }
}

template <class P>
bool ReadArgumentAs(const Value& written, Value& argument, FieldReader& reader) {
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

template <class C, class R, class... A>
const OperationType& OperationTypeOf() {
  static constexpr bool WantsInfo = (IsMessageInfo<A> || ...);
  static constexpr size_t Count = sizeof...(A) - (WantsInfo ? 1 : 0);
  static constexpr OperationType type{
      [](std::span<const Value> arguments, const NetworkMessageInfo* info) {
        return arguments.size() == Count && (info || !WantsInfo)&& [&]<size_t... I>(std::index_sequence<I...>) {
          return (ArgumentFits<A>(arguments, I) && ...);
        }
        (std::index_sequence_for<A...>());
      },
      [](OperationType::Operation operation, Referable& target, [[maybe_unused]] std::span<const Value> arguments,
         [[maybe_unused]] const NetworkMessageInfo* info) {
        C* object;
        if constexpr (std::is_base_of_v<Referable, C>) {
          object = static_cast<C*>(&target);
        } else {
          object = &dynamic_cast<C&>(target);
        }
        auto call = std::bit_cast<R (C::*)(A...)>(operation);
        [&]<size_t... I>(std::index_sequence<I...>) { (object->*call)(ArgumentAs<A>(arguments, I, info)...); }
        (std::index_sequence_for<A...>());
      },
      []([[maybe_unused]] const Value& written, [[maybe_unused]] Value& argument,
         [[maybe_unused]] FieldReader& reader) {
        return Count == 1 && (ReadArgumentAs<A>(written, argument, reader) || ...);
      }};
  return type;
}
