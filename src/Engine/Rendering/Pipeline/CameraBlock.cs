/*
 * Gathers camera, time, ambient light and fog into one value that Picture.Build adds to the
 * uniform data, so the static settings count as they are at that moment.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The block "Camera" of all shaders, in the same order.</summary>
[StructLayout(LayoutKind.Sequential)]
struct CameraBlock
{
    internal Matrix4x4 View, Projection, ViewProjection;
    internal Vector4 CameraPosition, Time, ScreenSize;
    internal Color AmbientSky, AmbientEquator, AmbientGround, Fog;
    internal float FogMode, FogDensity, FogStart, FogEnd;

    internal CameraBlock(in Matrix4x4 view, in Matrix4x4 projection, Vector3 position, Vector2Int size)
    {
        (View, Projection, ViewProjection) = (view, projection, projection * view);
        CameraPosition = new Vector4(position.x, position.y, position.z, 1);
        Time = new Vector4(Engine.Time.time, Engine.Time.deltaTime, 0, 0);
        // The last two are the share of one pixel: a width of 800 gives 0.00125. With 1 instead of
        // 1f the whole-number division would give 0.
        ScreenSize = new Vector4(size.x, size.y, 1f / size.x, 1f / size.y);
        AmbientColors.Get(out AmbientSky, out AmbientEquator, out AmbientGround);
        Fog = RenderSettings.fogColor;
        // Fog that is switched off is sent as mode 0; its density and distances are sent all the
        // same.
        FogMode = RenderSettings.fog ? (float)RenderSettings.fogMode : 0;
        (FogDensity, FogStart, FogEnd) = (RenderSettings.fogDensity, RenderSettings.fogStartDistance, RenderSettings.fogEndDistance);
    }
}
