#include "engine/render/gpu_cache.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstring>

#include "engine/render/mesh.h"
#include "engine/render/stopwatch.h"
#include "engine/render/texture.h"
#include "engine/render/texture_atlas.h"

namespace {

// Returns the index of the thing's copy, or a free one.
template <class Copies, class T>
int FindSlot(Copies& copies, Ref<T> std::decay_t<decltype(copies[0])>::*field, const T& thing, int known) {
  if (known >= 0 && known < static_cast<int>(copies.size()) && copies[known].*field == &thing) return known;
  for (size_t i = 1; i < copies.size(); ++i) {
    if (!(copies[i].*field)) {
      copies[i].*field = const_cast<T*>(&thing);
      copies[i].version = 0;
      return static_cast<int>(i);
    }
  }
  copies.emplace_back().*field = const_cast<T*>(&thing);
  return static_cast<int>(copies.size()) - 1;
}

constexpr int PageLevels = 3;  // mipmap levels of the atlas

void Attribute(int index, int size, GLenum type, bool normalised, size_t offset) {
  glEnableVertexAttribArray(index);
  glVertexAttribPointer(index, size, type, normalised, sizeof(Vertex), reinterpret_cast<const void*>(offset));
}

// Averages four pixels, two colour channels at a time.
void HalveColour(const uint8_t* from, int right, int above, uint8_t* to) {
  constexpr uint32_t Even = 0x00ff00ff, Rounding = 0x00020002;
  uint32_t even = Rounding, odd = Rounding;
  for (const int place : {0, right, above, above + right}) {
    uint32_t pixel;
    std::memcpy(&pixel, from + place, 4);
    even += pixel & Even;
    odd += pixel >> 8 & Even;
  }
  const uint32_t middle = (even >> 2 & Even) | (odd >> 2 & Even) << 8;
  std::memcpy(to, &middle, 4);
}

// Makes the next mipmap level: each pixel is the average of four. Drivers can do this too, but some cause a hitch.
std::vector<uint8_t> Halved(const uint8_t* pixels, int& width, int& height, int bytes) {
  const int wide = std::max(width / 2, 1), high = std::max(height / 2, 1);
  const int right = width > 1 ? bytes : 0, row = width * bytes, above = height > 1 ? row : 0;
  std::vector<uint8_t> half(static_cast<size_t>(wide) * high * bytes);
  uint8_t* to = half.data();
  for (int y = 0; y < high; ++y) {
    const uint8_t* from = pixels + 2 * static_cast<size_t>(y) * row;
    if (bytes == 4) {
      for (int x = 0; x < wide; ++x, from += 8, to += 4) HalveColour(from, right, above, to);
      continue;
    }
    for (int x = 0; x < wide; ++x, from += 2) {
      *to++ = static_cast<uint8_t>((from[0] + from[right] + from[above] + from[above + right] + 2) / 4);
    }
  }
  width = wide;
  height = high;
  return half;
}

}  // namespace

GpuCache::GpuCache() : _meshes(1), _textures(1) {
  const uint8_t white[] = {255, 255, 255, 255};
  glGenTextures(1, &_textures[0].name);
  glBindTexture(GL_TEXTURE_2D, _textures[0].name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, white);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

GpuCache::~GpuCache() {
  for (const MeshCopy& copy : _meshes) {
    glDeleteVertexArrays(1, &copy.array);
    glDeleteBuffers(1, &copy.vertices);
    glDeleteBuffers(1, &copy.indices);
  }
  for (const TextureCopy& copy : _textures) glDeleteTextures(1, &copy.name);
  glDeleteTextures(1, &_pictures.name);
  glDeleteTextures(1, &_letters.name);
}

int GpuCache::SlotOf(const Mesh& mesh) {
  mesh._slot = FindSlot(_meshes, &MeshCopy::mesh, mesh, mesh._slot);
  MeshCopy& copy = _meshes[mesh._slot];
  if (copy.version != mesh._version) {
    copy.version = mesh._version;
    const Stopwatch uploading;
    Upload(copy, mesh._vertices, mesh._indices, GL_STATIC_DRAW);
    if (mesh._isOnlyOnDevice) {
      copy.mesh->_vertices = {};
      copy.mesh->_indices = {};
    }
    uploadSeconds += uploading.Seconds();
  }
  return mesh._slot;
}

void GpuCache::SetPassing(std::span<const Vertex> vertices, std::span<const uint32_t> indices) {
  Upload(_meshes[0], vertices, indices, GL_STREAM_DRAW);
}

int GpuCache::SlotOf(const Texture* texture) {
  if (!texture || texture->Width() == 0) return 0;
  texture->_slot = FindSlot(_textures, &TextureCopy::texture, *texture, texture->_slot);
  TextureCopy& copy = _textures[texture->_slot];
  if (copy.version != texture->_version) Upload(copy, *texture);
  return texture->_slot;
}

void GpuCache::Upload(MeshCopy& copy, std::span<const Vertex> vertices, std::span<const uint32_t> indices,
                      unsigned usage) {
  if (!copy.array) {
    glGenVertexArrays(1, &copy.array);
    glGenBuffers(1, &copy.vertices);
    glGenBuffers(1, &copy.indices);
  }
  glBindVertexArray(copy.array);
  glBindBuffer(GL_ARRAY_BUFFER, copy.vertices);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size_bytes()), vertices.data(), usage);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size_bytes()), indices.data(), usage);
  Attribute(0, 3, GL_FLOAT, false, offsetof(Vertex, position));
  Attribute(1, 3, GL_FLOAT, false, offsetof(Vertex, normal));
  Attribute(2, 2, GL_FLOAT, false, offsetof(Vertex, uv));
  Attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, colour));
  Attribute(4, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, glow));
}

