#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"

class ImageInfoBase;
struct Trf;

// Shows a raster image. The info object knows which, and where. In depth it only shows in elements that are marked as
// details (setDetail).
class GImage : public GNode {
public:
  DECLARE_GNODE_CLASS(GImage);
  explicit GImage(ImageInfoBase const* info);  // keeps a clone
  ~GImage() override;
  Owner<GImage> copy() const;  // without tag, style and flags
  void transform(Trf const& trf);
  bool hasImageInfo() const { return bool(m_imageInfo); }  // false: it couldn't be read, there is nothing to show
  ImageInfoBase const& getImageInfo() const { return *m_imageInfo; }  // only where there is one
  ImageInfoBase& getImageInfoForWrite() { return *m_imageInfo; }
protected:
  GImage();
private:
  Owner<ImageInfoBase> m_imageInfo;
};
