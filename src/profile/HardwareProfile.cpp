#include "profile/HardwareProfile.h"

#include "common/PropertyStore.h"
#include "platform/Files.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

#include <cstring>

using namespace std::string_view_literals;

static constexpr std::string_view SIGNATURE = "Sprax Profile3\0"sv;
static constexpr int32_t REVISION = 327;
static constexpr const char* PROFILE_VALUE = "Profile3";

// A profile is stored as one named item for each field. The Visit functions below list the fields once, for both the
// writer and the reader. Each text is listed with its capacity in characters, which includes the final NUL.
class CProfileItems {
  public:
    void Section(std::string_view name) { m_prefix = std::string(name) + "\\"; }

  protected:
    std::string Name(const char* key) const { return m_prefix + key; }

  private:
    std::string m_prefix;
};

class CProfileWriter : public CProfileItems {
  public:
    explicit CProfileWriter(CPropertyStore& store) : m_store(store) {}

    bool operator()(const char* key, int32_t value) { return Write(key, value); }
    bool operator()(const char* key, double value) { return Write(key, value); }
    bool operator()(const char* key, bool value) { return Write(key, static_cast<uint8_t>(value)); }
    bool operator()(const char* key, ETriState value) { return Write(key, value); }
    bool operator()(const char* key, const std::string& text, size_t size) {
        m_store.SetWideTextItem(Name(key), CutText(text, size - 1));
        return true;
    }

  private:
    template<class T>
    bool Write(const char* key, T value) {
        m_store.SetBinaryItem(Name(key), {reinterpret_cast<const char*>(&value), sizeof value});
        return true;
    }

    CPropertyStore& m_store;
};

// A field whose item is missing or has another size stays as it is. The result says whether the item was read.
class CProfileReader : public CProfileItems {
  public:
    explicit CProfileReader(const CPropertyStore& store) : m_store(store) {}

    bool operator()(const char* key, int32_t& value) { return Read(key, value); }
    bool operator()(const char* key, double& value) { return Read(key, value); }
    bool operator()(const char* key, bool& value) {
        uint8_t byte = 0;
        const bool found = Read(key, byte);
        value = byte != 0;
        return found;
    }
    bool operator()(const char* key, ETriState& value) {
        int32_t number = 0;
        const bool found = Read(key, number);
        value = number == 1 || number == 2 ? static_cast<ETriState>(number) : ETriState::NotSet;
        return found;
    }
    bool operator()(const char* key, std::string& text, size_t size) {
        const std::optional<std::string> bytes = m_store.GetBinaryItem(Name(key));
        if (!bytes || bytes->size() / 2 > size)
            return false;
        text = m_store.GetWideTextItem(Name(key)).value_or("");
        return true;
    }

  private:
    template<class T>
    bool Read(const char* key, T& value) {
        const std::optional<std::string> bytes = m_store.GetBinaryItem(Name(key));
        if (!bytes || bytes->size() != sizeof value)
            return false;
        std::memcpy(&value, bytes->data(), sizeof value);
        return true;
    }

    const CPropertyStore& m_store;
};

template<class TItems>
static void VisitUpToProcessor(TItems& items, THardwareProfile& profile) {
    items.Section("");
    items("revision", profile.revision);
    items("model", profile.model, 32);
    items("serial", profile.serial, 32);
    items("changer", profile.changer);
    items("spinner", profile.spinner);
    items("shutter", profile.shutter);
    items("camera", profile.camera);
    items("outerCamera", profile.outerCamera);
    items("outerLight", profile.outerLight);
    items("lid", profile.lid);

    items.Section("geo");
    items("t2s", profile.geo.t2s);
    items("s2d", profile.geo.s2d);
    items("in", profile.geo.in);
    items("out", profile.geo.out);
    items("fltIn", profile.geo.fltIn);

    items.Section("dsp");
    items("maxSlots", profile.dsp.maxSlots);
    items("ver", profile.dsp.ver);
    items("baud", profile.dsp.baud);
    items("E1tK", profile.dsp.E1tK);
    items("crReadyTime", profile.dsp.crReadyTime);
    items("fwstabStableTime", profile.dsp.fwstabStableTime);
    items("fwstabStableSpread", profile.dsp.fwstabStableSpread);
    items("fwstabFinalClear", profile.dsp.fwstabFinalClear);
}

