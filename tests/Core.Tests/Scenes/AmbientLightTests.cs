/*
 * Tests that GOU_AmbientLight keeps the render settings as it was told and drives the skybox
 * through a copy of the material. RenderSettings is global, so the fixture remembers the skybox
 * and mode before each test and puts them back in Dispose. The component does its work while the
 * host steps, which is why changes are made first and read after a step.
 */
using System;
using Engine;
using ZUVovadar;

namespace Morvek.Tests.Scenes;

public sealed class AmbientLightTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    /// <summary>
    /// Field initialisers run from top to bottom, so the skybox and mode are read before the
    /// component below exists and can touch them.
    /// </summary>
    readonly Material? _skybox = RenderSettings.skybox;
    readonly AmbientMode _mode = RenderSettings.ambientMode;
    readonly GOU_AmbientLight _light = new GameObject("light").AddComponent<GOU_AmbientLight>()!;

    public void Dispose()
    {
        // Destroying the component can itself put a skybox back, so it has to come before the
        // saved values are restored.
        EngineObject.DestroyImmediate(_light.gameObject);
        (RenderSettings.skybox, RenderSettings.ambientMode) = (_skybox, _mode);
    }

    [Fact]
    public void Only_what_the_scene_uses_is_kept_as_it_was()
    {
        RenderSettings.ambientMode = AmbientMode.Flat;
        (_light.ambientMode, _light.ambientLight, _light.ambientSkyColor) = (AmbientMode.Trilight, Color.red, Color.green);
        // Both colours are overwritten behind the component's back. The scene is in Flat mode, so
        // after the step the red light is back, while the sky stays blue and does not turn to the
        // component's green.
        RenderSettings.ambientSkyColor = RenderSettings.ambientLight = Color.blue;
        _host.Step(0.01);
        Assert.Equal((Color.red, Color.blue), (RenderSettings.ambientLight, RenderSettings.ambientSkyColor));
    }

    [Fact]
    public void A_sky_with_a_gradient_follows_the_sun_in_a_copy_of_its_material()
    {
        var shared = new Material(Shader.Find("Skybox/Gradient"));
        RenderSettings.skybox = shared;
        _light.Save();
        _light.skyboxTopColor = Color.red;
        _light.sun = _light.gameObject.AddComponent<Light>();
        // A quarter turn about x makes the light shine straight down, so the direction towards the
        // sun is (0, 1, 0) and _UpVector.y comes out as 1.
        _light.transform.rotation = Quaternion.Euler(90, 0, 0);
        _light.syncSunDirectionToSkybox = true;
        _host.Step(0.01);
        Material copy = RenderSettings.skybox!;
        Assert.NotSame(shared, copy);
        Assert.Equal(1, copy.GetVector("_UpVector").y, 4);
        Assert.Equal((Color.red, false), (copy.GetColor("_Color1"), shared.GetColor("_Color1") == Color.red));
        // Saving while the copy is in use must not make the copy the skybox to return to; the
        // shared material still comes back below.
        _light.Save();
        EngineObject.DestroyImmediate(_light);
        Assert.Same(shared, RenderSettings.skybox);
        // A destroyed engine object compares equal to null although the reference is still there,
        // so this shows that the copy went with the component.
        Assert.True(copy == null);
    }
}
