// The window of one App, or an offscreen image in its place. A part of the App.
//
// All positions and sizes are in pixels of the drawing area: x right, y up, from the bottom left.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/vector.h"
#include "engine/render/frame_pacing.h"

class App;
struct Picture;

class Screen {
 public:
  explicit Screen(App& app);
  ~Screen();

  // Size of the drawing area, which is scaled to the window. It keeps its ratio to the window's size when that changes.
  int Width() const { return _width; }
  int Height() const { return _height; }
  bool IsFullScreen() const { return _fullScreen; }
  // Applies from the next frame on.
  void SetResolution(int width, int height, bool fullScreen);

  // Of the window.
  void SetTitle(const std::string& title);
  void SetIcon(const Picture& picture);

  // Size of the window in physical pixels; of the whole screen while the window fills it.
  int DeviceWidth() const { return _deviceWidth; }
  int DeviceHeight() const { return _deviceHeight; }
  // 60 frames per second by default.
  const FramePacing& Pacing() const { return _pacing; }
  void SetFrameRate(int rate);
  int FrameRate() const { return _frameRate; }
  float Dpi() const { return _givenDpi.value_or(_deviceDpi); }  // dots per inch; 0 when unknown
  void SetDpi(float dpi) { _givenDpi = dpi; }                   // in place of what the device reports

  // Fetches the window's events; nothing else does. The main loop calls it before each Step, also during a pause. Each
  // listener gets a pointer to every SDL_Event. F11 toggles full screen.
  void PollEvents();
  void Listen(std::function<void(const void* event)> listener) { _listeners.push_back(std::move(listener)); }
  // Converts from the window's own points (y down) to pixels of the drawing area.
  Vector2 FromWindow(float x, float y) const;

  // For Graphics.
  bool CanDraw() const { return _window != nullptr; }
  void MakeCurrent() const;
  void Show(const std::function<void(int width, int height)>& draw);  // into the window; the first call opens it

 private:
  struct Window;
  void Apply();
  void Open();
  void Fit();
  void ReadDevice();

  App& _app;
  std::unique_ptr<Window> _window;  // null in headless Apps that do not draw
  std::vector<std::function<void(const void*)>> _listeners;
  int _width, _height, _nextWidth, _nextHeight, _deviceWidth, _deviceHeight;
  Vector2 _share = Vector2::One;  // size of the drawing area as a part of the window's, each way
  bool _fullScreen = false, _nextFullScreen = false;
  int _frameRate = 60;
  FramePacing _pacing;
  float _deviceDpi = 0;
  std::optional<float> _givenDpi;
};
