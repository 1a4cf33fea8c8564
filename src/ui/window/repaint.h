// Repainting after a change to something that many controls read as they paint.
#pragma once

class QWidget;

namespace vexa {

// QWidget::update() spares the children that paint all of their pixels, such as grids and panels.
void UpdateWithChildren(QWidget& widget);

}  // namespace vexa
