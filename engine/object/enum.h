// Names of an enumeration's members. Each such enumeration has this function beside it:
//
//   inline const EnumMembers& MembersOf(CarRarity) {
//     static const EnumMembers members{{"Common", 0}, {"Rare", 1}};
//     return members;
//   }
//
// Content and log lines use the names; network messages and saved texts use the numbers.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

using EnumMembers = std::vector<std::pair<const char*, int64_t>>;  // in ascending order of the numbers

template <class E>
concept DescribedEnum = requires(E e) {
  MembersOf(e);
};

template <DescribedEnum E>
bool IsMemberOf(E value) {
  for (auto& [name, number] : MembersOf(value)) {
    if (number == static_cast<int64_t>(value)) return true;
  }
  return false;
}

template <DescribedEnum E>
std::string NameOf(E value) {
  for (auto& [name, number] : MembersOf(value)) {
    if (number == static_cast<int64_t>(value)) return name;
  }
  return std::to_string(static_cast<int64_t>(value));
}

template <DescribedEnum E>
std::optional<E> FromName(std::string_view text) {
  for (auto& [name, number] : MembersOf(E())) {
    if (name == text) return static_cast<E>(number);
  }
  return std::nullopt;
}

template <DescribedEnum E>
std::vector<E> AllOf() {
  std::vector<E> all;
  for (auto& [name, number] : MembersOf(E())) all.push_back(static_cast<E>(number));
  return all;
}
