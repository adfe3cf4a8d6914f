/*
 * Holds the structural values of one material as an object that can be copied, compared and
 * stored. Values for steel, concrete and wood sit side by side whatever the material is;
 * m_structuralMaterialType and m_behavior2 tell which of them apply. The private predicates judge
 * by these two members, so under validation they should be set before the rest. Old models give
 * both in other forms, which the upgrade methods turn into the current members.
 */
#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/XYZ.h"

class ClassUpgradeContext;

// How strong, stiff and heavy a material is, for structural analysis. Under the debug mode
// EnableStructuralPropertySetValidation, setters throw InapplicableDataException for what the kind of material doesn't
// have.
class StructuralPropertySet {
public:
  DECLARE_VALUE_CLASS(StructuralPropertySet);
  CLASS_ALLOCATION;
  StructuralPropertySet() = default;
  explicit StructuralPropertySet(StructuralMaterialType::Enum materialType);
  // A full copy, sub-class included, which the caller owns.
  Owner<StructuralPropertySet> clone() const { return Owner(new StructuralPropertySet(*this)); }
  bool equals(StructuralPropertySet const& other) const;  // numbers almost; the sub-class doesn't count

  AString getName() const { return m_name; }
  void setName(AString name);  // neither empty nor with characters that file names can't have
  AString getSubClass() const { return m_subClass; }
  void setSubClass(AString subClass) { m_subClass = std::move(subClass); }
  StructuralMaterialType::Enum getMaterialType() const { return m_structuralMaterialType; }
  // Under validation, set this before values that belong to one kind: Undefined, the default,
  // counts as neither steel, concrete, wood nor generic, though it does pass as not wood.
  void setMaterialType(StructuralMaterialType::Enum structuralMaterialType);
  void setOldMaterialType(MaterialType materialType);  // as old models know it
  StructuralBehavior::Enum getBehavior() const { return m_behavior2; }
  void setBehavior(StructuralBehavior::Enum behavior2);
  void setBehaviorInt(int behavior);
  bool getLightweight() const { return m_lightweight; }
  void setLightweight(bool on) { m_lightweight = on; }
  // 0 is off; anything else, negative numbers too, is on.
  void setLightweightInt(int on) { m_lightweight = on != 0; }
  double getUnitWeight() const { return m_unitWeight; }
  void setUnitWeight(double unitWeight);  // not below 0
  double getDampingRatio() const { return m_dampingRatio; }
  void setDampingRatio(double ratio) { m_dampingRatio = ratio; }

  // One value for each axis, and a setter for three equal ones. Different ones together are neither for wood nor for
  // isotropic materials.
#define PER_AXIS(Name, Axis, member)                                  \
  XYZ get##Name() const { return member; }                            \
  void set##Name(XYZ values);                                         \
  void set##Name(double value) { member = XYZ(value, value, value); } \
  double get##Axis##1() const { return member.x; }                    \
  double get##Axis##2() const { return member.y; }                    \
  double get##Axis##3() const { return member.z; }                    \
  void set##Axis##1(double value) { member.x = value; }               \
  void set##Axis##2(double value) { member.y = value; }               \
  void set##Axis##3(double value) { member.z = value; }
  // Makes getYoungModulus, two forms of setYoungModulus, and a getter and a setter for each of
  // YoungModulus1 to YoungModulus3. setYoungModulus(5.0) stores (5, 5, 5), and
  // setYoungModulus2(7.0) after it gives (5, 7, 5). Setters that take one number write straight to
  // the member without looking at the material. The second argument names the single axes, hence
  // getThermalExpCoeff1 further down.
  PER_AXIS(YoungModulus, YoungModulus, m_youngModulus)
  PER_AXIS(PoissonModulus, PoissonModulus, m_poissonModulus)
  PER_AXIS(ShearModulus, ShearModulus, m_shearModulus)
  PER_AXIS(ThermalExpansionCoefficient, ThermalExpCoeff, m_thermalExpansionCoefficient)
#undef PER_AXIS

  // Steel and generic materials
  double getMinimumYieldStress() const { return m_minimumYieldStress; }
  void setMinimumYieldStress(double stress);
  double getMinimumTensileStrength() const { return m_minimumTensileStrength; }
  void setMinimumTensileStrength(double strength);

