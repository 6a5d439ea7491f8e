using System.Runtime.CompilerServices;
using System.Text.Json;

namespace Engine;

/// <summary>How values of one type are copied, read and written.</summary>
abstract class StoredValue
{
    /// <summary>Bytes of a value that is copied as it stands; 0 when copying takes more than that.</summary>
    internal abstract int PlainSize { get; }

    internal abstract void Copy(ref byte from, ref byte to, CopyContext context);

    /// <summary>Throws when the text holds something else; the target then keeps its value. Of a list only the elements in question do.</summary>
    internal abstract void Read(JsonElement json, ref byte target, ReadContext context);

    internal abstract void Write(ref byte source, Utf8JsonWriter writer, WriteContext context);
}

abstract class StoredValue<T> : StoredValue
{
    internal override int PlainSize => 0;

    internal abstract void Copy(in T from, ref T to, CopyContext context);
    internal abstract void Read(JsonElement json, ref T target, ReadContext context);
    internal abstract void Write(in T source, Utf8JsonWriter writer, WriteContext context);

    internal sealed override void Copy(ref byte from, ref byte to, CopyContext context) =>
        Copy(in Unsafe.As<byte, T>(ref from), ref Unsafe.As<byte, T>(ref to), context);

    internal sealed override void Read(JsonElement json, ref byte target, ReadContext context) =>
        Read(json, ref Unsafe.As<byte, T>(ref target), context);

    internal sealed override void Write(ref byte source, Utf8JsonWriter writer, WriteContext context) =>
        Write(in Unsafe.As<byte, T>(ref source), writer, context);
}
