using System;
using System.Text;
using Engine;
using Morvek.Base;

namespace PlumeGame.Login;

/// <summary>What lets a player in without a password. Earlier builds kept it in the preferences: it is moved out of them when it is asked for.</summary>
public static class LoginSecrets
{
    /// <summary>Stored values are read with these, so they stay.</summary>
    public const byte SignKey = 0x5A, RequestKey = 0xA7;

    /// <summary>Stars in place of the secret, for the log.</summary>
    public static string Hide(string secret) => new('*', secret.Length);

    public static string Get(string key)
    {
        Move(key);
        return SecureStore.GetString(key);
    }

    public static void Set(string key, string value)
    {
        LocalPrefs.DeleteKey(key);
        SecureStore.SetString(key, value);
        Save();
    }

    /// <summary>Deletes the values, and tells whether there was any.</summary>
    public static bool Delete(params ReadOnlySpan<string> keys)
    {
        bool isAny = false;
        foreach (string key in keys)
        {
            if (!SecureStore.HasKey(key) && !LocalPrefs.HasKey(key)) continue;
            SecureStore.DeleteKey(key);
            LocalPrefs.DeleteKey(key);
            isAny = true;
        }
        if (isAny) Save();
        return isAny;
    }

    /// <summary>Empty when there is none, and when it cannot be read.</summary>
    public static string GetScrambled(string key, byte scramble)
    {
        try
        {
            return Encoding.UTF8.GetString(Scramble(Convert.FromBase64String(Get(key)), scramble));
        }
        catch (FormatException e)
        {
            ULogFile.Shared.instance.LogException(e);
            return "";
        }
    }

    /// <summary>An empty text deletes the value.</summary>
    public static void SetScrambled(string key, string? text, byte scramble)
    {
        if (string.IsNullOrEmpty(text)) Delete(key);
        else Set(key, Convert.ToBase64String(Scramble(Encoding.UTF8.GetBytes(text), scramble)));
    }

    /// <summary>Encodes the bytes; a second call gives them back.</summary>
    static byte[] Scramble(byte[] bytes, byte key)
    {
        foreach (ref byte value in bytes.AsSpan()) value ^= key;
        return bytes;
    }

    static void Move(string key)
    {
        if (!LocalPrefs.HasKey(key)) return;
        if (!SecureStore.HasKey(key)) SecureStore.SetString(key, LocalPrefs.GetString(key));
        LocalPrefs.DeleteKey(key);
        Save();
    }

    static void Save()
    {
        SecureStore.Save();
        LocalPrefs.Save();
    }
}
