namespace PlumeGame;

/// <summary>The project's layers. Those at the end are free for what the game names while it runs.</summary>
public static class Layers
{
    public enum LayerName
    {
        Default = 0,
        TransparentFX = 1,
        Ignore_Raycast = 2,
        Invisible = 3,
        Water = 4,
        UI = 5,
        Background = 6,
        Ground = 7,
        Unit = 8,
        Trigger = 9,
        Obstacle = 10,
        Projectile = 11,
        Distortion = 12,
        UserLayer13, UserLayer14, UserLayer15, UserLayer16, UserLayer17, UserLayer18,
        UserLayer19, UserLayer20, UserLayer21, UserLayer22, UserLayer23,
        LAYER_CUSTOM0, LAYER_CUSTOM1, LAYER_CUSTOM2, LAYER_CUSTOM3, LAYER_CUSTOM4, LAYER_CUSTOM5, LAYER_CUSTOM6, LAYER_CUSTOM7,
    }
}