template<class TItems>
static void VisitTubeAndDetector(TItems& items, THardwareProfile& profile) {
    items.Section("tub");
    items("man", profile.tub.man, 32);
    items("serial", profile.tub.serial, 32);
    items("anodAt", profile.tub.anodAt);
    items("anodTh", profile.tub.anodTh);
    items("wndAt", profile.tub.wndAt);
    items("wndTh", profile.tub.wndTh);
    items("maxW", profile.tub.maxW);
    items("minI", profile.tub.minI);
    items("maxI", profile.tub.maxI);
    items("minU", profile.tub.minU);
    items("maxU", profile.tub.maxU);
    items("caseTemp", profile.tub.caseTemp);
    items("coldReadyTime", profile.tub.coldReadyTime);
    items("hotReadyTime", profile.tub.hotReadyTime);

    items.Section("det");
    items("man", profile.det.man, 32);
    items("serial", profile.det.serial, 32);
    items("type", profile.det.type, 16);
    items("area", profile.det.area);
    items("detAt", profile.det.detAt);
    items("detTh", profile.det.detTh);
    items("dlrTh", profile.det.dlrTh);
    items("conAt", profile.det.conAt);
    items("conTh", profile.det.conTh);
    items("wndAt", profile.det.wndAt);
    items("wndTh", profile.det.wndTh);
    items("crystTemp", profile.det.crystTemp);
    items("caseTemp", profile.det.caseTemp);

    items.Section("wnd");
    items("film", profile.film, 64);
}

template<class TItems>
static void VisitCamera(TItems& items, const char* section, TProfileCamera& camera) {
    items.Section(section);
    items("pcAccess", camera.pcAccess);
    items("viewDiam", camera.viewDiam);
    items("viewYDiamK", camera.viewYDiamK);
    items("imgFlipH", camera.imgFlipH);
    items("imgFlipV", camera.imgFlipV);
    items("imgRotate", camera.imgRotate);
}

template<class TItems>
static void VisitWarp(TItems& items, TCameraWarp& warp) {
    items("warp.dstW", warp.dstW);
    items("warp.dstH", warp.dstH);
    items("warp.src1.X", warp.src1.X);
    items("warp.src1.Y", warp.src1.Y);
    items("warp.src2.X", warp.src2.X);
    items("warp.src2.Y", warp.src2.Y);
    items("warp.src3.X", warp.src3.X);
    items("warp.src3.Y", warp.src3.Y);
    items("warp.src4.X", warp.src4.X);
    items("warp.src4.Y", warp.src4.Y);
    items("warp.dst1.X", warp.dst1.X);
    items("warp.dst1.Y", warp.dst1.Y);
    items("warp.dst2.X", warp.dst2.X);
    items("warp.dst2.Y", warp.dst2.Y);
}

template<class TItems>
static void VisitMechanics(TItems& items, THardwareProfile& profile) {
    items.Section("adc");
    items("testVolt", profile.testVolt);
    items("ignoreTempOK", profile.ignoreTempOK);

    items.Section("aux");
    items("model", profile.aux.model, 32);
    items("serial", profile.aux.serial, 32);
    items("filaLimI", profile.aux.filaLimI);
    items("filaPreI", profile.aux.filaPreI);

    items.Section("chn");
    items("pos", profile.chn.pos);
    items("readyTime", profile.chn.readyTime);
    items("u2h", profile.chn.u2h);
    items("unavail", profile.chn.unavail);

    items.Section("spn");
    items("spd", profile.spd);
    items("readyTime", profile.spnReadyTime);

    items.Section("shut");
    items("readyTime", profile.shutReadyTime);

    items.Section("peri");
    static constexpr const char* KEYS[PERIPHERY_COUNT] = {"baro", "accel", "prn", "wei", "lcd",
                                                          "eth",  "wifi",  "bt",  "gps", "gpstrk"};
    for (int i = 0; i < PERIPHERY_COUNT; i++)
        items(KEYS[i], profile.peri[i]);
}

// Each kind of slot has one item without which the slot counts as empty. These functions give whether that item was
// read.

template<class TItems>
static bool VisitSlot(TItems& items, TProfileFilter& filter) {
    const bool present = items("descr", filter.descr, 32);
    items("maAt", filter.maAt);
    items("maTh", filter.maTh);
    items("seAt", filter.seAt);
    items("seTh", filter.seTh);
    return present;
}

