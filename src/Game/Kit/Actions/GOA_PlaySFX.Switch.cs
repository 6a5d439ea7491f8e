/*
 * Keeps the static on/off flag and hands its getter and setter to a Dataset as delegates through
 * ExportAPIs, so a holder of that set reaches the same flag. A changed value is logged, and the
 * clip banks found are then asked to load what they need.
 */
using System;
using Morvek.Base;
using ZUVovadar;

namespace GOActions;

// One switch for the sounds of all these components.
partial class GOA_PlaySFX
{
    static readonly Func<bool> s_get = static () => globalEnabled;
    static readonly Action<bool> s_set = static value => globalEnabled = value;
    static bool _globalEnabled = true;

    public static bool globalEnabled
    {
        get => _globalEnabled;
        set
        {
            if (_globalEnabled == value) return;
            // Stored before the loop, since ReloadAllWhenNeeded reads the flag and returns at once
            // while it is false.
            _globalEnabled = value;
            ULogFile.Shared.instance.Log("[GOA_PlaySFX] globalEnabled: {0}", value);
            // Banks that appeared while the sounds were off.
            try
            {
                foreach (GOU_AudioClipBank bank in FindObjectsOfType<GOU_AudioClipBank>()) bank.ReloadAllWhenNeeded();
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogError("Clips could not be loaded after the sounds were switched on: {0}", failure);
            }
        }
    }

    public static void ExportAPIs(Dataset? exports)
    {
        exports?.Set("API_get_globalEnabled", s_get);
        exports?.Set("API_set_globalEnabled", s_set);
    }
}
