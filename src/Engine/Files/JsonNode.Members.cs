/*
 * Stores an object's members in two parallel arrays, with a dictionary from name to place that is
 * built on the first lookup past 16 members. The owning node holds the count and passes it to each
 * call, so the length of an array only tells its room. A removal drops the dictionary, since the
 * later places shift.
 */
using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class JsonNode
{
    /// <summary>Names and values of an object, in order.</summary>
    sealed class Members
    {
        const int Indexed = 16;

        public string[] Names = [];
        public JsonNode[] Values = [];
        Dictionary<string, int>? _places;

        public void Add(int count, string name, JsonNode value)
        {
            if (count == Names.Length)
            {
                Array.Resize(ref Names, Math.Max(4, count * 2));
                Array.Resize(ref Values, Names.Length);
            }
            (Names[count], Values[count]) = (name, value);
            // A repeated name now leads to its later place, as it does in the backward search of
            // Find.
            if (_places != null) _places[name] = count;
        }

        /// <summary>The place of the last member of that name, or -1.</summary>
        public int Find(int count, string name)
        {
            if (count > Indexed) return (_places ??= Places(count)).GetValueOrDefault(name, -1);
            for (int i = count - 1; i >= 0; i--)
                if (Names[i] == name) return i;
            return -1;
        }

        Dictionary<string, int> Places(int count)
        {
            var places = new Dictionary<string, int>(count);
            for (int i = 0; i < count; i++) places[Names[i]] = i;
            return places;
        }

        public void RemoveAt(int count, int index)
        {
            // With 5 members and index 1, places 2 to 4 move to 1 to 3, and place 4 is emptied.
            Names.AsSpan(index + 1, count - index - 1).CopyTo(Names.AsSpan(index));
            Values.AsSpan(index + 1, count - index - 1).CopyTo(Values.AsSpan(index));
            (Names[count - 1], Values[count - 1]) = (null!, null!);
            _places = null;
        }

        public void Clear(int count)
        {
            Names.AsSpan(0, count).Clear();
            Values.AsSpan(0, count).Clear();
            _places = null;
        }
    }
}
