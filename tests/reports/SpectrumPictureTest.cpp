#include "reports/SpectrumPicture.h"

#include "support/TestReports.h"

class SpectrumPicture : public testing::Test, public CTestReports {
  protected:
    // 0 to 10 keV, with one peak of one channel.
    TSpectrum& AddSpectrum(int peakChannel, uint32_t counts) {
        TSpectrum& spectrum = m_spectra.spectra.emplace_back().spectrum;
        spectrum.calibration.energy = {0, 0.0025, 0};
        spectrum.channelCount = 4000;
        spectrum.counts[peakChannel] = counts;
        return spectrum;
    }
    TChartLayout LayOut(QSize size = {1200, 400}, int index = ALL_SPECTRA) const {
        return LayOutSpectrumChart(MakeReportCurves(m_spectra, index, m_markers), MakeReportChartSettings(size));
    }

    TResultSpectra m_spectra;
    std::vector<TResultLineMarker> m_markers;
};

static std::string Texts(const auto& items) {
    QStringList texts;
    for (const auto& item : items)
        texts << item.text;
    return texts.join(u'|').toStdString();
}

TEST_F(SpectrumPicture, SteelHasItsLabelsOverThePeaks) {
    const TExarResult steel = *spectra.Measure("Fe 67.5 Cr 17 Ni 12 Mo 2.5 Mn 1", EResultKind::Automatic).GetResult();
    m_spectra = steel.spectra;
    m_markers = steel.concentrations.lineMarkers;
    const TChartLayout layout = LayOut();
    ASSERT_TRUE(Texts(layout.labels).starts_with("Fe Ka|")) << Texts(layout.labels);
    EXPECT_NE(Texts(layout.labels).find("Mo Ka"), std::string::npos);

    ASSERT_GT(layout.energyTicks.size(), 2u);
    const TChartTick& a = layout.energyTicks[0];
    const TChartTick& b = layout.energyTicks.end()[-3];
    const double kevPerPixel = (b.text.toDouble() - a.text.toDouble()) / (b.position - a.position);
    const QRect iron = layout.labels[0].box;
    EXPECT_NEAR(a.text.toDouble() + (iron.center().x() - a.position) * kevPerPixel, 6.4, 3 * kevPerPixel);
    EXPECT_GE(iron.top(), 0);

    const std::optional<CImageData> file = RenderBitmapToPng(m_spectra, 0, m_markers, {1200, 400});
    ASSERT_TRUE(file);
    const QImage picture = QImage::fromData(QByteArray::fromStdString(file->bytes), "png");
    EXPECT_EQ(picture.pixelColor(iron.center().x(), (layout.top + layout.bottom) / 2), QColor(255, 96, 0));
    EXPECT_EQ(picture.pixelColor(0, 0), QColor(Qt::white));
}

TEST_F(SpectrumPicture, OfOverlappingLabelsTheStrongerIsShown) {
    AddSpectrum(2000, 1000);
    AddSpectrum(1000, 500);
    m_markers = {{25, LINE_KB1, 8.0, 1, 0},
                 {79, LINE_LG1, 8.1, 2, 0},
                 {82, LINE_LB1, 8.2, 3, 1},
                 {26, LINE_OTHER, 1, 0, 0},
                 {50, LINE_KA1, 25.3, 9, 0}};
    EXPECT_EQ(Texts(LayOut({1200, 400}, 0).labels), "Au Lg|Fe ");
    EXPECT_EQ(Texts(LayOut().labels), "Pb Lb|Fe ");
}

