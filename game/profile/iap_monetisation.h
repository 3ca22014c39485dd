// The store in which money is paid.
#pragma once

#include <memory>
#include <string>
#include <string_view>

class IBillingProduct {
 public:
  virtual ~IBillingProduct() = default;
  virtual std::string CurrencyCode() const = 0;
};

class IIAPMonetisation {
 public:
  virtual ~IIAPMonetisation() = default;
  // None while the store has not delivered it.
  virtual const IBillingProduct* GetBillingProduct(std::string_view productId) const = 0;
};

class IAPMonetisation {
 public:
  static IIAPMonetisation& Instance();
  static void Use(std::unique_ptr<IIAPMonetisation> store);  // in place of the device's own
};

namespace Utils {
std::string CurrencyCode();  // of the store; empty while it has not answered
inline bool CurrencyIsAUD() { return CurrencyCode() == "AUD"; }
inline bool CurrencyIsYuan() { return CurrencyCode() == "CNY"; }
}  // namespace Utils
