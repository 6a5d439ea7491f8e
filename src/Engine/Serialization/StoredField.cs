namespace Engine;

/// <summary>One stored field: its name in documents, its place in the object, and how its value is kept.</summary>
sealed class StoredField(byte[] utf8Name, int offset, StoredValue value)
{
    internal readonly byte[] Utf8Name = utf8Name;
    internal readonly int Offset = offset;
    internal readonly StoredValue Value = value;
}
