using System.Collections.Generic;

namespace Engine.Tests.Objects;

/// <summary>Base of test components that write down which callback ran when.</summary>
abstract class Recorder : Behaviour
{
    internal static readonly List<string> Log = [];

    internal static string Take()
    {
        string all = string.Join(' ', Log);
        Log.Clear();
        return all;
    }

    protected void Note(string what) => Log.Add($"{GetType().Name}.{what}");
}
