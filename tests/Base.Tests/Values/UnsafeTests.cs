/*
 * Checks the raw memory helpers on stack buffers.
 */
using Engine;

namespace Morvek.Base.Tests.Values;

public unsafe class UnsafeTests
{
    [Fact]
    public void Bytes_compare_unsigned()
    {
        byte* a = stackalloc byte[] { 1, 0x80, 0 }, b = stackalloc byte[] { 1, 0x7F, 0xFF };
        // The results are differences of unsigned bytes: 0 - 255 = -255. A negative length
        // compares nothing and gives 0.
        Assert.Equal((1, -255, 0, 0), (Unsafe.memcmp(a, b, 3), Unsafe.memcmp(a + 2, b + 2, 1), Unsafe.memcmp(a, b, 1), Unsafe.memcmp(a, b, -1)));
    }

    [Fact]
    public void Values_are_copied_only_where_they_fit()
    {
        byte* room = stackalloc byte[16];
        var vector = new Vector3(1, 2, 3);
        string text = "x";
        // A Vector3 needs 12 bytes, so 11 copy nothing; references are refused whatever the room.
        Assert.Equal((0, 12, 0), (Unsafe.memcpy(room, ref vector, 11), Unsafe.memcpy(room, ref vector, 16), Unsafe.memcpy(room, ref text, 16)));
        Assert.Equal((vector, null), (Unsafe.deref<Vector3>(room), Unsafe.deref<string>(room)));
    }
}
