#include "profile/ProfileTexts.h"

#include "common/Elements.h"
#include "common/Numbers.h"
#include "common/TextLists.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "profile/Ids.h"
#include "profile/ProfileAccess.h"

#include <span>

struct TTwoNames {
    const char* shortName;
    const char* longName;
};

// Kinds count from 1.
static std::string KindName(std::span<const TTwoNames> names, int kind, bool longForm) {
    if (kind < 1 || kind > static_cast<int>(names.size()))
        return "?";
    return longForm ? names[kind - 1].longName : names[kind - 1].shortName;
}

static std::string NoWhenEmpty(std::string text) {
    return text.empty() ? "no" : text;
}

std::string TriStateText(ETriState state, std::string_view notSet, std::string_view no, std::string_view yes) {
    return std::string(state == ETriState::Yes ? yes : state == ETriState::No ? no : notSet);
}

std::string FormatProfileGeometry(const TProfileGeometry& geometry) {
    return SafeFormat("in %.1f cm/%.1f°/%.1f°, out %.1f cm/%.1f°", geometry.t2s, geometry.in, geometry.fltIn,
                      geometry.s2d, geometry.out);
}

std::string DspBoardName(int kind, bool longForm) {
    static constexpr TTwoNames NAMES[] = {
        {"B", "Brenor"}, {"C1", "Calvid"}, {"C2", "Calvid 2 (low dead time)"}, {"C3", "Calvid 3 (high resolution)"}};
    return KindName(NAMES, kind, longForm);
}

std::string FormatProfileDsp(const TProfileDsp& dsp) {
    return SafeFormat("ver. %s, slots %d, %d kBd, E1(t°)=%s", DspBoardName(dsp.ver, false), dsp.maxSlots,
                      dsp.baud / 1000, dsp.E1tK != 0 ? FormatScientific(dsp.E1tK, 1) : "0");
}

std::string TestVoltageKindName(int kind, bool longForm) {
    static constexpr TTwoNames NAMES[] = {{"mini", "Mini"},
                                          {"desktop", "Desktop +15V"},
                                          {"backdoor", "Backdoor +5V"},
                                          {"backcrop", "Backdoor +5V cropped"},
                                          {"self-t4", "Self-describing (T4)"}};
    return KindName(NAMES, kind, longForm);
}

std::string FormatProfileAdc(int32_t testVolt) {
    return SafeFormat("test volt. ver. '%s'", TestVoltageKindName(testVolt, false));
}

std::string FormatProfileAux(const TProfileAux& aux) {
    return IsAuxPresent(aux) ? SafeFormat("%s, %.1f/%.1f A", aux.model, aux.filaPreI, aux.filaLimI) : "no";
}

// A profile need not name the maker of a part, nor how warm its case may get.
static std::string DescribePart(std::string maker, std::string_view data, double caseTemperature) {
    std::string text = std::move(maker);
    AppendToList(text, ", ", data);
    if (caseTemperature != 0)
        AppendToList(text, ", ", SafeFormat("<+%.0f°C", caseTemperature));
    return text;
}

std::string FormatProfileTube(const TProfileTube& tube) {
    const TElementInfo* anode = GetElementInfo(tube.anodAt);
    if (!anode)
        return {};
    const std::string data = SafeFormat("%s, %s W, %.0f-%.0f kV, %.1f-%.0f µA", anode->symbol,
                                        FormatDoubleTrimmed(tube.maxW, 1), tube.minU, tube.maxU, tube.minI, tube.maxI);
    return DescribePart(tube.man, data, tube.caseTemp);
}

std::string FormatProfileDetector(const TProfileDetector& detector) {
    const TElementInfo* window = GetElementInfo(detector.wndAt);
    if (!window)
        return {};
    const std::string data = SafeFormat("%s, %.2f mil %s, <%.0f°C", detector.type, detector.wndTh / 25.4,
                                        window->symbol, detector.crystTemp);
    return DescribePart(detector.man, data, detector.caseTemp);
}

// Long: each on its own line of a list; short: "1=..., 3=...".
template<class TSlots, class TDescribe>
static std::string FormatSlots(const TSlots& slots, bool longForm, TDescribe describe) {
    std::string text;
    for (size_t i = 0; i < slots.size(); i++) {
        if (!slots[i])
            continue;
        const std::string description = describe(*slots[i], longForm);
        if (longForm)
            text += SafeFormat("\r\n\t%d\t%s", i + 1, description);
        else
            AppendToList(text, ", ", SafeFormat("%d=%s", i + 1, description));
    }
    return text;
}

