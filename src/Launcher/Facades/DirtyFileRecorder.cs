/*
 * Finds the editor's recorder by reflection when addPath is first read and keeps it. In a player
 * addPath is null, so callers must check it.
 */
using System;
using Morvek.Base;

namespace PlumeGame.Authoring;

/// <summary>Tells an editor's tools which files were changed. Does nothing in a player.</summary>
public static class DirtyFileRecorder
{
    static Action<string>? s_addPath;

    /// <summary>
    /// A null is not kept, so a failed search is repeated at the next read.
    /// </summary>
    public static Action<string>? addPath => s_addPath ??= FindRecorder();

    static Action<string>? FindRecorder()
    {
        if (!EngineUtils.isEditor) return null;
        Type? recorder = Utils.FindTypeInAssembly("PlumeGame.Authoring.DirtyFileRecorder", EngineUtils.Assembly_Host_Editor);
        return Utils.RflxGetValue(recorder, nameof(addPath)) as Action<string>;
    }

    public struct Scope(string path) : IDisposable
    {
        public string? path = path;
        public string? hash = "";

        /// <summary>
        /// A second call finds path null and does nothing.
        /// </summary>
        public void Dispose()
        {
            if (path != null) (path, hash) = (null, null);
        }
    }
}
