namespace Engine;

/// <summary>The calls of <see cref="PlayerPrefs"/> for credentials: the file is encrypted and open to its owner only.</summary>
public static class SecureStore
{
    internal static readonly EncryptedStore Store =
        new(() => $"{Application.persistentDataPath}/secure.bin", () => $"{Application.keyStorePath}/secure.key");

    public static bool HasKey(string key) => Store.Has(key);

    public static int GetInt(string key, int fallback = 0) => Store.Get(key).I ?? fallback;
    public static float GetFloat(string key, float fallback = 0) => Store.Get(key).F ?? fallback;
    public static string GetString(string key, string fallback = "") => Store.Get(key).S ?? fallback;

    public static void SetInt(string key, int value) => Store.Set(key, new(I: value));
    public static void SetFloat(string key, float value) => Store.Set(key, new(F: value));
    public static void SetString(string key, string? value) => Store.Set(key, new(S: value ?? ""));

    public static void DeleteKey(string key) => Store.Delete(key);
    public static void DeleteAll() => Store.DeleteAll();
    /// <summary>Those whose names begin so.</summary>
    public static void DeleteAll(string prefix) => Store.DeleteAll(prefix);
    public static void Save() => Store.Save();

    /// <inheritdoc cref="PlayerPrefs.Refresh"/>
    public static void Refresh() => Store.Refresh();
}