template<class TItems>
static bool VisitSlot(TItems& items, TProfileTask& task) {
    const bool present = items("title", task.title, 32);
    items("atmo", task.atmo, 16);
    items("readyTime", task.readyTime);
    items("optCR", task.optCR);
    items("lowCR", task.lowCR);
    return present;
}

template<class TItems>
static bool VisitSlot(TItems& items, TProfileCollimator& collimator) {
    items("descr", collimator.descr, 32);
    const bool present = items("holeDiam", collimator.holeDiam);
    items("spotDiam", collimator.spotDiam);
    items("spotYDiamK", collimator.spotYDiamK);
    items("spotXOfs", collimator.spotXOfs);
    items("spotYOfs", collimator.spotYOfs);
    items("spotRot", collimator.spotRot);
    return present;
}

template<class TSlots>
static void WriteSlots(CProfileWriter& items, char letter, TSlots& slots) {
    for (size_t i = 0; i < slots.size(); i++) {
        if (!slots[i])
            continue;
        items.Section(letter + std::to_string(i));
        VisitSlot(items, *slots[i]);
    }
}

template<class TSlots>
static void ReadSlots(CProfileReader& items, char letter, TSlots& slots) {
    for (size_t i = 0; i < slots.size(); i++) {
        items.Section(letter + std::to_string(i));
        typename TSlots::value_type::value_type slot;
        if (VisitSlot(items, slot))
            slots[i] = std::move(slot);
    }
}

// Older readers expect a range of count rates instead of one rate for each task. These are the names of its items for
// tasks 1 and 2.
static constexpr const char* COUNT_RATE_WINDOWS[PROFILE_TASKS][2] = {{"minOptCR", "maxOptCR"},
                                                                     {"minLightCR", "maxLightCR"}};

static void WriteCountRateWindows(CProfileWriter& items, const THardwareProfile& profile) {
    for (int i = 0; i < PROFILE_TASKS; i++) {
        const std::optional<TProfileTask>& task = profile.tasks[i];
        if (!task)
            continue;
        const int64_t rate = task->optCR;
        items(COUNT_RATE_WINDOWS[i][0], static_cast<int32_t>(rate - rate / 10));
        items(COUNT_RATE_WINDOWS[i][1], static_cast<int32_t>(rate + rate / 10));
        if (i == 0)
            items("lowCR", task->lowCR);
    }
}

static void WriteProfileTree(THardwareProfile profile, CPropertyStore& store) {
    CProfileWriter items(store);
    profile.revision = REVISION;
    VisitUpToProcessor(items, profile);
    WriteCountRateWindows(items, profile);
    VisitTubeAndDetector(items, profile);
    for (auto [section, camera] : {std::pair("cam", &profile.cam), std::pair("outcam", &profile.outcam)}) {
        VisitCamera(items, section, *camera);
        if (IsCameraWarpValid(camera->warp))
            VisitWarp(items, camera->warp);
    }
    VisitMechanics(items, profile);
    items.Section("");
    items("fltChoose", profile.fltChoose);
    WriteSlots(items, 'f', profile.filters);
    items.Section("");
    items("tskChoose", profile.tskChoose);
    WriteSlots(items, 't', profile.tasks);
    items.Section("");
    items("clmSys", profile.clmSys);
    WriteSlots(items, 'c', profile.collimators);
}

// Older writers stored only the ranges of count rates. The rates of the tasks are derived from them.
static void ReadCountRateWindows(CProfileReader& items, THardwareProfile& profile) {
    items.Section("dsp");
    for (int i = 0; i < PROFILE_TASKS; i++) {
        std::optional<TProfileTask>& task = profile.tasks[i];
        if (task && task->optCR == 0) {
            int32_t lowest = 0;
            int32_t highest = 0;
            items(COUNT_RATE_WINDOWS[i][0], lowest);
            items(COUNT_RATE_WINDOWS[i][1], highest);
            task->optCR = static_cast<int32_t>((int64_t{lowest} + highest) / 2);
        }
        if (task && task->lowCR == 0)
            items("lowCR", task->lowCR);
    }
}

