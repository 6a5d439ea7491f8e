using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Launcher;

/// <summary>Something that the game waits for: one file, or a package of several parts.</summary>
public sealed class LoadedContent
{
    public enum Type { Single = 0, Multiple = 1 }

    public Type type;
    /// <summary>-1 for a new record, 0 while it is loading, 1 when it is ready.</summary>
    public int status = -1;
    public Dictionary<string, int>? children;
}

/// <summary>What the launcher has loaded so far, by name.</summary>
sealed class ContentStates
{
    internal const int Waiting = 0, Ready = 1;

    readonly Dictionary<string, LoadedContent> _contents = [];

    internal bool IsReady(string? name)
    {
        if (string.IsNullOrEmpty(name) || !_contents.TryGetValue(name, out LoadedContent? content)) return false;
        if (content.type == LoadedContent.Type.Single) return content.status == Ready;
        return UDebug.Ensure(content.children is { Count: > 0 }, $"Content '{name}' has no parts")
            && content.children!.All(static part => part.Key.Length > 0 && part.Value == Ready);
    }

    internal void Set(string name, int status) => _contents[name] = new LoadedContent { status = status };

    /// <param name="part">Null or empty when the package is one whole.</param>
    internal void Set(string package, string? part, int status)
    {
        if (string.IsNullOrEmpty(part))
        {
            Set(package, status);
            return;
        }
        if (!_contents.TryGetValue(package, out LoadedContent? content)) _contents[package] = content = new LoadedContent();
        content.type = LoadedContent.Type.Multiple;
        (content.children ??= [])[part] = status;
    }

    /// <summary>Marks something as no longer loaded.</summary>
    internal void Withdraw(string name)
    {
        if (_contents.ContainsKey(name)) Set(name, Waiting);
    }
}
