// Order in which the tab key moves through the buttons.
#pragma once

#include <vector>

class App;
class SceneObject;

// All buttons that a finger could press now, by rows, and from left to right. Areas that only catch clicks, such as the
// background of a card, cannot be marked as chosen and are left out.
std::vector<SceneObject*> TabOrder(App& app);
