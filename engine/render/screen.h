// The window of one App, or the image that stands for it. A part of the App.
//
// One unit everywhere: pixels of the drawing area, x right, y up, from the bottom left.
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

  // The drawing area. Its picture is scaled to the window, and it keeps its share of the window's pixels when that
  // changes its size.
  int Width() const { return _width; }
  int Height() const { return _height; }
  bool IsFullScreen() const { return _fullScreen; }
  // Holds from the next frame on.
  void SetResolution(int width, int height, bool fullScreen);

  // Of the window.
  void SetTitle(const std::string& title);
  void SetIcon(const Picture& picture);

  // As many pixels as the window really has, or the device's whole screen when the window fills it.
  int DeviceWidth() const { return _deviceWidth; }
  int DeviceHeight() const { return _deviceHeight; }
  // Of frames: 60 a second unless said.
  const FramePacing& Pacing() const { return _pacing; }
  void SetFrameRate(int rate);
  int FrameRate() const { return _frameRate; }
  float Dpi() const { return _givenDpi.value_or(_deviceDpi); }  // dots per inch; 0 when unknown
  void SetDpi(float dpi) { _givenDpi = dpi; }                   // in place of what the device reports

  // The one place where the window's events are fetched: the main loop calls it before each Step, during a pause too.
  // Every listener is handed each event as it comes; it points to an SDL_Event. F11 leaves the full screen or comes
  // back.
  void PollEvents();
  void Listen(std::function<void(const void* event)> listener) { _listeners.push_back(std::move(listener)); }
  // From the window's own points (y down) to pixels of the drawing area.
  Vector2 FromWindow(float x, float y) const;

  // For Graphics: whether there is something to draw with, and its frame.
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
  std::unique_ptr<Window> _window;  // none in headless Apps that do not draw
  std::vector<std::function<void(const void*)>> _listeners;
  int _width, _height, _nextWidth, _nextHeight, _deviceWidth, _deviceHeight;
  Vector2 _share = Vector2::One;  // of the device's pixels in the drawing area, each way
  bool _fullScreen = false, _nextFullScreen = false;
  int _frameRate = 60;
  FramePacing _pacing;
  float _deviceDpi = 0;
  std::optional<float> _givenDpi;
};
