// The store in which money is paid.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "game/core/service.h"

class IBillingProduct {
 public:
  virtual ~IBillingProduct() = default;
  virtual std::string CurrencyCode() const = 0;
};

class IIAPMonetisation {
 public:
  virtual ~IIAPMonetisation() = default;
  static std::unique_ptr<IIAPMonetisation> OfDevice();

  // None while the store has not delivered it.
  virtual const IBillingProduct* GetBillingProduct(std::string_view productId) const = 0;
};

class IAPMonetisation : public Service<IIAPMonetisation> {};

namespace Utils {
std::string CurrencyCode();  // of the store; empty while it has not answered
inline bool CurrencyIsAUD() { return CurrencyCode() == "AUD"; }
inline bool CurrencyIsYuan() { return CurrencyCode() == "CNY"; }
}  // namespace Utils
