using Engine;

namespace Morvek.Base;

public static partial class EngineUtils
{
    /// <summary>The camera that counts as the main one; null when there is none.</summary>
    public static Camera? mainCamera => Camera.main;
}
