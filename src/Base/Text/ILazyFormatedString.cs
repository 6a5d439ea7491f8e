namespace Morvek.Base;

/// <summary>A text that is made when somebody reads it.</summary>
public interface ILazyFormatedString
{
    string? GetFormatedString();
}
