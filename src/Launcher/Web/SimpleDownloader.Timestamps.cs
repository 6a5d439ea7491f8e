/*
 * Reads, keeps and applies the time stamps of addresses, with LocalPrefs as the store.
 * ParseTimestampFromURL splits an address into its bare form and its digits, and
 * GetWebRequestTimestampKey makes the key from the bare form, so an address finds the same entry
 * with or without its stamp. ApplyTimestampForURL takes a bare address and adds a stamp; saving
 * and deleting take the stamped address that came of it.
 */
using System;
using Morvek.Base;

namespace Morvek.Core.Net;

// An address can carry a time stamp that leads past old copies on the way. One that gave the right file is kept and used again.
public static partial class SimpleDownloader
{
    const string FirstParameter = "?timestamp=", FurtherParameter = "&timestamp=";
    const string TimestampKeyPrefix = "__DOWNLOAD_TIMESTAMP__(";

    /// <summary>The digits of the time stamp, or an empty text; and the address without it.</summary>
    public static string ParseTimestampFromURL(string? url, out string originalUrl)
    {
        originalUrl = url ?? "";
        // The further parameter is looked for first. "a/b.txt?v=2&timestamp=17" gives "17" and
        // leaves "a/b.txt?v=2".
        string parameter = originalUrl.Contains(FurtherParameter, StringComparison.Ordinal) ? FurtherParameter : FirstParameter;
        int start = originalUrl.IndexOf(parameter, StringComparison.Ordinal);
        if (start < 0) return "";
        ReadOnlySpan<char> rest = originalUrl.AsSpan(start + parameter.Length);
        // Negative when only digits follow up to the end, or nothing at all; then the whole rest
        // is taken.
        int length = rest.IndexOfAnyExceptInRange('0', '9');
        string timestamp = (length < 0 ? rest : rest[..length]).ToString();
        // Without digits the address stays as it came, parameter included.
        if (timestamp.Length > 0) originalUrl = originalUrl.Replace(parameter + timestamp, "");
        return timestamp;
    }

    public static string GetWebRequestTimestampKey(string? url, out string timestamp) => GetWebRequestTimestampKey(url, out _, out timestamp);

    public static string GetWebRequestTimestampKey(string? url, out string originalUrl, out string timestamp)
    {
        timestamp = ParseTimestampFromURL(url, out originalUrl);
        // The bare address "a/b.txt" gives "__DOWNLOAD_TIMESTAMP__(a/b.txt)"; an empty address
        // gives an empty key.
        return originalUrl.Length == 0 ? "" : $"{TimestampKeyPrefix}{originalUrl})";
    }

    public static bool SaveTimestampForURL(string? url, bool withLog = false) => SaveTimestampForURL(url, out _, out _, withLog);

    public static bool SaveTimestampForURL(string? url, out string originalUrl, out string timestamp, bool withLog = false)
    {
        string key = GetWebRequestTimestampKey(url, out originalUrl, out timestamp);
        if (timestamp.Length == 0) return false;
        // Writes only a changed stamp, which spares a save; the result is true in both cases.
        if (LocalPrefs.GetString(key) != timestamp)
        {
            LocalPrefs.SetString(key, timestamp);
            LocalPrefs.Save();
        }
        if (withLog) ULogFile.Shared.instance.GLog(GroupName, "Save timestamp for url '{0}': '{1}'", originalUrl, timestamp);
        return true;
    }

    public static bool DeleteTimestampForURL(string? url, bool withLog = false) => DeleteTimestampForURL(url, out _, out _, withLog);

    public static bool DeleteTimestampForURL(string? url, out string originalUrl, out string timestamp, bool withLog = false)
    {
        string key = GetWebRequestTimestampKey(url, out originalUrl, out timestamp);
        // An address without a stamp deletes nothing, even if one is kept for it. The digits given
        // are not compared with the kept ones.
        if (timestamp.Length == 0 || !LocalPrefs.HasKey(key)) return false;
        LocalPrefs.DeleteKey(key);
        LocalPrefs.Save();
        if (withLog) ULogFile.Shared.instance.GLog(GroupName, "Delete timestamp for url '{0}': '{1}'", originalUrl, timestamp);
        return true;
    }

    public static bool TryGetTimestamp(string? url, out string timestamp)
    {
        string key = GetWebRequestTimestampKey(url, out string present);
        // Callers must pass the bare address, or ApplyTimestampForURL would append a second stamp.
        UDebug.Ensure(present.Length == 0, "The address has a time stamp already.");
        timestamp = LocalPrefs.GetString(key);
        return timestamp.Length > 0;
    }

    /// <summary>The address with the kept time stamp, or with the present time.</summary>
    public static string ApplyTimestampForURL(string url)
    {
        // The present time is not stored here; that takes a call of SaveTimestampForURL with the
        // address returned.
        if (!TryGetTimestamp(url, out string timestamp)) timestamp = Utils.NowUnixTimeMS().ToString();
        // With 17 kept, "a/b.txt" becomes "a/b.txt?timestamp=17", while "a/b.txt?v=2" gets
        // "&timestamp=17", the two forms that ParseTimestampFromURL looks for.
        return url + (url.Contains('?') ? FurtherParameter : FirstParameter) + timestamp;
    }
}
