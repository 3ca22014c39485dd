// What a picture is drawn on in the graphics device: many samples for each pixel, then one. Needs the context current.
#pragma once

#include "engine/render/texture.h"

class Framebuffer {
 public:
  struct Definition {
    int width = 0, height = 0;
    bool isFine = true;    // with room for the shade where solids meet
    bool isSmooth = true;  // several samples for each pixel
    unsigned texture = 0;  // that takes the finished picture; 0: one of its own
    bool operator==(const Definition&) const = default;
  };
  explicit Framebuffer(const Definition& definition);
  ~Framebuffer();
  Framebuffer(const Framebuffer&) = delete;

  struct Target {
    unsigned frame = 0, colour = 0, depth = 0;
  };
  void Finish() const;                        // from the samples to the picture
  Picture Read(int width, int height) const;  // scaled to that size
  // The same in two steps, between which the device has time to copy it.
  struct Copy {
    int width = 0, height = 0;
    unsigned buffer = 0;
  };
  Copy BeginReading(int width, int height) const;
  static Picture EndReading(const Copy& copy);

  const Definition definition;
  Target samples, picture;
  Target half, open, smooth;  // normals and depth, occlusion, blurred occlusion: half as fine; only when it is fine
};

// Pieces of which it is made, for others too. With no texture of that kind, 0.
unsigned MakeTexture(unsigned format, int width, int height, int filter);
unsigned MakeFrame(unsigned colour, unsigned depth);
