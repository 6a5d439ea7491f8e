using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>
/// Who works on the game, by the accounts of the source control. The list is filled by the project that uses it, so the queries find nobody here.
/// </summary>
public sealed class SVNUsers : DataAsset
{
    /// <summary>The roles of a person in the project.</summary>
    [Flags]
    public enum Flags
    {
        SE = 1, GD = 1 << 1, GD_AUDIO = 1 << 2, GD_LEVEL = 1 << 3, GD_SYSTEM = 1 << 4, GD_BATTLE = 1 << 5, GD_NUMERICAL = 1 << 6,
        ART = 1 << 7, ART_UI = 1 << 8, ART_VFX = 1 << 9, ART_LEVEL = 1 << 10, ART_CONCEPT = 1 << 11, ART_ANIMATION = 1 << 12, ART_MODEL = 1 << 13,
        TA = 1 << 14, QA = 1 << 15, PD = 1 << 16, BUILDBOT = 1 << 17,
    }

    public List<Info> m_users = [];

    public struct Info : IEquatable<Info>, IComparable<Info>
    {
        public string user_name, name;
        /// <summary>The leader's account; empty for a leader.</summary>
        public string leader;
        public bool resigned;
        [EnumFlags] public Flags flags;
        public string device_guid;

        public readonly string real_name => name;
        public readonly bool isLeader => string.IsNullOrEmpty(leader);

        public readonly bool Equals(Info other) => (user_name, name, flags, leader) == (other.user_name, other.name, other.flags, other.leader);
        public override readonly bool Equals(object? other) => other is Info info && Equals(info);
        public override readonly int GetHashCode() => HashCode.Combine(user_name, name, flags, leader);

        public readonly int CompareTo(Info other)
        {
            int order = ((int)flags).CompareTo((int)other.flags);
            if (order == 0) order = string.Compare(leader, other.leader, StringComparison.CurrentCulture);
            if (order == 0) order = string.Compare(user_name, other.user_name, StringComparison.CurrentCulture);
            return order != 0 ? order : string.Compare(name, other.name, StringComparison.CurrentCulture);
        }
    }

    public static Info? GetCurrentInfo() => null;
    public static Info? FindByUserName(string userName) => null;
    public static Info? FindByNativeName(string name) => null;
    public static Info? FindByLeaderName(string leader) => null;
    public static string GetCurrent() => "";
    public static List<Info>? GetAll() => null;
}
