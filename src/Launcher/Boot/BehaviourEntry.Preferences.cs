/*
 * Routes the writes and deletions of LocalPrefs to PlayerPrefs and keeps LocalPrefsKeyRecorder in
 * step, which gives ClearOldVersionAppCaches its list of keys.
 */
using Engine;
using Morvek.Base;

namespace Launcher;

public partial class BehaviourEntry
{
    /// <summary>Writing goes through to the engine's store, and each key is noted on the way.</summary>
    internal static void SetupLocalPrefs() => LocalPrefs.hooks = new LocalPrefs.Hooks
    {
        DeleteAll = static () =>
        {
            LocalPrefsKeyRecorder.DeleteAll();
            PlayerPrefs.DeleteAll();
        },
        Save = static () =>
        {
            LocalPrefsKeyRecorder.Save();
            PlayerPrefs.Save();
        },
        DeleteKey = static key =>
        {
            LocalPrefsKeyRecorder.DeleteKey(key);
            PlayerPrefs.DeleteKey(key);
        },
        SetInt = static (key, value) =>
        {
            // Noted before the write: should the write throw, the list has a name too many, not a
            // stored value that the clean-up cannot find.
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetInt(key, value);
        },
        SetFloat = static (key, value) =>
        {
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetFloat(key, value);
        },
        SetString = static (key, value) =>
        {
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetString(key, value);
        },
    };
}
