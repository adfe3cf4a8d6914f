/*
 * Compares structural property sets, decides which properties suit which material, and takes over
 * values from older forms. The predicates all go through isUnchecked, directly or through another
 * one, so they say yes to everything while validation is off. Old types and behaviours arrive as
 * another enumeration or a plain integer and end up in the two current members.
 */
#include "GraphUtil/Materials/StructuralPropertySet.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/Vec.h"

bool StructuralPropertySet::equals(StructuralPropertySet const& other) const {
  // Folds over pointers to members, so one list serves both objects. Because of the tolerance, a
  // equal to b and b equal to c doesn't prove a equal to c.
  auto const areAlmostEqual = [&](auto... members) { return (almostEqual(this->*members, other.*members) && ...); };
  auto const areEqual = [&](auto... members) { return ((this->*members == other.*members) && ...); };
  using Set = StructuralPropertySet;
  // Every member except m_subClass has to be in one of the two lists, or sets that differ only in
  // it would pass as equal. When an exact comparison fails, && skips the numbers.
  return areEqual(&Set::m_name, &Set::m_behavior2, &Set::m_lightweight, &Set::m_structuralMaterialType, &Set::m_species,
                  &Set::m_grade) &&
         areAlmostEqual(&Set::m_youngModulus, &Set::m_poissonModulus, &Set::m_shearModulus, &Set::m_unitWeight,
                        &Set::m_thermalExpansionCoefficient, &Set::m_dampingRatio, &Set::m_concreteCompression,
                        &Set::m_bendingReinforcement, &Set::m_shearReinforcement, &Set::m_shearStrengthReduction,
                        &Set::m_minimumYieldStress, &Set::m_minimumTensileStrength, &Set::m_reductionFactor,
                        &Set::m_resistanceCalcStrength, &Set::m_bending, &Set::m_compressionParallel,
                        &Set::m_compressionPerpendicular, &Set::m_shearParallel, &Set::m_shearPerpendicular);
}

// --- What applies to which materials

namespace {
bool isUnchecked() { return !DebugModes::EnableStructuralPropertySetValidation.isOn(); }
}

bool StructuralPropertySet::isMaterialTypeSteel_() const {
  return isUnchecked() || m_structuralMaterialType == StructuralMaterialType::Steel;
}
bool StructuralPropertySet::isMaterialTypeConcrete_() const {
  return isUnchecked() || m_structuralMaterialType == StructuralMaterialType::Concrete;
}
bool StructuralPropertySet::isMaterialTypeWood_() const {
  return isUnchecked() || m_structuralMaterialType == StructuralMaterialType::Wood;
}
// Not the opposite of isMaterialTypeWood_: with validation off both are true.
bool StructuralPropertySet::isMaterialTypeNotWood_() const {
  return isUnchecked() || m_structuralMaterialType != StructuralMaterialType::Wood;
}
// Needs no isUnchecked of its own, since isMaterialTypeSteel_ already has it.
bool StructuralPropertySet::isMaterialTypeSteelOrGeneric_() const {
  return isMaterialTypeSteel_() || m_structuralMaterialType == StructuralMaterialType::Generic;
}
bool StructuralPropertySet::isBehaviorNotIsotropic_() const {
  return isUnchecked() || m_behavior2 != StructuralBehavior::Isotropic;
}

// --- Older forms

StructuralBehavior::Enum StructuralBehaviorUtilities::structuralBehaviorFromInt(int behaviorInt) {
  // The cast below checks nothing, so the range is tested first: 2 passes, while -1 and 3 throw.
  if (behaviorInt < 0 || behaviorInt > 2)
    throw ArgumentOutOfRangeException(FUNCTION_ID, "behaviorInt", "Only 0, 1, and 2 are valid input values");
  return StructuralBehavior::Enum(behaviorInt);
}
void StructuralPropertySet::setBehaviorInt_(int behavior) {
  setBehavior(StructuralBehaviorUtilities::structuralBehaviorFromInt(behavior));
}

void StructuralPropertySet::setOldMaterialType_(MaterialType materialType) {
  m_structuralMaterialType = materialType == mtConcrete  ? StructuralMaterialType::Concrete
                             : materialType == mtSteel   ? StructuralMaterialType::Steel
                             : materialType == mtGeneric ? StructuralMaterialType::Generic
                             : materialType == mtWood    ? StructuralMaterialType::Wood
                                                         : StructuralMaterialType::Undefined;
}

// One odd value must not keep a whole model from being read.
void StructuralPropertySet::upgrade_m_materialType_(MaterialType const& type, ClassUpgradeContext const&) {
  // A value without a name leaves the type as it was, which is Undefined in a new set.
  if (Enum::getNameAsConstChar(type)) setOldMaterialType_(type);
  else dbgWarn(5, "GraphUtil/StructuralPropertySet", "Unknown material type %d in an old model", type);
}
void StructuralPropertySet::upgrade_m_behavior_(int const& behavior, ClassUpgradeContext const&) {
  // Tested by name and not with structuralBehaviorFromInt, which would throw and stop the reading.
  if (Enum::getNameAsConstChar(StructuralBehavior::Enum(behavior))) m_behavior2 = StructuralBehavior::Enum(behavior);
  else dbgWarn(5, "GraphUtil/StructuralPropertySet", "Unknown structural behavior %d in an old model", behavior);
}
