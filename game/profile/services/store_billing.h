// Interface of a platform's billing library. It reports a purchase first, then the verification of its receipt.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "game/core/service.h"
#include "game/profile/iap_monetisation.h"

struct StoreTransaction {
  enum class State { Purchased, Failed };
  enum class Verification { NotChecked, Success, Failed };
  std::string productIdentifier;
  State state = State::Purchased;
  Verification verification = Verification::NotChecked;
};

class IStoreBilling {
 public:
  using Products = std::vector<std::shared_ptr<const IBillingProduct>>;

  virtual ~IStoreBilling() = default;
  static std::unique_ptr<IStoreBilling> OfDevice();

  virtual void RequestProducts(const std::vector<std::string>& identifiers) = 0;
  virtual void Buy(const IBillingProduct& product) = 0;
  virtual bool SellsNow(const std::string&) const { return true; }  // false: not before tomorrow

  Event<const Products&, std::string> onProducts;  // and an error; empty on success
  Event<const StoreTransaction*> onPurchaseFinished, onVerificationFinished;
  Event<const std::vector<StoreTransaction>&> onIncompletePurchasesFinished;  // of earlier runs
};

class StoreBilling : public Service<IStoreBilling> {};
