/*
 * Numbers the engine's 32 layers, 0 to 31, in three parallel forms: an enumeration, integer
 * constants and mask bits. Nothing ties the three together, so a layer that is added, renamed or
 * moved has to change in all of them. UserLayers hands LayerName and Integer to DynamicLayers and
 * picks the free layers by the prefix LAYER_CUSTOM.
 */
namespace PlumeGame;

/// <summary>The project's layers. Those at the end are free for what the game names while it runs.</summary>
public static class Layers
{
    public enum LayerName
    {
        Default = 0, TransparentFX = 1, Ignore_Raycast = 2, Invisible = 3, Water = 4, UI = 5,
        Background = 6, Ground = 7, Unit = 8, Trigger = 9, Obstacle = 10, Projectile = 11,
        Distortion = 12, UserLayer13 = 13, UserLayer14 = 14, UserLayer15 = 15, UserLayer16 = 16, UserLayer17 = 17,
        UserLayer18 = 18, UserLayer19 = 19, UserLayer20 = 20, UserLayer21 = 21, UserLayer22 = 22, UserLayer23 = 23,
        /// <summary>
        /// The eight layers with this prefix, 24 to 31, are those that UserLayers registers for the
        /// game's own names.
        /// </summary>
        LAYER_CUSTOM0 = 24, LAYER_CUSTOM1 = 25, LAYER_CUSTOM2 = 26, LAYER_CUSTOM3 = 27, LAYER_CUSTOM4 = 28, LAYER_CUSTOM5 = 29,
        LAYER_CUSTOM6 = 30, LAYER_CUSTOM7 = 31,
    }

    /// <summary>The layers' numbers, by the same names.</summary>
    public static class Integer
    {
        /// <summary>
        /// A layer's index, not its mask: GROUND is 7 here, while its bit below is 1 &lt;&lt; 7 =
        /// 128.
        /// </summary>
        public const int
            DEFAULT = 0, TRANSPARENTFX = 1, IGNORE_RAYCAST = 2, INVISIBLE = 3, WATER = 4, UI = 5,
            BACKGROUND = 6, GROUND = 7, UNIT = 8, TRIGGER = 9, OBSTACLE = 10, PROJECTILE = 11,
            DISTORTION = 12, USERLAYER13 = 13, USERLAYER14 = 14, USERLAYER15 = 15, USERLAYER16 = 16, USERLAYER17 = 17,
            USERLAYER18 = 18, USERLAYER19 = 19, USERLAYER20 = 20, USERLAYER21 = 21, USERLAYER22 = 22, USERLAYER23 = 23,
            LAYER_CUSTOM0 = 24, LAYER_CUSTOM1 = 25, LAYER_CUSTOM2 = 26, LAYER_CUSTOM3 = 27, LAYER_CUSTOM4 = 28, LAYER_CUSTOM5 = 29,
            LAYER_CUSTOM6 = 30, LAYER_CUSTOM7 = 31;
    }

    /// <summary>Each layer's bit in a mask.</summary>
    public static class Bitwise
    {
        /// <summary>
        /// The last one, 1 &lt;&lt; 31, is the sign bit of an int and therefore negative. Test a
        /// mask with &amp; and != 0, since &gt; 0 misses that layer.
        /// </summary>
        public static readonly int
            Default = 1 << 0, TransparentFX = 1 << 1, Ignore_Raycast = 1 << 2, Invisible = 1 << 3, Water = 1 << 4, UI = 1 << 5,
            Background = 1 << 6, Ground = 1 << 7, Unit = 1 << 8, Trigger = 1 << 9, Obstacle = 1 << 10, Projectile = 1 << 11,
            Distortion = 1 << 12, UserLayer13 = 1 << 13, UserLayer14 = 1 << 14, UserLayer15 = 1 << 15, UserLayer16 = 1 << 16, UserLayer17 = 1 << 17,
            UserLayer18 = 1 << 18, UserLayer19 = 1 << 19, UserLayer20 = 1 << 20, UserLayer21 = 1 << 21, UserLayer22 = 1 << 22, UserLayer23 = 1 << 23,
            LAYER_CUSTOM0 = 1 << 24, LAYER_CUSTOM1 = 1 << 25, LAYER_CUSTOM2 = 1 << 26,
            LAYER_CUSTOM3 = 1 << 27, LAYER_CUSTOM4 = 1 << 28, LAYER_CUSTOM5 = 1 << 29,
            LAYER_CUSTOM6 = 1 << 30, LAYER_CUSTOM7 = 1 << 31;
    }
}
