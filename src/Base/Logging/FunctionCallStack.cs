using System;

namespace Morvek.Base;

/// <summary>The regions of code that run at the moment, kept by the code itself with <see cref="FunctionCallStackScope"/>.</summary>
public sealed class FunctionCallStack
{
    public struct Info
    {
        public string? path;
        public int line;
        public int id;
        public int guid;
        public string? extra;
    }

    static readonly FunctionCallStack _sharedInstance = new();

    public static FunctionCallStack sharedInstance => _sharedInstance;

    public string Dump(bool compact) => "";
    public bool Exists(Predicate<Info>? match) => false;
    public bool HasAnyExtraInfo() => HasAnyExtraInfo(out _);

    public bool HasAnyExtraInfo(out string? extra)
    {
        extra = null;
        return false;
    }
}
