using Morvek.Base;

namespace UniSound;

/// <summary>The switch with which the game starts its sound, and ends it.</summary>
public static class UniSoundSetup
{
    static bool s_initializeFailed;

    public static UniSoundSystem? system => Ensure() ? UniSoundSystem.sharedInstance : null;

    /// <summary>False, with one error in the log, where there can be no sound.</summary>
    public static bool Ensure()
    {
        if (UniSoundSystem.HasInitialized()) return true;
        if (UniSoundSystem.InitializeAble())
        {
            // First the cache: the sounds of the bank are looked up while it is read.
            UniSoundBufferEx.InitializeCache();
            ULogFile.Shared.instance.Log("UniSoundSystem.Initialize: {0}", UniSoundSystem.sharedInstance);
            return true;
        }
        if (s_initializeFailed) return false;
        s_initializeFailed = true;
        if (!UniSoundSystem.engineAudioIsDisabled) ULogFile.Shared.instance.LogError("UniSoundSystem.Initialize failed.");
        return false;
    }

    public static void Close() => UniSoundSystem.Close();
}
