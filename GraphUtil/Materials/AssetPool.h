#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/services/RenderingAsset.h"

// A pick finds its decal, and so does every pick that goes on from there.
using DecalsByPick = crs::Map<Pick, RefPtr<RenderingAssetHolder>, CompPickLoose<1>>;

// The decals that an application puts on single faces: by document, and by the pick that names the face. Fill it before
// drawing; draws on other threads read it. Copies share the decals.
//   pool[document][facePick] = new RenderingAssetHolder(std::move(poster));
class AssetPool : public crs::Map<ADocument const*, DecalsByPick> {};