static void SetDefault(int32_t& value, int32_t otherwise, bool applies) {
    if (applies && value == 0)
        value = otherwise;
}

static THardwareProfile ReadProfileTree(const CPropertyStore& store) {
    THardwareProfile profile;
    CProfileReader items(store);
    VisitUpToProcessor(items, profile);
    VisitTubeAndDetector(items, profile);
    for (auto [section, camera] : {std::pair("cam", &profile.cam), std::pair("outcam", &profile.outcam)}) {
        VisitCamera(items, section, *camera);
        VisitWarp(items, camera->warp);
        if (camera->warp.dstW == 0)
            camera->warp = {};
    }
    VisitMechanics(items, profile);
    items.Section("");
    items("fltChoose", profile.fltChoose);
    items("tskChoose", profile.tskChoose);
    items("clmSys", profile.clmSys);
    ReadSlots(items, 'f', profile.filters);
    ReadSlots(items, 't', profile.tasks);
    ReadSlots(items, 'c', profile.collimators);

    ReadCountRateWindows(items, profile);
    SetDefault(profile.det.detAt, 14, profile.det.detTh > 0);
    SetDefault(profile.det.wndAt, 4, profile.det.wndTh > 0);
    SetDefault(profile.chn.pos, 8, profile.changer);
    SetDefault(profile.chn.readyTime, 2200, profile.changer);
    return profile;
}

bool IsProfileLoaded(const THardwareProfile& profile) {
    return !profile.model.empty();
}

THardwareProfile MakeBuiltInDefaultProfile() {
    THardwareProfile profile;
    profile.model = "X";
    profile.serial = "X000";
    profile.lid = ETriState::No;
    profile.dsp.maxSlots = 4;
    profile.tskChoose = ETriState::Yes;
    profile.tasks[0] = TProfileTask{.title = "1", .atmo = "X", .readyTime = 0, .optCR = 14500};
    profile.tasks[1] = TProfileTask{.title = "2", .atmo = "X", .readyTime = 5000, .optCR = 14500};
    profile.fltChoose = true;
    profile.clmSys = COLLIMATOR_CHANGER;
    for (int i = 0; i < PROFILE_SLOTS; i++) {
        profile.filters[i] = TProfileFilter{.descr = std::to_string(i + 1), .maAt = 13, .maTh = 800};
        profile.collimators[i] = TProfileCollimator{.holeDiam = i + 1.0, .spotDiam = i + 1.0};
    }
    profile.tub.anodAt = 74;
    profile.tub.minI = 0.1;
    profile.tub.maxI = 99.9;
    profile.tub.minU = 3;
    profile.tub.maxU = 45;
    profile.tub.maxW = TubePower(profile.tub.maxI, profile.tub.maxU);
    profile.det.type = "X";
    return profile;
}

std::string PackHardwareProfile(const THardwareProfile& profile) {
    CPropertyStore store;
    WriteProfileTree(profile, store);
    return std::string(SIGNATURE) + store.Serialize();
}

std::optional<THardwareProfile> UnpackHardwareProfile(std::string_view packed) {
    CPropertyStore store;
    if (!packed.starts_with(SIGNATURE) || !store.Deserialize(packed.substr(SIGNATURE.size())))
        return std::nullopt;
    return ReadProfileTree(store);
}

TStatus SaveProfileToRegistry(CSettings& instrument, const THardwareProfile& profile) {
    return instrument.SetBinary("", PROFILE_VALUE, PackHardwareProfile(profile));
}

std::optional<THardwareProfile> LoadProfileFromRegistry(const CSettings& instrument) {
    return UnpackHardwareProfile(instrument.GetBinary("", PROFILE_VALUE).value_or(""));
}

TStatus SaveHardwareProfileFile(const std::filesystem::path& path, const THardwareProfile& profile) {
    return ReplaceWholeFile(path, PackHardwareProfile(profile));
}

TResult<THardwareProfile> LoadHardwareProfileFile(const std::filesystem::path& path) {
    const TError damaged = DamagedError();
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (!error && size > PACKED_PROFILE_LIMIT)
        return damaged;
    const TResult<std::string> packed = ReadWholeFile(path);
    if (!packed)
        return packed.Error();
    if (std::optional<THardwareProfile> profile = UnpackHardwareProfile(*packed))
        return std::move(*profile);
    return damaged;
}