std::string FormatFilterDescription(const TProfileFilter& filter, bool longForm) {
    if (!filter.descr.empty())
        return filter.descr;
    if (IsProfileFilterEmpty(filter))
        return "no filter";
    std::string text;
    for (const auto& [element, thickness] : {std::pair(filter.maAt, filter.maTh), std::pair(filter.seAt, filter.seTh)})
        if (const TElementInfo* info = GetElementInfo(element))
            AppendToList(text, longForm ? " + " : "+",
                         SafeFormat(longForm ? "%s, %.0f µm" : "%s%.0f", info->symbol, thickness));
    return text;
}

std::string FormatProfileFilters(const THardwareProfile& profile, bool longForm) {
    return FormatSlots(profile.filters, longForm, FormatFilterDescription);
}

std::string FormatProfileFilterCode(const THardwareProfile& profile) {
    std::string code;
    for (const std::optional<TProfileFilter>& filter : profile.filters) {
        if (!filter)
            continue;
        if (!code.empty())
            return "mf";
        if (IsProfileFilterEmpty(*filter)) {
            code = "no filter";
            continue;
        }
        for (const int32_t element : {filter->maAt, filter->seAt})
            if (const TElementInfo* info = GetElementInfo(element))
                code += info->symbol;
    }
    return code;
}

std::string FormatTaskDescription(const TProfileTask& task, bool longForm) {
    if (longForm)
        return SafeFormat("%s (%s, %.1f s wait), opt. %.0f kcps", task.title, task.atmo, task.readyTime / 1000.0,
                          task.optCR / 1000.0);
    return SafeFormat("%s (%s)", task.title, task.atmo);
}

std::string FormatProfileTasks(const THardwareProfile& profile, bool longForm) {
    return FormatSlots(profile.tasks, longForm, FormatTaskDescription);
}

std::string FormatCollimatorDescription(const TProfileCollimator& collimator, bool longForm) {
    if (!collimator.descr.empty())
        return collimator.descr;
    if (!longForm)
        return SafeFormat("%.1f mm", CollimatorNominalSpot(collimator));
    if (collimator.spotYDiamK == 0)
        return SafeFormat("%.1f mm (spot %.1f mm)", collimator.holeDiam, collimator.spotDiam);
    return SafeFormat("%.1f mm (spot %.1f x %.1f mm)", collimator.holeDiam, collimator.spotDiam,
                      collimator.spotDiam * (1 + collimator.spotYDiamK));
}

std::string GetCollimatorLabel(const TProfileCollimator& collimator) {
    if (!collimator.descr.empty())
        return collimator.descr;
    return SafeFormat(LoadText(IDS_COLLIMATOR_SPOT), FormatDoubleTrimmed(CollimatorNominalSpot(collimator)));
}

std::string FormatProfileCollimators(const THardwareProfile& profile, bool longForm) {
    return FormatSlots(profile.collimators, longForm, FormatCollimatorDescription);
}

std::string CollimatorSystemName(int32_t clmSys, bool longForm) {
    static constexpr TTwoNames NAMES[] = {{"single clm", "single collimator"},
                                          {"ind clm changer", "independent collimator changer"},
                                          {"flt clm changer", "filtering collimator changer"},
                                          {"clm switch", "collimator switch"}};
    return KindName(NAMES, clmSys, longForm);
}

static std::string CameraAccess(const TProfileCamera& camera) {
    return TriStateText(camera.pcAccess, "present", "PC-inaccessible", "PC-accessible");
}

static std::string CameraOrientation(const TProfileCamera& camera) {
    std::string text;
    if (camera.imgFlipH)
        text += " FH";
    if (camera.imgFlipV)
        text += " FV";
    if (const int quarterTurns = camera.imgRotate % 4; quarterTurns > 0)
        text += SafeFormat(" R%d", quarterTurns * 90);
    return text;
}

std::string FormatProfileCamera(const THardwareProfile& profile) {
    if (!profile.camera)
        return "no";
    const TProfileCamera& camera = profile.cam;
    std::string text = SafeFormat("%s, view %.1f mm", CameraAccess(camera), camera.viewDiam);
    if (camera.viewYDiamK != 0)
        text += SafeFormat(" shrink %.02f", camera.viewYDiamK);
    text += CameraOrientation(camera);
    const TCameraWarp& warp = camera.warp;
    if (IsCameraWarpValid(warp))
        text +=
            SafeFormat(warp == PlainCameraWarp(warp.dstW, warp.dstH) ? " %dx%d" : " WARP(%dx%d)", warp.dstW, warp.dstH);
    return text;
}

std::string FormatProfileOuterCamera(const THardwareProfile& profile) {
    if (profile.outerCamera)
        return CameraAccess(profile.outcam) + "," + CameraOrientation(profile.outcam);
    return profile.outerLight ? "flashlight only" : "no";
}

std::string FormatProfileChanger(const THardwareProfile& profile) {
    if (!profile.changer)
        return "no";
    return SafeFormat("changer (%d pos)", profile.chn.pos - int64_t{CountUnavailablePositions(profile.chn)});
}

