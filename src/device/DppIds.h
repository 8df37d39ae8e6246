#pragma once

// The parameters of the pulse processor. Each has the number of its field in the window.
enum class EDppParameter {
    WorkMode, // the byte in which version 3 keeps its six switches; the user sees only these
    StartLevel = 1338,
    ResetLevel = 1339,
    FastMinimum = 1340,
    FastMaximum = 1341,
    SlowK1 = 1342,
    SlowK2 = 1343,
    DeadTime = 1344,
    SampleTime = 1345,
    BaseLineTime = 1346,
    FastLength = 1347,
    ResetTime = 1349,
    RawDelay = 1351,
    FixedBaseLine = 1352,
    SlowTime = 1357,
    BaseLineMode = 1358,
    AdcFrequency = 1359,
    Gain = 1360,
    Channels = 1361,
    BaseLineK1 = 1362,
    BaseLineK2 = 1363,
    AmpResetTime = 1364,
    AmpResetDelay = 1365,
    Tau = 1366,
    FastIntegral = 1391,
    FastPoints = 1392,
    SlowEdge = 1393,
    NextPulseTime = 1394,
    BottomDiscriminator = 1395,
    TopDiscriminator = 1396,
    FastRejectTime = 1397,
    Feedback = 1398,
    FeedbackCoefficient = 1399,
    FeedbackStartTime = 1400,
    EdgeMode = 1401,
    EdgeParameter = 1402,
    K1Stepping = 1403,
    SlowK1End = 1404,
    SlowStep = 1405,
    EnergyScale = 1409,
    BaseLineOffset = 1410,
};

constexpr int FieldOf(EDppParameter parameter) {
    return static_cast<int>(parameter);
}
