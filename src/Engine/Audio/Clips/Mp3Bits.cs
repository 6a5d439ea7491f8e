using System;

namespace Engine;

/// <summary>Reads numbers of some bits each; behind the end there are zeros.</summary>
ref struct Mp3Bits(ReadOnlySpan<byte> data)
{
    readonly ReadOnlySpan<byte> _data = data;

    /// <summary>In bits.</summary>
    internal int Place;

    internal int Read(int count)
    {
        int bits = 0;
        for (; count > 0; count--, Place++) bits = bits << 1 | (Place >> 3 < _data.Length ? _data[Place >> 3] >> 7 - (Place & 7) & 1 : 0);
        return bits;
    }

    /// <param name="tree">See <see cref="Mp3Codes"/>.</param>
    internal int ReadCode(short[]? tree)
    {
        int at = 0;
        if (tree == null) return 0;
        do at = tree[at + Read(1)];
        while (at >= 0);
        return ~at;
    }
}
