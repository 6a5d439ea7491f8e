using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine;

sealed partial class StoredType
{
    readonly CopyStep[] _steps;

    /// <summary>Copies all stored fields between two objects of this type.</summary>
    internal void Copy(object from, object to, CopyContext context) => Copy(ref FieldOffsets.Data(from), ref FieldOffsets.Data(to), context);

    internal void Copy(ref byte from, ref byte to, CopyContext context)
    {
        foreach (CopyStep step in _steps)
        {
            ref byte source = ref Unsafe.Add(ref from, step.Offset), target = ref Unsafe.Add(ref to, step.Offset);
            if (step.Value == null) Unsafe.CopyBlockUnaligned(ref target, ref source, (uint)step.Length);
            else step.Value.Copy(ref source, ref target, context);
        }
    }

    /// <summary>Every field is stored and plain, so that a value of this type is copied as it stands.</summary>
    internal int PlainSize(int size) => _steps is [{ Value: null, Offset: 0 } only] && only.Length == size ? size : 0;

    /// <summary>Plain fields that lie side by side are copied in one go.</summary>
    static CopyStep[] PlanCopy(StoredField[] fields)
    {
        var steps = new List<CopyStep>();
        var plain = new List<StoredField>();
        foreach (StoredField field in fields)
        {
            if (field.Value.PlainSize > 0) plain.Add(field);
            else steps.Add(new CopyStep(field.Offset, 0, field.Value));
        }
        plain.Sort((a, b) => a.Offset.CompareTo(b.Offset));
        for (int i = 0; i < plain.Count;)
        {
            int start = plain[i].Offset, end = start;
            for (; i < plain.Count && plain[i].Offset == end; i++) end += plain[i].Value.PlainSize;
            steps.Add(new CopyStep(start, end - start, null));
        }
        return [.. steps];
    }

    /// <summary>Plain bytes where there is no value to ask.</summary>
    readonly record struct CopyStep(int Offset, int Length, StoredValue? Value);
}
