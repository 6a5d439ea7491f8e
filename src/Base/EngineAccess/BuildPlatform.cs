/*
 * Two separate enums name single build targets and the coarser groups of them, each with fixed
 * numbers of its own. A cast between them compiles but misleads: Android is 13 as a platform,
 * while 13 as a group is WebGL.
 */
namespace Morvek.Base;

/// <summary>What the program was built for. The numbers are those of the engine's build targets.</summary>
public enum BuildPlatform
{
    NoTarget = -2,
    StandaloneOSX = 2,
    StandaloneWindows = 5,
    iOS = 9,
    Android = 13,
    StandaloneWindows64 = 19,
    WebGL = 20,
    WSAPlayer = 21,
    StandaloneLinux64 = 24,
    PS4 = 31,
    XboxOne = 33,
    tvOS = 37,
    Switch = 38,
    Lumin = 39,
    Stadia = 40,
    LinuxHeadlessSimulation = 41,
    GameCoreXboxSeries = 42,
    GameCoreXboxOne = 43,
    PS5 = 44,
    EmbeddedLinux = 45,
}

/// <summary>
/// Zero is named here, so a default value reads as Unknown; a default BuildPlatform matches no
/// member.
/// </summary>
public enum BuildPlatformGroup
{
    Unknown = 0,
    Standalone = 1,
    iOS = 4,
    Android = 7,
    WebGL = 13,
    WSA = 14,
    PS4 = 19,
    XboxOne = 21,
    tvOS = 25,
    Switch = 27,
    Lumin = 28,
    Stadia = 29,
    LinuxHeadlessSimulation = 30,
    GameCoreXboxSeries = 31,
    GameCoreXboxOne = 32,
    PS5 = 33,
    EmbeddedLinux = 34,
}
