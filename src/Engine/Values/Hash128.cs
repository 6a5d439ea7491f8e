/*
 * Holds 128 bits as two 64-bit halves, the low one first.
 */
namespace Engine;

public partial struct Hash128
{
    public ulong low, high;

    public Hash128(ulong low, ulong high) => (this.low, this.high) = (low, high);
}
