/*
 * Checks which values a structural property set accepts, how it compares, and how it is stored
 * under current and old member names. Type and behavior are checked by setters only while a debug
 * mode is on, so tests switch it as they need; ranges and names are checked without it. Most tests
 * run over tables that pair a setter with its message or its stored member, and a new property
 * needs a row in the matching table.
 */
#include "GraphUtil/Materials/MaterialAssetMap.h"
#include "GraphUtil/Materials/StructuralPropertySet.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"

namespace {

using Set = StructuralPropertySet;
class StructuralSetTest : public HostTest {};

// Binds a value to a setter, so that setters of different types fit into one std::function. The
// value is held by copy. V must be given where the literal has another type than the parameter, as
// with 1 for a double, because deduction from both arguments would conflict.
template<class V> auto setting(void (Set::*setter)(V), V value) {
  return [=](Set& set) { (set.*setter)(value); };
}

}

TEST_F(StructuralSetTest, RefusesWhatTheMaterialDoesntHave) {
  struct Case {
    std::function<void(Set&)> set;
    // One type the setter accepts and one it refuses while validation is on.
    StructuralMaterialType::Enum allowed, refused;
    std::string message;
  };
  using Type = StructuralMaterialType;
  // Put around the name of the required kind, this gives for wood "state: the material type must
  // be wood to set this property."
  std::string const kinds = "state: the material type must be ", end = " to set this property.";
  // Kinds are taken strictly: precast concrete is refused where concrete is required. Yield stress
  // and tensile strength accept two types, and their rows try one each, generic and steel.
  // Behavior is the reverse case, open to steel and closed to wood, and its integer setter follows
  // the same rule.
  Case const cases[] = {
      {setting<double>(&Set::setWoodBendingStrength, 1), Type::Wood, Type::Steel, kinds + "wood" + end},
      {setting<double>(&Set::setWoodParallelCompressionStrength, 1), Type::Wood, Type::Steel, kinds + "wood" + end},
      {setting<double>(&Set::setWoodPerpendicularCompressionStrength, 1), Type::Wood, Type::Steel,
       kinds + "wood" + end},
      {setting<double>(&Set::setWoodParallelShearStrength, 1), Type::Wood, Type::Steel, kinds + "wood" + end},
      {setting<double>(&Set::setWoodPerpendicularShearStrength, 1), Type::Wood, Type::Steel, kinds + "wood" + end},
      {setting<AString>(&Set::setWoodGrade, "C24"), Type::Wood, Type::Generic, kinds + "wood" + end},
      {setting<AString>(&Set::setWoodSpecies, "Spruce"), Type::Wood, Type::Concrete, kinds + "wood" + end},
      {setting<double>(&Set::setConcreteCompression, 1), Type::Concrete, Type::PrecastConcrete,
       kinds + "concrete" + end},
      {setting<double>(&Set::setConcreteBendingReinforcement, 1), Type::Concrete, Type::Wood, kinds + "concrete" + end},
      {setting<double>(&Set::setConcreteShearReinforcement, 1), Type::Concrete, Type::Wood, kinds + "concrete" + end},
      {setting<double>(&Set::setConcreteShearStrengthReduction, 1), Type::Concrete, Type::Wood,
       kinds + "concrete" + end},
      {setting<double>(&Set::setSteelReductionFactor, 1), Type::Steel, Type::Generic, kinds + "steel" + end},
      {setting<double>(&Set::setSteelResistanceCalculationStrength, 1), Type::Steel, Type::Aluminum,
       kinds + "steel" + end},
      {setting<double>(&Set::setMinimumYieldStress, 1), Type::Generic, Type::Wood, kinds + "steel or generic" + end},
      {setting<double>(&Set::setMinimumTensileStrength, 1), Type::Steel, Type::Wood, kinds + "steel or generic" + end},
      {setting(&Set::setBehavior, StructuralBehavior::TransverseIsotropic), Type::Steel, Type::Wood,
       "state: the material type is wood."},
      {setting(&Set::setBehaviorInt, 2), Type::Steel, Type::Wood, "state: the material type is wood."},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    // Both begin with the same type, so any difference found later comes from the setter.
    Set set(c.refused), before(c.refused);
    DebugModes::EnableStructuralPropertySetValidation.set(true);
    EXPECT_EQ(thrownBy([&] { c.set(set); }), c.message);
    // The check must come before the write: a refused call leaves the set as it was.
    EXPECT_TRUE(gfx::sameMembers(set, before));
    Set good(c.allowed);
    EXPECT_EQ(thrownBy([&] { c.set(good); }), "");
    // The value must really arrive. A setter that did nothing would pass the check for an empty
    // message alone.
    EXPECT_FALSE(gfx::sameMembers(good, Set(c.allowed)));
    // With validation off the same setter takes the value in spite of the wrong type. This works
    // on the set that was refused above, which is still equal to before at this point.
    DebugModes::EnableStructuralPropertySetValidation.set(false);
    EXPECT_EQ(thrownBy([&] { c.set(set); }), "");
    EXPECT_FALSE(gfx::sameMembers(set, before));
  }
}

