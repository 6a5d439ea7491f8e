namespace Engine;

/// <summary>Rebuilds what changed of the UI's layout and vertices once per frame.</summary>
static partial class UiLayout
{
    internal static void Update() { }
}
