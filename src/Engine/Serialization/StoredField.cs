using System.Reflection;

namespace Engine;

/// <summary>One stored field: its name in documents, its place in the object, and how its value is kept.</summary>
sealed class StoredField(FieldInfo source, byte[] utf8Name, int offset, StoredValue value)
{
    internal readonly byte[] Utf8Name = utf8Name;
    internal readonly int Offset = offset;
    internal readonly StoredValue Value = value;

    bool? _takesNull;

    /// <summary>
    /// False for a text, list or plain object that is declared to be always there: code relies on it. Engine objects may be missing however they are declared.
    /// Looked up when the first null comes.
    /// </summary>
    internal bool TakesNull => _takesNull ??=
        source.FieldType.IsAssignableTo(typeof(EngineObject)) || new NullabilityInfoContext().Create(source).WriteState != NullabilityState.NotNull;
}
