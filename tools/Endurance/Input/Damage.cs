using System;
using System.Text;

namespace Endurance;

/// <summary>What a bad disk, a broken line or somebody with ideas makes of a file.</summary>
enum Damage
{
    /// <summary>There is no file any more.</summary>
    Gone,
    Empty,
    Half,
    /// <summary>Some bytes have other values.</summary>
    Changed,
    /// <summary>All bytes are random.</summary>
    Noise,
    /// <summary>An object without members.</summary>
    Void,
    /// <summary>Well-formed JSON with nothing in it that the game expects.</summary>
    Foreign,
}

static class DamageExtensions
{
    const int BytesPerChange = 400, MostChanges = 50;

    extension(Damage damage)
    {
        internal byte[] Apply(byte[] data, Random random)
        {
            switch (damage)
            {
                case Damage.Half: return data[..(data.Length / 2)];
                case Damage.Changed:
                    byte[] changed = [.. data];
                    for (int i = Math.Min(MostChanges, 1 + data.Length / BytesPerChange); i > 0 && data.Length > 0; i--)
                        changed[random.Next(data.Length)] ^= (byte)random.Next(1, 256);
                    return changed;
                case Damage.Noise:
                    byte[] noise = new byte[data.Length];
                    random.NextBytes(noise);
                    return noise;
                case Damage.Void: return "{}"u8.ToArray();
                case Damage.Foreign:
                    return Encoding.UTF8.GetBytes("""[[{"version":-1,"name":[],"files":{"../../outside":null}},99999999999999999999],"\u0000",{}]""");
                default: return [];
            }
        }
    }
}
