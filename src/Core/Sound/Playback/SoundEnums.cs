using System;

namespace UniSound;

/// <summary>What a sound is for; each kind has channels and a volume of its own.</summary>
public enum SoundType { UnDefine = -1, Normal = 0, Music = 1, Speech = 2, Ambient = 3, Num = 4 }

public enum SoundPlayType { Once = 0, Loop = 1 }

/// <summary>Whether one sample is drawn for each play, or all sound at once.</summary>
public enum SoundMixType { Default = 0, Random = 0, Blend = 1 }

[Flags]
public enum SoundTypeMask { None = 0, Normal = 1, Music = 2, Speech = 4, Ambient = 8, All = 15 }

/// <summary>Why a sound pauses. It goes on when nothing is left.</summary>
[Flags]
enum PauseReasons
{
    None = 0,
    /// <summary>Somebody has paused it, by itself or with others.</summary>
    Asked = 1,
    /// <summary>Everything pauses.</summary>
    Suspended = 2,
    /// <summary>Its object is hidden.</summary>
    Hidden = 4,
}

/// <summary>The groups of the mixer.</summary>
public enum MixerType { None = 0, Music = 1, Ambient = 2, SFX = 3, Speech = 4, UI = 5, _Count = 6 }

/// <summary>The result of an operation. Values that are not negative mean success.</summary>
public enum HSndErr
{
    PART_OK = 1,
    OK = 0,
    FAIL = -1,
    EPARAMS = -2,
    EPOINTER = -3,
    NO_FREE_CHANNEL = -4,
    INVALID_CALL = -5,
    OUT_OF_MEMORY = -6,
}

/// <summary>The events of a sound that its listener gets.</summary>
public enum SFXCallbackMsgType { Undefine = 0, Start = 1, Stop = 2, Pause = 3, Resume = 4, Error = 5 }

/// <summary>The parts of a captured sound state.</summary>
[Flags]
public enum SystemStateType { NONE = 0, SFX_Normal = 1, SFX_Music = 2, SFX_Speech = 4, SFX_Ambient = 8, Callback = 16, Volume = 32, All = 255 }

public static class ConstDefine
{
    public static SoundTypeMask SoundTypeToMask(SoundType type) =>
        type is >= SoundType.Normal and < SoundType.Num ? (SoundTypeMask)(1 << (int)type) : SoundTypeMask.None;

    /// <summary>A sound without a type matches no mask.</summary>
    public static bool SoundTypeMaskMatch(SoundType type, SoundTypeMask mask) => (SoundTypeToMask(type) & mask) != 0;
}
