using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Launcher;

public sealed partial class DefaultResources
{
    const int ContentReady = 1;

    /// <summary>Whether something that the game waits for is there: one file, or a package of several parts.</summary>
    public sealed class LoadedContent
    {
        public enum Type { Single = 0, Multiple = 1 }

        public Type type;
        /// <summary>-1 when made, then 0, and 1 when it is ready.</summary>
        public int status = -1;
        public Dictionary<string, int>? children;

        public static implicit operator LoadedContent(int status) => new() { status = status };
    }

    public bool IsContentReady(string? name)
    {
        if (string.IsNullOrEmpty(name) || !m_loadedContents.TryGetValue(name, out LoadedContent? content)) return false;
        if (content.type == LoadedContent.Type.Single) return content.status == ContentReady;
        return UDebug.Ensure(content.children is { Count: > 0 }, $"Content '{name}' has no parts")
            && content.children!.All(static part => part.Key.Length > 0 && part.Value == ContentReady);
    }

    static void _SetMultipleContentLoadStatus(DefaultResources self, string pkgName, string? pkgSubName, int status)
    {
        if (string.IsNullOrEmpty(pkgSubName))
        {
            self.m_loadedContents[pkgName] = status;
            return;
        }
        if (!self.m_loadedContents.TryGetValue(pkgName, out LoadedContent? content)) self.m_loadedContents[pkgName] = content = new LoadedContent();
        content.type = LoadedContent.Type.Multiple;
        (content.children ??= [])[pkgSubName] = status;
    }
}
