#include "engine/object/ref.h"

#include "engine/object/describe.h"

void Referable::BecomeGone() {
  _gone = true;
  if (!_cell) return;
  _cell->target = nullptr;
  // From here on the last reference frees the cell. Without references it is freed here.
  if (_cell->count == 0) delete _cell;
  _cell = nullptr;
}

RefCell* Referable::Cell() {
  if (!_cell) _cell = new RefCell{this, 0};
  return _cell;
}

void RefuseToRefer(const std::type_info& type) {
  throw std::logic_error("nothing can refer to a " + TypeName(type) + ": it does not derive from Referable");
}
