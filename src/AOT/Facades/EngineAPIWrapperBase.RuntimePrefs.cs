/*
 * Keeps a process-wide table of values by name, in a Dataset that the first Set with a usable name
 * creates; until then reads and removals answer false.
 */
namespace Morvek.Base;

public partial class EngineAPIWrapperBase
{
    /// <summary>Values by name, of any type that a dataset holds. Never written to storage. Main thread only.</summary>
    public static class RuntimePrefsAPI
    {
        static Dataset? _storage;

        public static void Set<T>(string? name, T value)
        {
            if (string.IsNullOrEmpty(name)) return;
            _storage ??= new Dataset();
            _storage.Set(name, value);
        }

        public static bool TryGetValue<T>(string? name, out T? value)
        {
            // A null or empty name gets the same answer as a store nobody has written to: false,
            // with value set to default.
            if (_storage != null && !string.IsNullOrEmpty(name)) return _storage.TryGetValue(name, out value);
            value = default;
            return false;
        }

        public static bool HasValue(string? name) => _storage != null && !string.IsNullOrEmpty(name) && _storage.Contains(name);

        public static bool Remove(string? name) => _storage != null && !string.IsNullOrEmpty(name) && _storage.Remove(name);
    }
}
