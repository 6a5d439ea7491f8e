using System.Collections.Concurrent;
using System.Threading;

namespace Engine;

/// <summary>Numbers for the names of shader properties and keywords, the same as long as the process runs. Any thread.</summary>
static class ShaderNames
{
    static readonly ConcurrentDictionary<string, int> s_ids = new();
    static readonly ConcurrentDictionary<int, string> s_names = new();
    static int s_last;

    internal static int ToId(string name)
    {
        if (s_ids.TryGetValue(name, out int id)) return id;
        id = s_ids.GetOrAdd(name, static _ => Interlocked.Increment(ref s_last));
        s_names[id] = name;
        return id;
    }

    internal static string ToName(int id) => s_names.TryGetValue(id, out string? name) ? name : "";
}
