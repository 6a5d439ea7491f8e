namespace Morvek.Core;

/// <summary>Switches for what some devices draw wrongly.</summary>
public static class EngineConfig
{
    public static class Graphics
    {
        public static bool Disable_DrawMeshInstancedIndirect;
    }
}
