#include "common/Elements.h"

#include "platform/Text.h"

#include <algorithm>
#include <iterator>

static constexpr TElementInfo ELEMENTS[] = {
    {1, "H", "Hydrogenium"},    {2, "He", "Helium"},       {3, "Li", "Lithium"},       {4, "Be", "Beryllium"},
    {5, "B", "Borum"},          {6, "C", "Carboneum"},     {7, "N", "Nitrogenium"},    {8, "O", "Oxygenium"},
    {9, "F", "Fluorum"},        {10, "Ne", "Neon"},        {11, "Na", "Natrium"},      {12, "Mg", "Magnesium"},
    {13, "Al", "Aluminium"},    {14, "Si", "Silicium"},    {15, "P", "Phosphorus"},    {16, "S", "Sulfur"},
    {17, "Cl", "Chlorum"},      {18, "Ar", "Argon"},       {19, "K", "Kalium"},        {20, "Ca", "Calcium"},
    {21, "Sc", "Scandium"},     {22, "Ti", "Titanium"},    {23, "V", "Vanadium"},      {24, "Cr", "Chromium"},
    {25, "Mn", "Manganum"},     {26, "Fe", "Ferrum"},      {27, "Co", "Cobaltum"},     {28, "Ni", "Niccolum"},
    {29, "Cu", "Cuprum"},       {30, "Zn", "Zincum"},      {31, "Ga", "Gallium"},      {32, "Ge", "Germanium"},
    {33, "As", "Arsenicum"},    {34, "Se", "Selenium"},    {35, "Br", "Bromum"},       {36, "Kr", "Krypton"},
    {37, "Rb", "Rubidium"},     {38, "Sr", "Strontium"},   {39, "Y", "Yttrium"},       {40, "Zr", "Zirconium"},
    {41, "Nb", "Niobium"},      {42, "Mo", "Molybdaenum"}, {43, "Tc", "Technetium"},   {44, "Ru", "Ruthenium"},
    {45, "Rh", "Rhodium"},      {46, "Pd", "Palladium"},   {47, "Ag", "Argentum"},     {48, "Cd", "Cadmium"},
    {49, "In", "Indium"},       {50, "Sn", "Stannum"},     {51, "Sb", "Stibium"},      {52, "Te", "Tellurium"},
    {53, "I", "Jodum"},         {54, "Xe", "Xenon"},       {55, "Cs", "Caesium"},      {56, "Ba", "Barium"},
    {57, "La", "Lanthanum"},    {58, "Ce", "Cerium"},      {59, "Pr", "Praseodymium"}, {60, "Nd", "Neodymium"},
    {61, "Pm", "Promethium"},   {62, "Sm", "Samarium"},    {63, "Eu", "Europium"},     {64, "Gd", "Gadolinium"},
    {65, "Tb", "Terbium"},      {66, "Dy", "Dysprosium"},  {67, "Ho", "Holmium"},      {68, "Er", "Erbium"},
    {69, "Tm", "Thulium"},      {70, "Yb", "Ytterbium"},   {71, "Lu", "Lutetium"},     {72, "Hf", "Hafnium"},
    {73, "Ta", "Tantalum"},     {74, "W", "Wolfram"},      {75, "Re", "Rhenium"},      {76, "Os", "Osmium"},
    {77, "Ir", "Iridium"},      {78, "Pt", "Platinum"},    {79, "Au", "Aurum"},        {80, "Hg", "Hydrargyrum"},
    {81, "Tl", "Thallium"},     {82, "Pb", "Plumbum"},     {83, "Bi", "Bismuthum"},    {84, "Po", "Polonium"},
    {85, "At", "Astatium"},     {86, "Rn", "Radon"},       {87, "Fr", "Francium"},     {88, "Ra", "Radium"},
    {89, "Ac", "Actinium"},     {90, "Th", "Thorium"},     {91, "Pa", "Protactinium"}, {92, "U", "Uranium"},
    {93, "Np", "Neptunium"},    {94, "Pu", "Plutonium"},   {95, "Am", "Americium"},    {96, "Cm", "Curium"},
    {97, "Bk", "Berkelium"},    {98, "Cf", "Californium"}, {99, "Es", "Einsteinium"},  {100, "Fm", "Fermium"},
    {101, "Md", "Mendelevium"}, {102, "No", "Nobelium"},   {103, "Lr", "Lawrencium"},  {104, "Rf", "Rutherfordium"},
    {105, "Db", "Dubnium"},     {106, "Sg", "Seaborgium"}, {107, "Bh", "Bohrium"},     {108, "Hs", "Hassium"},
    {109, "Mt", "Meitnerium"}};
static_assert(std::size(ELEMENTS) == LAST_ELEMENT);

const TElementInfo* GetElementInfo(int number) {
    return number >= 1 && number <= LAST_ELEMENT ? &ELEMENTS[number - 1] : nullptr;
}

const TElementInfo* FindElementInfo(std::string_view symbol) {
    const auto found = std::find_if(std::begin(ELEMENTS), std::end(ELEMENTS),
                                    [&](const TElementInfo& element) { return EqualNoCase(element.symbol, symbol); });
    return found == std::end(ELEMENTS) ? nullptr : found;
}
