using Morvek.Base;

namespace UniSound;

/// <summary>The switch with which the game starts its sound, and ends it.</summary>
public static class UniSoundSetup
{
    static bool s_initializeFailed, s_isSetUp;

    public static UniSoundSystem? system => Ensure() ? UniSoundSystem.sharedInstance : null;

    /// <summary>False, with one error in the log, where there can be no sound.</summary>
    public static bool Ensure()
    {
        if (UniSoundSystem.HasInitialized(out UniSoundSystem? sounds))
        {
            // Somebody was heard before: an update may have brought other definitions since.
            if (!s_isSetUp) sounds!.LoadBank(UniSoundSystem.SoundListFilePath, true);
            return s_isSetUp = true;
        }
        if (UniSoundSystem.InitializeAble())
        {
            ULogFile.Shared.instance.Log("UniSoundSystem.Initialize: {0}", UniSoundSystem.sharedInstance);
            return s_isSetUp = true;
        }
        if (s_initializeFailed) return false;
        s_initializeFailed = true;
        if (!UniSoundSystem.engineAudioIsDisabled) ULogFile.Shared.instance.LogError("UniSoundSystem.Initialize failed.");
        return false;
    }

    public static void Close() => UniSoundSystem.Close();
}
