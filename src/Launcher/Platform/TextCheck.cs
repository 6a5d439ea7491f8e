/*
 * Describes the data of a text moderation request and its answer, and computes the request's
 * signature. The argument classes build on each other, so an ExArgs also carries the fields of
 * BaseArgs and CommonArgs. GenSignature works on a dictionary, not on these classes, so the caller
 * must bring the same values into both. An answer arrives as GenericRespose, whose result is still
 * raw JSON.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;

namespace DistChannelSDK.Netease.Yidun;

/// <summary>
/// The records and the signature with which a web service is asked whether a text may be shown. The caller sends them, and has the account's keys.
/// </summary>
public static class TextCheck
{
    public static long GetTimestamp() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    /// <param name="parameters">Everything that is sent except the signature.</param>
    public static string GenSignature(string secretKey, Dictionary<string, string> parameters)
    {
        // Names and values are joined without separators, and the key goes last: b=2 and a=1 with
        // the key K give "a1b2K", which is then hashed.
        var text = new StringBuilder();
        // Ordinal order compares character codes, so the result does not depend on the device's
        // language; "B" comes before "a".
        foreach ((string name, string value) in parameters.OrderBy(static pair => pair.Key, StringComparer.Ordinal)) text.Append(name).Append(value);
        return StringUtils.HashString_MD5(text.Append(secretKey).ToString());
    }

    public class CommonArgs
    {
        public string? secretId, businessId;
        public long timestamp;
        public int nonce;
        public string? signatureMethod, signature;
    }

    public class BaseArgs : CommonArgs
    {
        public string? dataId, content, title;
        public int dataType;
        public string? version, callback;
        public long publishTime;
        public string? callbackUrl, checkLabels, category, subProduct;
    }

    public class ExArgs : BaseArgs
    {
        public string? ip, relatedKeys, extStr1, extStr2;
        public long extLon1, extLon2;
        public string? extension;
    }

    public class GenericRespose
    {
        public int code;
        public string? msg;
        /// <summary>The service's answer, from which a <see cref="Result"/> is read.</summary>
        public JsonNode? result;
    }

    /// <summary>
    /// Each part may be null, so test it before reading.
    /// </summary>
    public class Result
    {
        public AntiSpam? antispam;
        public AntiCheat? anticheat;
        public EmotionAnalysis? emotionAnalysis;
        public UserRisk? userRisk;
    }

    public class AntiSpam
    {
        /// <summary>
        /// Numbered by position: Pass is 0, Review 1, Delete 2. Reordering changes these numbers,
        /// and comparing with the int field below needs a cast.
        /// </summary>
        public enum Action { Pass, Review, Delete }

        public int action, censorType;
        public string? strategyVersion, taskId;
        public string[]? lang;
        public bool isRelatedHit;
        public Label[]? labels;

        public class Label
        {
            public int label;
            /// <summary>
            /// Kept as a JSON tree, as are the details, so the reader has to check its shape.
            /// </summary>
            public JsonNode? subLabels;
            public int level;
            public JsonNode? details;
        }
    }

    public class AntiCheat
    {
        public string? taskId;
        public int action;
        public JsonNode? hitInfos;
    }

    public class EmotionAnalysis
    {
        public string? taskId, sentiment;
        public float positiveProb, negativeProb;
    }

    public class UserRisk
    {
        public string? taskId, dataId, account;
        public int accountLevel;
    }
}
