using System.Collections.Concurrent;
using System.Threading;

namespace Engine;

/// <summary>Numbers for the names of shader properties, the same as long as the process runs. Any thread.</summary>
static class ShaderNames
{
    static readonly ConcurrentDictionary<string, int> s_ids = new();
    static int s_last;

    internal static int ToId(string name) => s_ids.GetOrAdd(name, static _ => Interlocked.Increment(ref s_last));
}
