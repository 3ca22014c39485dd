// Helpers for the whole game: clocks and stored times, codes, random choices, small lists, tweens.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/colour.h"
#include "engine/object/app.h"
#include "engine/time/ease.h"
#include "engine/time/tween.h"
#include "game/core/value_types.h"

// Easing function and duration, as written in settings.
struct EaseDefinition {
  static void Describe(Description& d);
  Ease EaseType() const { return _ease; }
  float Time() const { return _time; }

 private:
  Ease _ease = Ease::OutQuad;
  float _time = 0.5f;  // seconds
};

struct TweenSettings {
  static void Describe(Description& d);
  float duration = 0.3f;  // seconds
  Ease ease = Ease::InOutQuad;
  bool ignoreTimeScale = false;
};

namespace Utils {

// ---- Clocks. A date-time is a number of seconds since 1970 as read from one clock; a stored timer is compared with
// the clock from which it was written.

inline double CurrentUtcTime() { return App::Current().clock.Utc(); }
inline double CurrentTime() { return App::Current().clock.Local(); }
int64_t GetEpochSeconds(double dateTime);  // as saved states keep it: whole seconds
inline double FromEpochSeconds(int64_t unixTime) { return static_cast<double>(unixTime); }
// Tells whether the date in the text ("2026-12-25 13:25:05") plus secondOffsets has passed.
bool CheckTimer(const std::string& dto, int secondOffsets);
// Seconds from a time stamp of the network clock to now; negative when it lies slightly in the future.
double ComputeServerTimeDifference(double time);

// ---- Codes. In base 36 the least significant digit comes first.

std::string EncodeBase36(int input);  // 0 or more; 0 gives the empty text
int DecodeBase36(std::string_view input);
std::string ConvertVersionAndRegion(int region, int version);
void ExtractVersionAndRegion(std::string_view base36, int& region, int& version);
std::string GetHexString(int value);  // eight digits
int FromHexString(std::string_view hexString, int defaultValue);
std::vector<int> IntFromFlagArray(const std::vector<bool>& bitArray, int size);  // 32 flags to an int, lowest bit first
int CurrentNetworkRegionCode();

// ---- Texts.

// The digits of a price and its last separator: "$1,299.99" gives "1299.99".
std::string StrippingLocalisedPrice(std::string_view localizedPrice);
std::string CreateColoredString(const std::string& text, const Colour& color);

// ---- Checked access to lists, which come from the content and may be shorter than expected: throws if out of range.

template <class List>
auto& ElementAt(List& list, int index) {
  if (index >= 0 && index < static_cast<int>(std::size(list))) return list[index];
  throw std::out_of_range("a list lacks element " + std::to_string(index));
}
template <class List>
auto& GetIndexClamped(List& array, int index) {
  return ElementAt(array, std::min(index, static_cast<int>(std::size(array)) - 1));
}
template <class List>
auto& GetTailElement(List& list, int countFromLast) {
  return ElementAt(list, static_cast<int>(std::size(list)) - 1 - countFromLast);
}

// ---- Random choices that affect the rules (see App::random).

int IndexWithProb(std::span<const float> probs);  // by weights, which need not add up to 1
template <class List>
auto GetRandomWithProb(const List& arr, std::span<const float> probs) {
  return ElementAt(arr, IndexWithProb(probs));
}
template <class List>
auto& RandomElement(List& list) {
  return ElementAt(list, App::Current().random.Range(0, static_cast<int>(std::size(list))));
}

// ---- Changed copies of lists.

template <class T>
std::vector<T> AppendArray(std::vector<T> array, const std::vector<T>& newArray) {
  array.insert(array.end(), newArray.begin(), newArray.end());
  return array;
}
template <class T>
std::vector<T> AppendElement(std::vector<T> array, T newElement) {
  array.push_back(std::move(newElement));
  return array;
}
// Removes the first equal element.
template <class T>
std::vector<T> RemoveElement(std::vector<T> array, const T& existingElement) {
  auto found = std::find(array.begin(), array.end(), existingElement);
  if (found != array.end()) array.erase(found);
  return array;
}

// ---- Tweens.

TweenSequence& AppendIntervalCallback(TweenSequence& sequence, float delay, Callback<> callback);
// Calls back after the delay, unless the tweens of that context are killed before.
TweenSequence RunDelayedAction(TweenId ctx, Callback<> callBack, float delay);
// The usual case, in which the owner is the context too: After(0.5f, this, [this] { VisibleButton = true; });
template <class T, class F>
TweenSequence After(float seconds, T* owner, F action) {
  return RunDelayedAction(owner, Callback<>(owner, std::move(action)), seconds);
}
Tween DoIntegerTween(int start, int end, float time, Callback<int, int> action);  // gets the previous and the new value
inline float EaseIn(float time, float d, float b, float c) { return c * (time / d) * (time / d) * (time / d) + b; }

}  // namespace Utils
