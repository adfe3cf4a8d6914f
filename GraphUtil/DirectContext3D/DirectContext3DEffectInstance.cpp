/*
 * Has the backend of the running rendering make vertex formats and effect instances, and hands
 * questions about them on to what it made. The other methods use m_impl untested, so constructor_
 * must have succeeded first.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DEffectInstance.h"
#include "GraphUtil/DirectContext3D/DirectContext3DImpl.h"

void DirectContext3DVertexFormat::constructor_(DirectContext3DVertexFormatBits::Enum vertexFormatBits) {
  DirectContext3DImpl* const backend = DirectContext3DImpl::getDirectContext3DImpl();
  // A null answer becomes an InvalidOperationException that names this function, so m_impl isn't
  // set to null here.
  m_impl = gfx::shareBackendObject(backend->createVertexFormat(vertexFormatBits), FUNCTION_ID);
}
bool DirectContext3DVertexFormat::isValid_() const { return m_impl->isValid(); }

void DirectContext3DEffectInstance::constructor_(DirectContext3DVertexFormatBits::Enum vertexFormatBits) {
  DirectContext3DImpl* const backend = DirectContext3DImpl::getDirectContext3DImpl();
  m_impl = gfx::shareBackendObject(backend->createEffectInstance(vertexFormatBits), FUNCTION_ID);
}
bool DirectContext3DEffectInstance::isValid_() const { return m_impl->isValid(); }
bool DirectContext3DEffectInstance::matchesFormat_(DirectContext3DVertexFormat const* vertexFormat) const {
  return m_impl->matchesFormat(vertexFormat->getImpl());
}