void GpuCache::Upload(TextureCopy& copy, const Texture& texture) {
  if (!copy.name) glGenTextures(1, &copy.name);
  copy.version = texture._version;
  const Picture& picture = texture.Pixels();
  glBindTexture(GL_TEXTURE_2D, copy.name);
  int width = picture.width, height = picture.height;
  const uint8_t* pixels = picture.pixels.data();
  std::vector<uint8_t> half;
  for (int level = 0;; ++level) {
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    if (texture.isTarget || (width == 1 && height == 1)) break;
    half = Halved(pixels, width, height, 4);
    pixels = half.data();
  }
  const GLint wrap = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  const GLint shrunk = texture.isTarget ? GL_LINEAR : GL_LINEAR_MIPMAP_LINEAR;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, texture.smooth ? shrunk : GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
  texture.ForgetPainted();
}

// Uploads new pieces with their mipmaps.
template <class Pages>
void GpuCache::Upload(PagesCopy& copy, Pages& pages) {
  if (pages.count > copy.count || !copy.name) Grow(copy, pages);
  glBindTexture(GL_TEXTURE_2D_ARRAY, copy.name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  for (const auto& piece : pages.pending) {
    int width = piece.width, height = piece.height;
    const uint8_t* pixels = piece.pixels.data();
    std::vector<uint8_t> half;
    for (int level = 0; level < PageLevels; ++level) {
      if (level > 0) {
        half = Halved(pixels, width, height, pages.bytes);
        pixels = half.data();
      }
      glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, piece.x >> level, piece.y >> level, piece.page, width, height, 1,
                      pages.bytes == 1 ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    }
  }
  pages.pending = {};
}

// Copies the existing pages within the GPU, since nothing else keeps them.
template <class Pages>
void GpuCache::Grow(PagesCopy& copy, const Pages& pages) {
  constexpr int MinPages = 2;  // as many as a match needs
  const PagesCopy former = copy;
  const int size = TextureAtlas::PageSize;
  copy.count = std::min(std::max({pages.count, 2 * former.count, MinPages}), pages.maxCount);
  glGenTextures(1, &copy.name);
  glBindTexture(GL_TEXTURE_2D_ARRAY, copy.name);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, PageLevels, pages.bytes == 1 ? GL_R8 : GL_RGBA8, size, size, copy.count);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
    glTexParameteri(GL_TEXTURE_2D_ARRAY, side, GL_CLAMP_TO_EDGE);
  }
  if (!former.name) return;
  unsigned frame;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
  for (int page = 0; page < former.count; ++page) {
    for (int level = 0; level < PageLevels; ++level) {
      glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, former.name, level, page);
      glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, page, 0, 0, size >> level, size >> level);
    }
  }
  glDeleteFramebuffers(1, &frame);
  glDeleteTextures(1, &former.name);
}

void GpuCache::BindAtlas(TextureAtlas& atlas, int pictureUnit, int letterUnit) {
  glActiveTexture(GL_TEXTURE0 + pictureUnit);
  Upload(_pictures, atlas._pictures);
  glActiveTexture(GL_TEXTURE0 + letterUnit);
  Upload(_letters, atlas._letters);
}

void GpuCache::Bind(int texture, int unit) const {
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(GL_TEXTURE_2D, _textures[texture].name);
}

void GpuCache::BindMesh(int mesh) const { glBindVertexArray(_meshes[mesh].array); }

void GpuCache::DropGone() {
  for (size_t i = 1; i < _meshes.size(); ++i) {
    if (_meshes[i].mesh || !_meshes[i].array) continue;
    glDeleteVertexArrays(1, &_meshes[i].array);
    glDeleteBuffers(1, &_meshes[i].vertices);
    glDeleteBuffers(1, &_meshes[i].indices);
    _meshes[i] = {};
  }
  for (size_t i = 1; i < _textures.size(); ++i) {
    if (_textures[i].texture || !_textures[i].name) continue;
    glDeleteTextures(1, &_textures[i].name);
    _textures[i] = {};
  }
}
