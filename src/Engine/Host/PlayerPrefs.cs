using System;

namespace Engine;

/// <summary>Small settings of the player; written to disk at <see cref="Save"/> and at a clean quit only.</summary>
public static partial class PlayerPrefs
{
    public static bool HasKey(string key) => throw new NotImplementedException();
    public static int GetInt(string key, int fallback = 0) => throw new NotImplementedException();
    public static float GetFloat(string key, float fallback = 0) => throw new NotImplementedException();
    public static string GetString(string key, string fallback = "") => throw new NotImplementedException();
    public static void SetInt(string key, int value) => throw new NotImplementedException();
    public static void SetFloat(string key, float value) => throw new NotImplementedException();
    public static void SetString(string key, string value) => throw new NotImplementedException();
    public static void DeleteKey(string key) => throw new NotImplementedException();
    public static void DeleteAll() => throw new NotImplementedException();
    public static void Save() => throw new NotImplementedException();
}
