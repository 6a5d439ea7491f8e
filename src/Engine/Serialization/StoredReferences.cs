using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>What a component refers to in the fields that its copies have too.</summary>
public static class StoredReferences
{
    public static void AddTo(ICollection<EngineObject> found, Component component)
    {
        StoredType type = component.Class.Stored;
        // A copy passes all references on its way, however deep they lie. Nobody sees the copy.
        object copy = RuntimeHelpers.GetUninitializedObject(type.Type);
        GC.SuppressFinalize(copy);
        type.Copy(component, copy, new CopyContext { Passed = found });
    }
}
