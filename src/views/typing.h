// What is typed beside a view.
#pragma once

class QWidget;

namespace vexa {

// True while the user types outside of `view`, as into an order. The order keeps its contract then:
// what the wheel selects in the view, or what is only now ready there, is not handed over.
bool TypesBeside(const QWidget& view);

}  // namespace vexa