  // Steel
  double getSteelReductionFactor() const { return m_reductionFactor; }
  void setSteelReductionFactor(double factor);
  double getSteelResistanceCalculationStrength() const { return m_resistanceCalcStrength; }
  void setSteelResistanceCalculationStrength(double strength);

  // Concrete, but not precast
  double getConcreteCompression() const { return m_concreteCompression; }
  void setConcreteCompression(double compression);
  double getConcreteBendingReinforcement() const { return m_bendingReinforcement; }
  void setConcreteBendingReinforcement(double reinforcement);
  double getConcreteShearReinforcement() const { return m_shearReinforcement; }
  void setConcreteShearReinforcement(double reinforcement);
  double getConcreteShearStrengthReduction() const { return m_shearStrengthReduction; }
  void setConcreteShearStrengthReduction(double reduction);

  // Wood; parallel and perpendicular to its grain
  AString getWoodSpecies() const { return m_species; }
  void setWoodSpecies(AString species);
  AString getWoodGrade() const { return m_grade; }
  void setWoodGrade(AString grade);
  double getWoodBendingStrength() const { return m_bending; }
  void setWoodBendingStrength(double strength);
  double getWoodParallelCompressionStrength() const { return m_compressionParallel; }
  void setWoodParallelCompressionStrength(double strength);
  double getWoodPerpendicularCompressionStrength() const { return m_compressionPerpendicular; }
  void setWoodPerpendicularCompressionStrength(double strength);
  double getWoodParallelShearStrength() const { return m_shearParallel; }
  void setWoodParallelShearStrength(double strength);
  double getWoodPerpendicularShearStrength() const { return m_shearPerpendicular; }
  void setWoodPerpendicularShearStrength(double strength);

private:
  friend class Material;  // old ones held these members themselves
  // While validation is off, this and the five predicates below are true for every material. They
  // can tell whether a value is allowed, but not what the material is; getMaterialType does that.
  bool isMaterialTypeSteel_() const;
  bool isMaterialTypeConcrete_() const;
  bool isMaterialTypeWood_() const;
  bool isMaterialTypeNotWood_() const;
  bool isMaterialTypeSteelOrGeneric_() const;
  bool isBehaviorNotIsotropic_() const;
  // Doesn't ask whether the value has a name, as the upgrade does: whatever it has no match for
  // becomes Undefined.
  void setOldMaterialType_(MaterialType materialType);
  // Throws for integers outside 0 to 2, where upgrade_m_behavior_ only warns.
  void setBehaviorInt_(int behavior);
  // This and the next take values of m_materialType and m_behavior, which old models have and this
  // class no longer has.
  void upgrade_m_materialType_(MaterialType const& type, ClassUpgradeContext const& context);
  void upgrade_m_behavior_(int const& behavior, ClassUpgradeContext const& context);

  // m_species and m_grade are for wood; the name and sub-class are for any kind.
  AString m_grade, m_name, m_species, m_subClass;
  // For wood, despite the general name, while m_bendingReinforcement is for concrete.
  double m_bending = 0;
  double m_bendingReinforcement = 0;
  // Wood's strengths along and across the grain; concrete has m_concreteCompression.
  double m_compressionParallel = 0;
  double m_compressionPerpendicular = 0;
  double m_concreteCompression = 0;
  double m_dampingRatio = 0;
  // This and the yield stress serve steel and generic materials.
  double m_minimumTensileStrength = 0;
  double m_minimumYieldStress = 0;
  // x, y and z hold axes 1, 2 and 3, as in the other XYZ members.
  XYZ m_poissonModulus;
  // This and the next are for steel.
  double m_reductionFactor = 0;
  double m_resistanceCalcStrength = 0;
  XYZ m_shearModulus;
  // The two shear strengths are wood's; the two shear members after them are concrete's.
  double m_shearParallel = 0;
  double m_shearPerpendicular = 0;
  double m_shearReinforcement = 0;
  double m_shearStrengthReduction = 0;
  XYZ m_thermalExpansionCoefficient;
  double m_unitWeight = 0;
  XYZ m_youngModulus;
  StructuralBehavior::Enum m_behavior2 = StructuralBehavior::Isotropic;
  StructuralMaterialType::Enum m_structuralMaterialType = StructuralMaterialType::Undefined;
  bool m_lightweight = false;
};

class StructuralBehaviorUtilities {
public:
  static StructuralBehavior::Enum structuralBehaviorFromInt(int behaviorInt);  // others than 0, 1 and 2 throw
};
