#include "quantification/PureElement.h"
#include "Samples.h"
#include "xraydata/Symbols.h"

#include <gtest/gtest.h>

// Silver at 10 kV: its L lines are excited, its K lines are not.
TEST(PureElement, SetsTheLinesThatAreExcited) {
    TXRayDataSet set = LightData();
    for (TCharacterLine& line : set.CharacterLines)
        line.Intensity = 7;
    ASSERT_TRUE(ComputeFpa100Intensities(set, 47));
    for (const TCharacterLine& line : set.GetElementLines(47)) {
        if (line.Line == LINE_LA1)
            EXPECT_DOUBLE_EQ(line.Intensity, 1);
        else if (IsKLine(line.Line))
            EXPECT_EQ(line.Intensity, 7);
        else
            EXPECT_LT(line.Intensity, 1) << line.Name();
    }
    EXPECT_EQ(set.FindLine(29, LINE_KA1)->Intensity, 7);
}
