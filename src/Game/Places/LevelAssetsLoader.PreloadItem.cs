/*
 * Describes one load request as a value: its equality lets the set of accepted items refuse
 * duplicates, and its sort order decides what is loaded first.
 */
using System;
using System.Runtime.CompilerServices;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

partial class LevelAssetsLoader
{
    /// <summary>One thing that is to be loaded.</summary>
    /// <param name="instance">A number of the caller's; 0 without one.</param>
    public readonly record struct PreloadItem(PreloadType type, string name, SpriteManager.SpriteKey sprite, int instance, Dataset? extra) : IComparable<PreloadItem>
    {
        public bool Equals(PreloadItem other) =>
            type == other.type && name == other.name && sprite == other.sprite && instance == other.instance && ReferenceEquals(extra, other.extra);

        /// <summary>
        /// Hashes extra by identity, as Equals compares it, so the hash stays the same after Free,
        /// while the item is still in the set. Leaving out the sprite costs no more than
        /// collisions.
        /// </summary>
        public override int GetHashCode() => HashCode.Combine(type, name, instance, RuntimeHelpers.GetHashCode(extra));

        /// <summary>The queue is worked off from its end.</summary>
        public int CompareTo(PreloadItem other)
        {
            // Types are reversed, names are not: Prefab c, VFX a, VFX b is the sorted order, so b
            // loads first, then a, then c.
            int order = other.type.CompareTo(type);
            if (order == 0) order = string.CompareOrdinal(name, other.name);
            if (order == 0) order = sprite.CompareTo(other.sprite);
            return order != 0 ? order : instance.CompareTo(other.instance);
        }

        public override string ToString() => $"type: {type}, name: {name}";

        internal void Free() => extra?.Dispose();
    }
}
