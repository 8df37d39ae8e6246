#include "Bench.h"

#include "spectrum/SpectrumFile.h"
#include "spectrum/SpectrumOperations.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDataFile.h"

static TSpectrum Spectrum;
static std::string Image;
static const CBenchFile DataFile("wyv-bench-xraydata.db");

static void MakeSpectrum() {
    Spectrum.voltage = 45;
    Spectrum.calibration = {{-0.008, 0.011, 1e-8}, {0.137, 0.0053, 0}};
    Spectrum.channelCount = MAX_CHANNELS;
    for (int channel = 0; channel < MAX_CHANNELS; ++channel)
        Spectrum.counts[channel] = 2000 - channel / 3 + channel * 7919 % 60 + (channel % 400 < 25 ? 20000 : 0);
    Image = SaveSpectrumToBuffer(Spectrum, std::vector{26, 29});
}

// As large as the data of one excitation are: 1,750 lines and 880 energies of the primary beam.
static void MakeDataFile() {
    TXRayDataSet dataSet;
    for (int32_t element = 1; element <= 92; ++element) {
        dataSet.Elements.push_back({element, SERIES_K, 1});
        for (int line = 0; line < 19; ++line) {
            TCharacterLine& row = dataSet.CharacterLines.emplace_back();
            row.Atomic = element;
            row.Line = LINE_KA1;
            row.Edge = EDGE_K;
            row.Energy = element * 0.5 + line * 0.01;
            row.mu.fill(row.Energy * 1.1);
        }
    }
    for (int row = 0; row < 880; ++row) {
        TPrimaryBeamLine& line = dataSet.PrimaryBeamLines.emplace_back();
        line.Energy = 1 + row * 0.05;
        line.mu.fill(line.Energy * 1.1);
        line.tau = line.mu;
    }
    Need(WriteXRayDataFile(DataFile.path, dataSet).IsOk());
}

static const CBenchRow ReadSpectrum("spectrum: 4,096 channels read from memory", MakeSpectrum,
                                    [] { Need(LoadSpectrumFromMemory(Image).IsOk()); });

static const CBenchRow Strip("spectrum: background of 4,096 channels by stripping", MakeSpectrum, [] {
    Need(ComputeBackground(Spectrum, {0, MAX_CHANNELS}, 1.5).net.counts[412] > 0);
});

static const CBenchRow ReadDataSet("xraydata: data set of 1,750 lines read from its file", MakeDataFile,
                                   [] { Need(ReadXRayDataFile(DataFile.path).IsOk()); });
