/*
 * Brackets drawing on a borrowed context, which must outlive the renderer.
 */
#include "GraphUtil/Display/AmbrelInterface.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"

AmbrelRendererImpl::AmbrelRendererImpl(GContextZBuffer* context) : m_context(context) { context->drawBegin(); }
AmbrelRendererImpl::~AmbrelRendererImpl() { m_context->drawEnd(); }
