/*
 * Counts sounds by tag, with small tags in an array and the others in a dictionary; starting a
 * tagged sound adds one and ending it takes one off.
 */
using System.Collections.Generic;

namespace UniSound;

partial class UniSoundSystemCore
{
    /// <summary>How many sounds with a tag play.</summary>
    public sealed class TaggedCounter
    {
        readonly uint[] _smallTags = new uint[32];
        readonly Dictionary<uint, uint> _otherTags = [];

        public void Add(uint tag)
        {
            if (tag < _smallTags.Length) _smallTags[tag]++;
            else _otherTags[tag] = Get(tag) + 1;
        }

        public void Remove(uint tag)
        {
            uint count = Get(tag);
            // Going below 0 would wrap the uint to its maximum, so a surplus call changes nothing.
            if (count == 0) return;
            if (tag < _smallTags.Length) _smallTags[tag]--;
            else if (count == 1) _otherTags.Remove(tag);
            else _otherTags[tag] = count - 1;
        }

        public uint Get(uint tag) => tag < _smallTags.Length ? _smallTags[tag] : _otherTags.GetValueOrDefault(tag);
    }
}