TEST_F(StructuralSetTest, HasSeparateAxesOnlyWhenTheMaterialHas) {
  XYZ const moduli(1, 2, 3);
  Set steel(StructuralMaterialType::Steel), wood(StructuralMaterialType::Wood);
  DebugModes::EnableStructuralPropertySetValidation.set(true);
  // There are two reasons to refuse a vector. Wood is refused for its type, steel only as long as
  // its behavior is isotropic, so the same call passes after setBehavior.
  EXPECT_EQ(thrownBy([&] { wood.setYoungModulus(moduli); }), "state: the material type is wood.");
  EXPECT_EQ(thrownBy([&] { steel.setShearModulus(moduli); }), "state: the behavior is isotropic.");
  steel.setBehavior(StructuralBehavior::Orthotropic);
  steel.setShearModulus(moduli);
  EXPECT_EQ(steel.getShearModulus(), moduli);
  // A single number fills all three axes, and the setter with a digit then replaces one: (2.5,
  // 2.5, 2.5) becomes (2.5, 1, 2.5). Neither is refused for wood, although validation is on.
  wood.setYoungModulus(2.5);
  wood.setYoungModulus2(1);
  EXPECT_EQ(wood.getYoungModulus(), XYZ(2.5, 1, 2.5));
  // The axes not set keep their initial 0.
  wood.setThermalExpCoeff3(4);
  EXPECT_EQ(wood.getThermalExpansionCoefficient(), XYZ(0, 0, 4));
}

TEST_F(StructuralSetTest, ChecksValuesAlways) {
  Set set;
  // The casts produce numbers outside the enums, as a caller passing plain integers might. The
  // constructor checks its argument as the setter does, but names the parameter differently in the
  // message.
  EXPECT_EQ(thrownBy([&] { Set(StructuralMaterialType::Enum(8)); }),
            "range materialType: Please refer to StructuralMaterialType.");
  EXPECT_EQ(thrownBy([&] { set.setMaterialType(StructuralMaterialType::Enum(8)); }),
            "range structuralMaterialType: Please refer to StructuralMaterialType.");
  EXPECT_EQ(thrownBy([&] { set.setOldMaterialType(MaterialType(5)); }),
            "range materialType: Please refer to MaterialType.");
  EXPECT_EQ(thrownBy([&] { set.setBehavior(StructuralBehavior::Enum(3)); }),
            "range behavior2: Please refer to StructuralBehavior.");
  EXPECT_EQ(thrownBy([&] { set.setBehaviorInt(-1); }), "range behaviorInt: Only 0, 1, and 2 are valid input values");
  EXPECT_EQ(thrownBy([&] { set.setUnitWeight(-1); }),
            "range unitWeight: The given value for unitWeight must be non-negative.");
  EXPECT_EQ(thrownBy([&] { set.setName(""); }), "argument name: name is an empty string.");
  EXPECT_EQ(thrownBy([&] { set.setName("a:b"); }), "argument name: name cannot include prohibited characters.");
  // None of the refused calls may leave a trace, so the set still equals a new one.
  EXPECT_TRUE(gfx::sameMembers(set, Set()));

  // Indexed by the number of the old type, so the order must follow MaterialType from mtUnassigned
  // to mtWood. The loop relies on these numbers being consecutive from 0.
  StructuralMaterialType::Enum const types[] = {StructuralMaterialType::Undefined, StructuralMaterialType::Concrete,
                                                StructuralMaterialType::Steel, StructuralMaterialType::Generic,
                                                StructuralMaterialType::Wood};
  for (int old = mtUnassigned; old <= mtWood; ++old) {
    set.setOldMaterialType(MaterialType(old));
    EXPECT_EQ(set.getMaterialType(), types[old]);
  }
}

