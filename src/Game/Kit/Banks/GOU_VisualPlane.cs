using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>What an object tells about itself, by name.</summary>
public interface IPropertySet
{
    /// <summary>An empty value for a name that it doesn't know.</summary>
    SValue GetProperty(string name);

    /// <summary>Adds them to the list; gives their number.</summary>
    int GetAllProperties(List<(string, SValue)> list);
}

/// <summary>The plane on which its object lies.</summary>
public sealed class GOU_VisualPlane : Behaviour, IPropertySet
{
    const string PlaneName = "plane";

    /// <summary>The normal, and the distance from the plane to the world's origin along it.</summary>
    public Vector4 plane
    {
        get
        {
            Vector3 normal = transform.up;
            return new Vector4(normal.x, normal.y, normal.z, -Vector3.Dot(normal, transform.position));
        }
    }

    public SValue GetProperty(string name) => name == PlaneName ? SValue.Ctor(plane) : default;

    public int GetAllProperties(List<(string, SValue)> list)
    {
        list.Add((PlaneName, SValue.Ctor(plane)));
        return 1;
    }
}