TEST_F(SpectrumPicture, CurvesShareTheirAxesAndLoseNoPeak) {
    AddSpectrum(3999, 4'000'000'000);
    AddSpectrum(1, 2'000'000'000).calibration.energy = {2.5, 0.00125, 0};
    AddSpectrum(0, 0);
    AddSpectrum(0, 0);
    const TChartLayout layout = LayOut();
    const int width = layout.right - layout.left;
    const int height = layout.bottom - layout.top;
    EXPECT_EQ(layout.columns[0].back(), height);
    const std::vector<int>& second = layout.columns[1];
    EXPECT_NEAR(second.size(), width * 0.75, 1);
    EXPECT_NEAR(std::ranges::max_element(second) - second.begin(), width / 4, 1);
    EXPECT_EQ(std::ranges::max(second), height / 2);
    EXPECT_EQ(second.front(), 0);

    const std::vector<TChartCurve> curves = MakeReportCurves(m_spectra, ALL_SPECTRA, {});
    EXPECT_EQ(curves[1].colour, QColor(0, 96, 255));
    EXPECT_EQ(curves[3].colour, QColor(255, 96, 0));
    EXPECT_EQ(MakeReportCurves(m_spectra, 1, {})[0].colour, QColor(255, 96, 0));
}

TEST_F(SpectrumPicture, TicksAreRoundAndLeaveRoomForTheCaptions) {
    TSpectrum& spectrum = AddSpectrum(5, 1000);
    EXPECT_EQ(Texts(LayOut().countTicks), "0|250|500|750|");
    EXPECT_TRUE(Texts(LayOut({1600, 400}).energyTicks).starts_with("0|0.5|1|1.5|"));
    EXPECT_TRUE(LayOut().energyTicks.back().text.isEmpty());
    spectrum.counts[5] = 2;
    EXPECT_EQ(Texts(LayOut().countTicks), "0|1|");
    spectrum.counts[5] = 13;
    EXPECT_EQ(Texts(LayOut().countTicks), "0|5|10");

    EXPECT_EQ(LayOut({3000, 3000}).right, 2400 - 150);
    EXPECT_TRUE(LayOut({40, 400}).energyTicks.empty());
    EXPECT_TRUE(LayOut({1200, 30000}).countTicks.empty());
}

TEST_F(SpectrumPicture, SpectraWithoutSenseGiveBareAxes) {
    EXPECT_FALSE(RenderBitmapToPng(m_spectra, ALL_SPECTRA, {}, {300, 100}));
    TSpectrum& spectrum = AddSpectrum(5, 1000);
    m_markers = {{26, LINE_KA1, 6.4, 1, 0}};
    for (const TDoubleTriple scale : {TDoubleTriple{},
                                      {0, -1, 0},
                                      {NAN, 1, 0},
                                      {0, 1e308, 0},
                                      {1e300, 1e290, 0},
                                      {0, 1e-300, 0},
                                      {0, 0.02, -4e-6}}) {
        spectrum.calibration.energy = scale;
        EXPECT_TRUE(RenderBitmapToPng(m_spectra, 0, m_markers, {300, 100}));
    }
    spectrum.channelCount = 0;
    EXPECT_TRUE(LayOut().columns[0].empty());
    EXPECT_TRUE(RenderBitmapToPng(m_spectra, 0, m_markers, {300, 100}));
}

TEST_F(SpectrumPicture, EachModeDrawsItsOwnShape) {
    TSpectrum spectrum{.calibration = {.energy = {0, 1, 0}}, .channelCount = 4, .counts = {1, 1, 5, 5}};
    const TChartSettings bare{.size = {4, 5}, .energyAxis = {"", false, false}, .countAxis = {"", false, false}};
    // Drawn twice. The rows of the picture, from the top.
    const auto shape = [&](EChartMode mode) {
        const TChartCurve curve{spectrum, mode, Qt::red};
        const QImage picture = RenderSpectrumChart(std::array{curve, curve}, bare);
        std::string rows;
        for (int i = 0; i < 20; i++)
            rows += std::string(i % 4 == 0 ? " " : "") + (picture.pixelColor(i % 4, i / 4) == Qt::red ? "#" : ".");
        return rows;
    };
    EXPECT_EQ(shape(EChartMode::Dots), " ..## .... .... .... ##..");
    EXPECT_EQ(shape(EChartMode::Columns), " ..## ..## ..## ..## ####");
    EXPECT_EQ(shape(EChartMode::InvertingColumns), " .... .... .... .... ....");
    EXPECT_EQ(shape(EChartMode::Steps), " ..## ..#. ..#. ..#. ###.");
    EXPECT_TRUE(shape(EChartMode::Line).ends_with(" .#.. ##.."));
}