TEST_F(StructuralSetTest, EqualsAllButTheSubClass) {
  Set set(StructuralMaterialType::Wood);
  set.setName("Oak");
  set.setSubClass("Hardwood");
  set.setWoodBendingStrength(30);
  Owner<Set> copy = set.clone();
  EXPECT_TRUE(gfx::sameMembers(set, *copy));
  copy->setSubClass("Other");
  // Numbers are compared with a tolerance: 30 and 30 + 1e-12 are equal.
  copy->setWoodBendingStrength(30 + 1e-12);
  EXPECT_TRUE(set.equals(*copy));
  // Unlike the class of a material, the name is compared by case.
  copy->setName("oak");
  EXPECT_FALSE(set.equals(*copy));
  // Starts again from an equal copy; the changed name would otherwise hide whether the shear
  // modulus counts. One differing axis is enough.
  copy = set.clone();
  copy->setShearModulus3(1);
  EXPECT_FALSE(set.equals(*copy));
}

TEST_F(StructuralSetTest, KeepsItsDataInModels) {
  // Each row joins the stored member with its setter and getter. The names are part of the format
  // of saved models, so renaming a member in the class must not change them here.
  struct {
    char const* name;
    void (Set::*set)(double);
    double (Set::*get)() const;
  } const numbers[] = {
      {"m_bending", &Set::setWoodBendingStrength, &Set::getWoodBendingStrength},
      {"m_bendingReinforcement", &Set::setConcreteBendingReinforcement, &Set::getConcreteBendingReinforcement},
      {"m_compressionParallel", &Set::setWoodParallelCompressionStrength, &Set::getWoodParallelCompressionStrength},
      {"m_compressionPerpendicular", &Set::setWoodPerpendicularCompressionStrength,
       &Set::getWoodPerpendicularCompressionStrength},
      {"m_concreteCompression", &Set::setConcreteCompression, &Set::getConcreteCompression},
      {"m_dampingRatio", &Set::setDampingRatio, &Set::getDampingRatio},
      {"m_minimumTensileStrength", &Set::setMinimumTensileStrength, &Set::getMinimumTensileStrength},
      {"m_minimumYieldStress", &Set::setMinimumYieldStress, &Set::getMinimumYieldStress},
      {"m_reductionFactor", &Set::setSteelReductionFactor, &Set::getSteelReductionFactor},
      {"m_resistanceCalcStrength", &Set::setSteelResistanceCalculationStrength,
       &Set::getSteelResistanceCalculationStrength},
      {"m_shearParallel", &Set::setWoodParallelShearStrength, &Set::getWoodParallelShearStrength},
      {"m_shearPerpendicular", &Set::setWoodPerpendicularShearStrength, &Set::getWoodPerpendicularShearStrength},
      {"m_shearReinforcement", &Set::setConcreteShearReinforcement, &Set::getConcreteShearReinforcement},
      {"m_shearStrengthReduction", &Set::setConcreteShearStrengthReduction, &Set::getConcreteShearStrengthReduction},
      {"m_unitWeight", &Set::setUnitWeight, &Set::getUnitWeight},
  };
  struct {
    char const* name;
    void (Set::*set)(XYZ);
    XYZ (Set::*get)() const;
  } const vectors[] = {
      {"m_poissonModulus", &Set::setPoissonModulus, &Set::getPoissonModulus},
      {"m_shearModulus", &Set::setShearModulus, &Set::getShearModulus},
      {"m_thermalExpansionCoefficient", &Set::setThermalExpansionCoefficient, &Set::getThermalExpansionCoefficient},
      {"m_youngModulus", &Set::setYoungModulus, &Set::getYoungModulus},
  };
  struct {
    char const* name;
    void (Set::*set)(AString);
    AString (Set::*get)() const;
  } const texts[] = {{"m_grade", &Set::setWoodGrade, &Set::getWoodGrade},
                     {"m_name", &Set::setName, &Set::getName},
                     {"m_species", &Set::setWoodSpecies, &Set::getWoodSpecies},
                     {"m_subClass", &Set::setSubClass, &Set::getSubClass}};
  // Aluminum is given values for wood, concrete and steel alike, which works only while validation
  // is off.
  Set set(StructuralMaterialType::Aluminum);
  set.setBehavior(StructuralBehavior::TransverseIsotropic);
  set.setLightweight(true);
  // Every member gets a value of its own, so that two mixed-up members show. The 15 numbers get 1
  // to 15 and the four vectors go on from 16, the first being (16, 0, -16). The differing signs
  // also reveal swapped axes.
  double value = 0;
  for (auto const& number : numbers) (set.*number.set)(++value);
  for (auto const& vector : vectors) {
    ++value;
    (set.*vector.set)(XYZ(value, 0, -value));
  }
  // Each text is the name of its own member, which makes it unique and also passes the check for
  // prohibited characters in setName.
  for (auto const& text : texts) (set.*text.set)(text.name);

  gfx::StoredData data = gfx::storeObject(set);
  gfx::StoredPart const& part = data.part("PhysicalParamSet");
  Owner<Set> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  // Looks at the stored member as well as the getter. If writing and reading both used a wrong
  // name, the round trip alone would succeed, yet existing models could no longer be read. The
  // decay removes const and the reference from the expected type, leaving the plain type that get
  // needs.
  auto const expectKept = [&](auto const& member, auto const& expected) {
    EXPECT_EQ(part.get<std::decay_t<decltype(expected)>>(member.name), expected) << member.name;
    EXPECT_EQ((*read.*member.get)(), expected) << member.name;
  };
  // Counts again from the start. The loops must run in the same order and with the same steps as
  // those that set the values.
  value = 0;
  for (auto const& number : numbers) expectKept(number, ++value);
  for (auto const& vector : vectors) {
    ++value;
    expectKept(vector, XYZ(value, 0, -value));
  }
  for (auto const& text : texts) expectKept(text, AString(text.name));
  // Enums are stored as plain integers, so their numbers must stay as they are.
  EXPECT_EQ(part.get<int>("m_structuralMaterialType"), StructuralMaterialType::Aluminum);
  EXPECT_EQ(part.get<int>("m_behavior2"), StructuralBehavior::TransverseIsotropic);
  EXPECT_TRUE(part.get<bool>("m_lightweight"));
  EXPECT_EQ(read->getMaterialType(), StructuralMaterialType::Aluminum);
  EXPECT_EQ(read->getBehavior(), StructuralBehavior::TransverseIsotropic);
  EXPECT_TRUE(read->getLightweight());
}

