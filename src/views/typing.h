// What is typed beside a view.
#pragma once

class QWidget;

namespace vexa {

// True while the user types outside of `view`, as into an order. The order keeps its contract then:
// what is only now ready in the view is not handed over.
bool TypesBeside(const QWidget& view);

// Whether the wheel selects in the list under the pointer. It only scrolls while the user types
// beside that, or has turned to another program and may come back to a half-typed order.
bool WheelSelects(const QWidget& list);

}  // namespace vexa
