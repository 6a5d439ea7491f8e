namespace Engine;

/// <summary>Small settings of the player; written to disk at <see cref="Save"/> and at a clean quit only.</summary>
public static class PlayerPrefs
{
    internal static readonly ValueStore Store = new(() => $"{Application.persistentDataPath}/preferences.json");

    public static bool HasKey(string key) => Store.Has(key);

    /// <summary>A value of another kind gives the fallback, here and below.</summary>
    public static int GetInt(string key, int fallback = 0) => Store.Get(key).I ?? fallback;
    public static float GetFloat(string key, float fallback = 0) => Store.Get(key).F ?? fallback;
    public static string GetString(string key, string fallback = "") => Store.Get(key).S ?? fallback;

    public static void SetInt(string key, int value) => Store.Set(key, new(I: value));
    public static void SetFloat(string key, float value) => Store.Set(key, new(F: value));
    public static void SetString(string key, string? value) => Store.Set(key, new(S: value ?? ""));

    public static void DeleteKey(string key) => Store.Delete(key);
    public static void DeleteAll() => Store.DeleteAll();
    public static void Save() => Store.Save();

    /// <summary>Takes in what other games in the same folder have saved meanwhile.</summary>
    public static void Refresh() => Store.Refresh();
}
