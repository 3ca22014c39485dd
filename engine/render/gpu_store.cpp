#include "engine/render/gpu_store.h"

#include <epoxy/gl.h>

#include "engine/render/mesh.h"
#include "engine/render/texture.h"

namespace {

// The place where the copy of this thing is or will be kept.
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

void Attribute(int index, int size, GLenum type, bool normalised, size_t offset) {
  glEnableVertexAttribArray(index);
  glVertexAttribPointer(index, size, type, normalised, sizeof(Vertex), reinterpret_cast<const void*>(offset));
}

}  // namespace

GpuStore::GpuStore() : _meshes(1), _textures(1) {
  const uint8_t white[] = {255, 255, 255, 255};
  glGenTextures(1, &_textures[0].name);
  glBindTexture(GL_TEXTURE_2D, _textures[0].name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, white);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

GpuStore::~GpuStore() {
  for (const MeshCopy& copy : _meshes) {
    glDeleteVertexArrays(1, &copy.array);
    glDeleteBuffers(1, &copy.vertices);
    glDeleteBuffers(1, &copy.indices);
  }
  for (const TextureCopy& copy : _textures) glDeleteTextures(1, &copy.name);
}

int GpuStore::SlotOf(const Mesh& mesh) {
  mesh._slot = FindSlot(_meshes, &MeshCopy::mesh, mesh, mesh._slot);
  MeshCopy& copy = _meshes[mesh._slot];
  if (copy.version != mesh._version) Upload(copy, mesh);
  return mesh._slot;
}

int GpuStore::SlotOf(const Texture* texture) {
  if (!texture || texture->Width() == 0) return 0;
  texture->_slot = FindSlot(_textures, &TextureCopy::texture, *texture, texture->_slot);
  TextureCopy& copy = _textures[texture->_slot];
  if (copy.version != texture->_version) Upload(copy, *texture);
  return texture->_slot;
}

void GpuStore::Upload(MeshCopy& copy, const Mesh& mesh) {
  if (!copy.array) {
    glGenVertexArrays(1, &copy.array);
    glGenBuffers(1, &copy.vertices);
    glGenBuffers(1, &copy.indices);
  }
  copy.version = mesh._version;
  glBindVertexArray(copy.array);
  glBindBuffer(GL_ARRAY_BUFFER, copy.vertices);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh._vertices.size() * sizeof(Vertex)), mesh._vertices.data(),
               GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh._indices.size() * sizeof(uint32_t)),
               mesh._indices.data(), GL_STATIC_DRAW);
  Attribute(0, 3, GL_FLOAT, false, offsetof(Vertex, position));
  Attribute(1, 3, GL_FLOAT, false, offsetof(Vertex, normal));
  Attribute(2, 2, GL_FLOAT, false, offsetof(Vertex, uv));
  Attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, colour));
  Attribute(4, 2, GL_UNSIGNED_BYTE, true, offsetof(Vertex, glow));
}

void GpuStore::Upload(TextureCopy& copy, const Texture& texture) {
  if (!copy.name) glGenTextures(1, &copy.name);
  copy.version = texture._version;
  const Picture& picture = texture._picture;
  glBindTexture(GL_TEXTURE_2D, copy.name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               picture.pixels.data());
  glGenerateMipmap(GL_TEXTURE_2D);
  const GLint wrap = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, texture.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
}

void GpuStore::Bind(int texture, int unit) const {
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(GL_TEXTURE_2D, _textures[texture].name);
}

void GpuStore::BindMesh(int mesh) const { glBindVertexArray(_meshes[mesh].array); }

void GpuStore::DropGone() {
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
