#include "products/EceRegression.h"

#include "platform/Text.h"
#include "xraydata/Symbols.h"

#include <algorithm>

bool IntensityKindUsesWindow(EEceIntensityKind kind) {
    return kind == EEceIntensityKind::Window || kind == EEceIntensityKind::NetWindow;
}

bool EceNormUsesEnergyWindow(EEceNormalization kind) {
    return kind == EEceNormalization::Window || kind == EEceNormalization::NetWindow ||
           kind == EEceNormalization::BgWindow;
}

static constexpr TIdName INPUTS[] = {{1, "Intensities"}, {2, "FpaOutput"}};
static constexpr TIdName INTENSITY_KINDS[] = {{1, "Model"}, {2, "Window"}, {3, "NetWindow"}};
static constexpr TIdName NORMALIZATIONS[] = {{1, "LiveTime"}, {2, "Window"}, {3, "NetWindow"}, {4, "BgWindow"}};

const char* EceInputText(EEceInput input) {
    return NameOfId(INPUTS, static_cast<int32_t>(input));
}

EEceInput EceInputFromText(std::string_view text) {
    return static_cast<EEceInput>(IdOfName(INPUTS, text));
}

const char* EceIntensityKindText(EEceIntensityKind kind) {
    return NameOfId(INTENSITY_KINDS, static_cast<int32_t>(kind));
}

EEceIntensityKind EceIntensityKindFromText(std::string_view text) {
    return static_cast<EEceIntensityKind>(IdOfName(INTENSITY_KINDS, text));
}

const char* EceNormalizationText(EEceNormalization kind) {
    return NameOfId(NORMALIZATIONS, static_cast<int32_t>(kind));
}

EEceNormalization EceNormalizationFromText(std::string_view text) {
    return text.empty() ? EEceNormalization::LiveTime : static_cast<EEceNormalization>(IdOfName(NORMALIZATIONS, text));
}

static constexpr const char* CONSTANT = "1";

std::string FormatEceCellName(int32_t inputA, int32_t inputB) {
    const auto name = [](int32_t input) { return input == 0 ? CONSTANT : ElementSymbol(input); };
    return SafeFormat("(%2s,%2s)", name(inputA), name(inputB));
}

std::optional<std::pair<int32_t, int32_t>> ParseEceCellName(std::string_view text) {
    static constexpr std::string_view SEPARATORS = " \t({,})";
    int32_t inputs[2] = {};
    for (int32_t& input : inputs) {
        text.remove_prefix(std::min(text.find_first_not_of(SEPARATORS), text.size()));
        const std::string_view token = text.substr(0, text.find_first_of(SEPARATORS));
        input = ElementFromSymbol(token);
        if (input == 0 && token != CONSTANT)
            return std::nullopt;
        text.remove_prefix(token.size());
    }
    return std::pair(inputs[0], inputs[1]);
}

const TEceCell* FindEceCell(std::span<const TEceCell> cells, int32_t inputA, int32_t inputB) {
    const auto cell = std::find_if(cells.begin(), cells.end(), [&](const TEceCell& candidate) {
        return candidate.InputA == inputA && candidate.InputB == inputB;
    });
    return cell == cells.end() ? nullptr : &*cell;
}
