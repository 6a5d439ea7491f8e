namespace Morvek.Base;

/// <summary>Answers by name what somebody wants to know of a thing that he does not know.</summary>
public interface IPropertyTable
{
    SValue GetProperty(string name);
}
