using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>How code that is loaded at run time finds tagged objects.</summary>
public interface GOU_ICustomTag
{
    static Action<string, List<GameObject>, bool, bool>? API_FindGameObjectsWithCustomTag;

    static GOU_ICustomTag() => Utils.PCall(Bind);

    string customTag { get; set; }

    /// <summary>Without the component library the list stays as it was.</summary>
    static void FindGameObjectsWithCustomTag(string tag, List<GameObject> list, bool includeInactive, bool allowNonSceneObjects) =>
        API_FindGameObjectsWithCustomTag?.Invoke(tag, list, includeInactive, allowNonSceneObjects);

    static void Bind() => Facade.Bind(typeof(GOU_ICustomTag), "ZUVovadar.GOU_CustomTag", AssemblyID.Assembly_Host_firstpass);
}
