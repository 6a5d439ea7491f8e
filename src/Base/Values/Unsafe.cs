namespace Morvek.Base;

/// <summary>Raw memory: callers vouch for the addresses and sizes.</summary>
public static unsafe partial class Unsafe
{
    /// <summary>Reads a value of an enumeration as an integer and back, without boxing.</summary>
    internal static class serialize_enum_helper<T>
    {
        internal static class _I2E
        {
            public static int ToInt32(T value) => (int)_L2E.ToInt64(value);

            public static T ToEnum(int value)
            {
                long wide = (uint)value;
                return SysUnsafe.As<long, T>(ref wide);
            }
        }

        internal static class _L2E
        {
            /// <summary>A narrower value is filled up with zeros, also a negative one.</summary>
            public static long ToInt64(T value)
            {
                long wide = 0;
                SysUnsafe.As<long, T>(ref wide) = value;
                return wide;
            }
        }
    }
}