TEST_F(StructuralSetTest, ReadsOldMembers) {
  EXPECT_STREQ(Set::hasPersistentName(), "PhysicalParamSet");
  // A class that isn't stored under a name of its own answers null.
  EXPECT_EQ(MaterialAssetMap::hasPersistentName(), nullptr);
  gfx::StoredData data = gfx::storeObject(Set());
  gfx::StoredPart& part = data.part("PhysicalParamSet");
  part.version = 1;
  // The current members are taken out, so that what is read can only come from the old ones set
  // below.
  for (char const* name : {"m_structuralMaterialType", "m_behavior2", "m_lightweight", "m_youngModulus"})
    part.remove(name);
  part.set("m_materialType", mtWood);
  part.set("m_behavior", 1);
  // An integer whose name differs from the current member by one capital letter; 7 is read as
  // true.
  part.set("m_lightWeight", 7);
  // The second axis is missing and reads as 0, giving (2, 0, 3).
  part.set("m_youngModulus1", 2.0);
  part.set("m_youngModulus3", 3.0);
  part.set("m_thermalExpCoeff2", 4.0);
  Owner<Set> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(read->getMaterialType(), StructuralMaterialType::Wood);
  EXPECT_EQ(read->getBehavior(), StructuralBehavior::Orthotropic);
  EXPECT_TRUE(read->getLightweight());
  EXPECT_EQ(read->getYoungModulus(), XYZ(2, 0, 3));
  EXPECT_EQ(read->getThermalExpansionCoefficient(), XYZ(0, 4, 0));

  // Numbers that the enums don't know must not make reading fail: they are reported and replaced
  // by Undefined and Isotropic.
  part.set("m_materialType", MaterialType(9));
  part.set("m_behavior", 3);
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(read->getMaterialType(), StructuralMaterialType::Undefined);
  EXPECT_EQ(read->getBehavior(), StructuralBehavior::Isotropic);
  // Taken once and kept, since both messages are looked for in the same text.
  std::string const reports = host.takeReports();
  EXPECT_NE(reports.find("Unknown material type 9"), std::string::npos) << reports;
  EXPECT_NE(reports.find("Unknown structural behavior 3"), std::string::npos) << reports;
}
