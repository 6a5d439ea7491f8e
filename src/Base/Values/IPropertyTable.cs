namespace Morvek.Base;

/// <summary>Gives properties by name, to callers that do not know the class.</summary>
public interface IPropertyTable
{
    SValue GetProperty(string name);
}