std::string FormatProfileSpinner(const THardwareProfile& profile) {
    return profile.spinner ? SafeFormat("spinner (%d%%)", profile.spd) : "no";
}

std::string FormatProfileShutter(const THardwareProfile& profile) {
    return profile.shutter ? "shutter" : "no";
}

std::string FormatProfileMechanics(const THardwareProfile& profile) {
    std::string text;
    if (profile.changer)
        AppendToList(text, ", ", FormatProfileChanger(profile));
    if (profile.spinner)
        AppendToList(text, ", ", FormatProfileSpinner(profile));
    if (profile.shutter)
        AppendToList(text, ", ", FormatProfileShutter(profile));
    return NoWhenEmpty(text);
}

std::string FormatProfilePeriphery(const THardwareProfile& profile) {
    static constexpr const char* NAMES[PERIPHERY_COUNT] = {"baro",     "accel", "printer", "scales", "LCD",
                                                           "Ethernet", "Wi-Fi", "BT",      "GPS",    "GpsTrk"};
    std::string text;
    for (int i = 0; i < PERIPHERY_COUNT; i++)
        if (profile.peri[i] == ETriState::Yes)
            AppendToList(text, ", ", NAMES[i]);
    return NoWhenEmpty(text);
}

static std::string WithSerial(std::string text, const std::string& serial) {
    if (!serial.empty())
        AppendToList(text, " ", "(#" + serial + ")");
    return text.empty() ? "?" : text;
}

static std::string JoinLines(std::span<const std::pair<const char*, std::string>> lines) {
    std::string text;
    for (const auto& [label, value] : lines)
        text += label + value + "\r\n";
    return text;
}

std::string FormatProfileDescription(const THardwareProfile& profile, bool longForm) {
    if (!longForm)
        return "serial: " + profile.serial + "; model: " + profile.model + "; tube: " + FormatProfileTube(profile.tub) +
               "; detector: " + FormatProfileDetector(profile.det) +
               "; filters: " + FormatProfileFilters(profile, false);

    const std::pair<const char*, std::string> lines[] = {
        {"Serial number:\t", profile.serial},
        {"Model:\t\t", profile.model},
        {"Lid:\t\t", TriStateText(profile.lid, "?", "no", "yes")},
        {"Task switcher:\t", TriStateText(profile.tskChoose, "?", "no", "yes")},
        {"Filter changer:\t", profile.fltChoose ? "yes" : "no"},
        {"Spot control:\t", CollimatorSystemName(profile.clmSys, true)},
        {"Camera:\t\t", FormatProfileCamera(profile)},
        {"Outer camera:\t", FormatProfileOuterCamera(profile)},
        {"Add. mechanics:\t", FormatProfileMechanics(profile)},
        {"Periphery:\t\t", FormatProfilePeriphery(profile)},
        {"Aux. power supply:\t",
         IsAuxPresent(profile.aux) ? WithSerial(FormatProfileAux(profile.aux), profile.aux.serial) : "no"},
        {"Tube:\t\t", WithSerial(FormatProfileTube(profile.tub), profile.tub.serial)},
        {"Detector:\t\t", WithSerial(FormatProfileDetector(profile.det), profile.det.serial)},
        {"DSP:\t\t", FormatProfileDsp(profile.dsp)},
        {"ADC:\t\t", FormatProfileAdc(profile.testVolt)},
        {"Window:\t\t", profile.film},
        {"Geometry:\t", FormatProfileGeometry(profile.geo)},
        {"Filters:\t", FormatProfileFilters(profile, true)},
        {"Tasks:\t", FormatProfileTasks(profile, true)},
        {"Collimators:\t", FormatProfileCollimators(profile, true)},
    };
    return JoinLines(lines);
}

std::string FormatInstrumentSummary(const THardwareProfile& profile) {
    const TElementInfo* anode = GetElementInfo(profile.tub.anodAt);
    const TProfileTask* task = GetProfileTask(profile, 1);
    const std::pair<const char*, std::string> lines[] = {
        {"Serial number:\t", profile.serial},
        {"Model:\t\t", profile.model},
        {"Camera:\t\t", profile.camera ? "yes" : "no"},
        {"Sample changer:\t", profile.changer ? "yes" : "no"},
        {"Tube:\t\t", anode ? anode->symbol : ""},
        {"Detector:\t\t", profile.det.type},
        {"DSP:\t\t", SafeFormat("opt. %d cps", task ? task->optCR : 0)},
        {"Filters:\t", FormatProfileFilters(profile, true)},
    };
    return JoinLines(lines);
}

std::string GetInstrumentDescription(const THardwareProfile& profile, bool home) {
    return home ? FormatProfileDescription(profile, true) : FormatInstrumentSummary(profile);
}
