#include "reports/SpectrumPicture.h"

#include "common/Images.h"
#include "common/Numbers.h"
#include "periodic/Ids.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "services/Ids.h"
#include "xraydata/Symbols.h"

static constexpr int LONGEST_SIDE = 2400;
static constexpr QColor CURVE_COLOURS[] = {{255, 96, 0}, {0, 96, 255}, {0, 255, 96}};
static constexpr QColor LABEL_COLOUR(104, 104, 104);

static std::string LabelText(const TResultLineMarker& marker) {
    return SafeFormat("%s %s%s", ElementSymbol(marker.number), SeriesName(SeriesOfLine(marker.line)),
                      ToLower(LineGroupName(LineFamilyOfLine(marker.line))));
}

std::vector<TChartCurve> MakeReportCurves(const TResultSpectra& spectra, int index,
                                          std::span<const TResultLineMarker> markers) {
    std::vector<TChartCurve> curves;
    for (int i = 0; i < std::ssize(spectra.spectra); i++) {
        if (index != ALL_SPECTRA && index != i)
            continue;
        std::vector<TChartLabel> labels;
        for (const TResultLineMarker& marker : markers)
            if (marker.spectrumIndex == i)
                labels.push_back({LabelText(marker), marker.energy, marker.intensity});
        curves.push_back({spectra.spectra[i].spectrum, EChartMode::Columns,
                          CURVE_COLOURS[curves.size() % std::size(CURVE_COLOURS)], std::move(labels), LABEL_COLOUR});
    }
    return curves;
}

TChartSettings MakeReportChartSettings(QSize requested) {
    const int height = std::min(requested.height(), 10 * LONGEST_SIDE); // from here on the margins fill the picture
    QFont font;
    font.setPixelSize(std::max(RoundToNearestInt(height * 0.06), 1));
    font.setStyleStrategy(QFont::NoSubpixelAntialias); // its coloured edges suit only this screen
    return {.size = requested.boundedTo({LONGEST_SIDE, LONGEST_SIDE}),
            .margin = RoundToNearestInt(height * 0.05),
            .labelFont = font,
            .axisFont = font,
            .axisColour = Qt::black,
            .energyAxis = {LoadText(IDS_UNIT_KEV)},
            .countAxis = {LoadText(IDS_AXIS_COUNTS)}};
}

std::optional<CImageData> RenderBitmapToPng(const TResultSpectra& spectra, int index,
                                            std::span<const TResultLineMarker> markers, QSize requested) {
    const std::vector<TChartCurve> curves = MakeReportCurves(spectra, index, markers);
    if (curves.empty())
        return std::nullopt;
    const QImage picture = RenderSpectrumChart(curves, MakeReportChartSettings(requested));
    const std::optional<std::string> file = EncodeImage(picture, "png");
    if (!file)
        return std::nullopt;
    return CImageData{*file, ".png", picture.width(), picture.height()};
}
