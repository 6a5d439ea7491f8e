using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>The plain part of a dynamic value: all members lie over each other from the first byte on.</summary>
    [StructLayout(LayoutKind.Explicit, Size = Size)]
    public struct PODValue
    {
        public const int Size = 16;

        public static readonly PODValue zero;

        [FieldOffset(0)] public bool _Boolean;
        [FieldOffset(0)] public char _Char;
        [FieldOffset(0)] public sbyte _SByte;
        [FieldOffset(0)] public byte _Byte;
        [FieldOffset(0)] public short _Int16;
        [FieldOffset(0)] public ushort _UInt16;
        [FieldOffset(0)] public int _Int32;
        [FieldOffset(0)] public uint _UInt32;
        [FieldOffset(0)] public long _Int64;
        [FieldOffset(0)] public ulong _UInt64;
        [FieldOffset(0)] public nint _IntPtr;
        [FieldOffset(0)] public nuint _UIntPtr;
        [FieldOffset(0)] public Color32 _Color32;
        [FieldOffset(0)] public Vector2Int _Vector2Int;
        [FieldOffset(0)] public Vector3Int _Vector3Int;
        [FieldOffset(0)] public Vector4Int _Vector4Int;
        [FieldOffset(0)] public float _Single;
        [FieldOffset(0)] public Vector2 _Vector2;
        [FieldOffset(0)] public Vector3 _Vector3;
        [FieldOffset(0)] public Vector4 _Vector4;
        [FieldOffset(0)] public Quaternion _Quaternion;
        [FieldOffset(0)] public Color _Color;
        [FieldOffset(0)] public double _Double;
        [FieldOffset(0)] public decimal _Decimal;
        [FieldOffset(0)] public Bytes _Buffer;

        /// <summary>
        /// The value as bytes. It is no fixed buffer, because the compiler adds a stack guard to every method that uses a struct with one.
        /// </summary>
        [InlineArray(Size)]
        public struct Bytes
        {
            byte _first;
        }
    }
}
