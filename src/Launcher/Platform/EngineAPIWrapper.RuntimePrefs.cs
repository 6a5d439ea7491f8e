namespace Morvek.Base;

public partial class EngineAPIWrapper
{
    /// <summary>The store of values for one run, under the name that it has beside the other services.</summary>
    public static class RuntimePrefs
    {
        public static void Set<T>(string? name, T value) => RuntimePrefsAPI.Set(name, value);
        public static bool TryGetValue<T>(string? name, out T? value) => RuntimePrefsAPI.TryGetValue(name, out value);
        public static bool HasValue(string? name) => RuntimePrefsAPI.HasValue(name);
        public static bool Remove(string? name) => RuntimePrefsAPI.Remove(name);
    }
}
