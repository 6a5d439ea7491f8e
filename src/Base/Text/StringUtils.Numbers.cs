using System.Linq;

namespace Morvek.Base;

public static partial class StringUtils
{
    const int MostCachedNumbers = 1024;

    static readonly string[] _Int2StringLut = [.. Enumerable.Range(0, 101).Select(i => i.ToString())];
    static readonly DataCache<int, string> _Int2StringCache = new(-1);

    /// <summary>The decimal text; numbers that are asked for again and again share one. Any thread.</summary>
    public static string IntToString(int value)
    {
        if ((uint)value < (uint)_Int2StringLut.Length) return _Int2StringLut[value];
        lock (_Int2StringCache)
        {
            if (_Int2StringCache.TryGetValue(value, out string? text, true)) return text;
            text = value.ToString();
            if (_Int2StringCache.Count < MostCachedNumbers) _Int2StringCache.Add(value, text);
            return text;
        }
    }
}
