#include "Bench.h"

#include "spectrum/SpectrumFile.h"
#include "spectrum/SpectrumOperations.h"

static TSpectrum Spectrum;
static std::string Image;

static void MakeSpectrum() {
    Spectrum.voltage = 45;
    Spectrum.calibration = {{-0.008, 0.011, 1e-8}, {0.137, 0.0053, 0}};
    Spectrum.channelCount = MAX_CHANNELS;
    for (int channel = 0; channel < MAX_CHANNELS; ++channel)
        Spectrum.counts[channel] = 2000 - channel / 3 + channel * 7919 % 60 + (channel % 400 < 25 ? 20000 : 0);
    Image = SaveSpectrumToBuffer(Spectrum, std::vector{26, 29});
}

static const CBenchRow ReadSpectrum("spectrum: 4,096 channels read from memory", MakeSpectrum,
                                    [] { Need(LoadSpectrumFromMemory(Image).IsOk()); });

static const CBenchRow Strip("spectrum: background of 4,096 channels by stripping", MakeSpectrum, [] {
    Need(ComputeBackground(Spectrum, {0, MAX_CHANNELS}, 1.5).net.counts[412] > 0);
});
