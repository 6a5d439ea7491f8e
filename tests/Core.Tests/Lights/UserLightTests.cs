/*
 * Checks the user lights: the choice of up to eight lights near the camera, their fading, the
 * groups they belong to, global settings, the directional light and a controller that animates
 * light values. Most tests build inactive objects, fill in their fields and activate them, then
 * step the host and read what reached the global shader values. The light manager, its limit and
 * the shader values are static, so the objects of a test have to go with it and Dispose sets the
 * limit back to eight.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Engine;
using Morvek.Gfx;

namespace Morvek.Tests.Lights;

/// <summary>A camera at the origin looks along z; lights stand before it.</summary>
public sealed class UserLightTests : IDisposable
{
    readonly TestObjects _objects = new();
    readonly GameObject _camera;

    public UserLightTests()
    {
        _camera = _objects.Add("camera");
        // The tag makes this the main camera; lights behind it are out of view.
        _camera.tag = "MainCamera";
        _camera.AddComponent<Camera>();
    }

    public void Dispose()
    {
        UserLightManager.maxLightCount = UserLightManager.MaxLightCount.Max8;
        _objects.Dispose();
    }

    static UserLightManager Manager => UserLightGroup.manager;

    [Fact]
    public void Eight_lights_shine_and_the_rank_comes_before_the_brightness()
    {
        Light[] lights = AddGroup(10, -1);
        (lights[0].bounceIntensity, lights[0].intensity) = (0, 0.1f);
        lights[9].intensity = 5;
        // Light 0 is the darkest but keeps its place through its bounceIntensity of 0, which
        // serves as the rank. Light 9 is of the same rank as the others and wins by its
        // brightness.
        Step(0.02);
        // Of equals the ninth and the tenth have no place, but one of them is brighter.
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 9], Shining(lights));
        Assert.All(lights, static light => Assert.Equal((false, LightType.Point), (light.enabled, light.type)));
        Assert.Equal([8f], Value("_User_LightCount"));
        // The attenuation is 25 divided by the square of the range, which AddGroup sets to 2.
        Assert.Equal(25f / 4, Value("_User_4LightAtten0")[0]);
    }

    [Fact]
    public void Lights_that_lose_their_place_fade_out_and_come_back_after_their_pause()
    {
        Light[] lights = AddGroup(9, 0.05f);
        Step(0.02);
        lights[8].intensity = 5;
        // Light 8 is now the brightest, but light 7 has to fade out first, so the same eight still
        // shine after this step.
        Step(0.02);
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7], Shining(lights));
        Step(0.2, 0.2, 0.2, 0.02);
        // The new one waited for the place, and grows from darkness.
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 8], Shining(lights));
        Assert.Equal(UserLightManager.ActiveLight.State.FadeIn, Manager.GetCurrentLights(null).Single(light => light.light == lights[8]).state);

        lights[8].gameObject.SetActive(false);
        Step(0.02);
        Assert.DoesNotContain(8, Shining(lights));
        // The pause of 0.05 s runs in real time, which the host steps don't advance, so the test
        // really has to wait.
        Thread.Sleep(60);
        Step(0.02);
        Assert.Contains(7, Shining(lights));
    }

    /// <summary>It used to stay dark for ever, unless its group said otherwise.</summary>
    [Fact]
    public void A_light_that_had_to_go_comes_back_when_there_is_a_place_again()
    {
        Light[] lights = AddGroup(9);
        Step(0.02);
        lights[8].intensity = 5;
        Step(0.02, 0.2, 0.2, 0.2, 0.02);
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 8], Shining(lights));
        // Light 8 is gone at once without a fade, and light 7 takes the free place in the same
        // step.
        lights[8].gameObject.SetActive(false);
        Step(0.02);
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7], Shining(lights));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_group_within_another_takes_only_its_own_share_along(bool isOuter)
    {
        Light[] lights = AddGroup(2);
        GameObject street = lights[0].transform.parent!.gameObject, lamp = lights[1].gameObject;
        UserLightGroup outer = street.GetComponent<UserLightGroup>()!, inner = lamp.AddComponent<UserLightGroup>();
        (isOuter ? outer : inner).enabled = false;
        Step(0.02);
        // With the outer group off, light 1 shines on through its own group. With the inner one
        // off, the outer group takes light 1 along with light 0.
        Assert.Equal(isOuter ? [1] : [0, 1], Shining(lights));
        (outer.enabled, inner.enabled) = (false, false);
        Assert.Equal(0, Manager.count);
    }

    [Fact]
    public void A_lower_limit_lets_all_others_go_and_the_best_shine_on()
    {
        Light[] lights = AddGroup(8, 0);
        foreach (Light best in lights[4..]) best.intensity = 2;
        Step(0.02);
        UserLightManager.maxLightCount = UserLightManager.MaxLightCount.Max4;
        Step(0.02, 0.2);
        // The fade is still going on here, but the count keeps to the new limit from the start,
        // and the first four places already belong to the brighter lights.
        Assert.Equal([4f], Value("_User_LightCount"));
        // Each light has four numbers in the colour array, and the fourth is its intensity.
        Assert.Equal([2f, 2, 2, 2], Value("_User_LightColor").Where(static (_, i) => i < 16 && i % 4 == 3));
        Step(0.2, 0.2, 0.02);
        Assert.Equal([4, 5, 6, 7], Shining(lights));
        Assert.Equal([4f], Value("_User_LightCount"));
    }

    [Fact]
    public void What_is_out_of_view_or_gone_is_dark_at_once_and_the_last_group_leaves_no_light()
    {
        Light[] lights = AddGroup(3, -1);
        Step(0.02);
        // This is behind the camera. Neither this light nor the destroyed one fades out; both are
        // missing after a single step.
        lights[0].transform.position = new Vector3(0, 0, -50);
        EngineObject.DestroyImmediate(lights[1].gameObject);
        Step(0.02);
        Assert.Equal([2], Shining(lights));
        // The parent has to be fetched now, since it can't be reached through the light once that
        // is destroyed.
        GameObject owner = lights[2].transform.parent!.gameObject;
        EngineObject.DestroyImmediate(lights[2].gameObject);
        owner.SetActive(false);
        Assert.Equal(0, Manager.count);
        Assert.Equal([0f, 0, 0, 0], Value("_User_4LightPosZ0"));
        Assert.All(Value("_User_LightColor"), static part => Assert.Equal(0, part));
    }

    [Fact]
    public void A_step_with_200_lights_allocates_nothing()
    {
        AddGroup(200, 0);
        // Two steps let the manager take up the lights and grow its lists. The loop then calls
        // Tick itself, so that the rest of the host's work isn't measured.
        Step(0.02, 0.02);
        long before = System.GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) Manager.Tick(0.02f);
        Assert.Equal(0, System.GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void Settings_scale_all_lights_and_the_spot_follows_its_object()
    {
        GameObject owner = _objects.Add("settings");
        owner.SetActive(false);
        var settings = owner.AddComponent<UserLightSettings>()!;
        (settings.m_GITuningMode, settings.m_GlobalDirectLightIntensity, settings.m_GlobalIntensity) = (UserLightSettings.GITuningMode.Complex, 0.5f, 2);
        settings.m_SpotPointLight_Enabled = true;
        owner.SetActive(true);
        Step(0.02);
        // The direct intensity of 0.5 times the global one of 2 gives 1.
        Assert.Equal([1f], Value("_User_GlobalDirectLightIntensity"));
        settings.SetGlobalLightIntensity(0.5f, 1, 1, 2);
        // This takes effect at once, without a step, whereas the position of the spot is passed on
        // only with the next step.
        Assert.Equal([2f], Value("_User_GlobalDirectLightIntensity"));
        owner.transform.position = new Vector3(1, 2, 3);
        Step(0.02);
        Assert.Equal([1f, 2, 3, 0], Value("_SpotPointLight_Position"));
        Assert.True(Shader.IsKeywordEnabled("_SPOT_POINT_LIGHT_ON"));
        owner.SetActive(false);
        Assert.False(Shader.IsKeywordEnabled("_SPOT_POINT_LIGHT_ON"));
        Assert.Equal([1f], Value("_User_GlobalDirectLightIntensity"));
        // At 0.64 the result is 1 / (1 + 25 * 0.64) = 1 / 17. From there to 1 it is also scaled
        // down to zero: 0.82 lies halfway, so 1 / 21.5 is halved. Beyond 1 it is 0.
        Assert.Equal([1f / 17, 0.5f / 21.5f, 0], new[] { 0.64f, 0.82f, 1.01f }.Select(UserLightSettings.AttenuateNormalized),
            static (a, b) => MathF.Abs(a - b) < 1e-4);
    }

    /// <summary>The second time it used to be as bright as the day.</summary>
    [Fact]
    public void A_cave_is_as_dark_each_time_that_its_settings_are_switched_on()
    {
        UserLightSettings cave = AddSettings(0.5f);
        for (int i = 0; i < 2; i++)
        {
            Assert.Equal(0.5f, Value("_User_GlobalDirectLightIntensity")[0]);
            cave.enabled = false;
            // With no settings switched on the value is 1, and it must not be taken as a new base
            // for the second round.
            Assert.Equal(1, Value("_User_GlobalDirectLightIntensity")[0]);
            cave.enabled = true;
        }
    }

    [Fact]
    public void When_the_settings_of_a_room_go_those_of_the_place_around_it_are_seen_again()
    {
        UserLightSettings place = AddSettings(0.5f), room = AddSettings(0.25f);
        place.m_SpotPointLight_Enabled = true;
        Step(0.02);
        // The settings that were switched on last count as a whole: the spot of place stays off
        // because room has none.
        Assert.Equal((0.25f, false), (Value("_User_GlobalDirectLightIntensity")[0], Shader.IsKeywordEnabled("_SPOT_POINT_LIGHT_ON")));
        room.enabled = false;
        // A call on settings that are off must not bring their values back.
        room.OnViewLightChanged();
        Assert.Equal((0.5f, true), (Value("_User_GlobalDirectLightIntensity")[0], Shader.IsKeywordEnabled("_SPOT_POINT_LIGHT_ON")));
    }

    UserLightSettings AddSettings(float direct)
    {
        GameObject owner = _objects.Add("settings");
        // Switching on reads the fields, so they are filled in while the object is inactive.
        owner.SetActive(false);
        var settings = owner.AddComponent<UserLightSettings>()!;
        (settings.m_GITuningMode, settings.m_GlobalDirectLightIntensity) = (UserLightSettings.GITuningMode.Complex, direct);
        owner.SetActive(true);
        return settings;
    }

    [Fact]
    public void A_black_directional_light_is_dark_and_leaves_the_last_direction()
    {
        GameObject owner = _objects.Add("sun");
        var light = owner.AddComponent<Light>()!;
        owner.AddComponent<UserDirectionalLight>();
        Step(0.02);
        // The vector points towards the light, against the forward direction of the object, and
        // its last part is 0 for a direction.
        Assert.Equal([0f, 0, -1, 0], Value("_User_WorldSpaceLightPos0"));
        (light.color, owner.transform.forward) = (Color.black, Vector3.up);
        Step(0.02);
        // The light was turned upwards as well, but while it is black the old direction stays.
        Assert.Equal([0f, 0, -1, 0], Value("_User_WorldSpaceLightPos0"));
        Assert.Equal([0f, 0, 0, 1], Value("_User_LightColor0"));
        owner.SetActive(false);
        Assert.Equal([0f, 0, 0, 0], Value("_User_WorldSpaceLightPos0"));
        Assert.False(Shader.IsKeywordEnabled(UserDirectionalLight.ShaderKeyword));
    }

    [Fact]
    public void A_controller_drives_a_light_anew_each_time_its_effect_is_spawned()
    {
        GameObject owner = _objects.Add("torch");
        owner.SetActive(false);
        var light = owner.AddComponent<Light>()!;
        var controller = owner.AddComponent<LightController>()!;
        controller.unitTime = 2;
        var unit = new LightController.ControllerUnit { m_componentName = "Light", m_propertyName = "intensity", m_propertyType = "float",
            m_end = new Vector4(4, 0, 0, 0) };
        Assert.True(controller.AddControllerUnit(unit));
        // A second unit for the same property of the same component is refused, so two units can't
        // write one value.
        Assert.False(controller.AddControllerUnit(new LightController.ControllerUnit { m_componentName = "Light", m_propertyName = "intensity" }));
        owner.SetActive(true);
        Step(0.25, 0.25, 0.25, 0.25);
        // After 1 s of the 2 s the intensity is halfway to 4.
        Assert.Equal((false, 2f), (light.enabled, MathF.Round(light.intensity, 3)));
        controller.OnSpawned();
        controller.AddControllerUnit(new LightController.ControllerUnit { m_componentName = "Light", m_propertyName = "range", m_propertyType = "float",
            m_end = new Vector4(8, 0, 0, 0) });
        Step(0.25);
        // OnSpawned set the time back to zero, so 0.25 s is an eighth of the way: 0.5 of 4, and 1
        // of 8 for the unit that was added after it.
        Assert.Equal((0.5f, 1f), (MathF.Round(light.intensity, 3), MathF.Round(light.range, 3)));
    }

    static float[] Value(string name) => GlobalValues.Find(Shader.PropertyToID(name))!.Floats;

    /// <summary>
    /// Gives the indices of the lights that hold a place, including those that are still fading
    /// out. ReferenceEquals compares the objects themselves, so a destroyed light in the array does
    /// no harm.
    /// </summary>
    static int[] Shining(Light[] lights)
    {
        List<UserLightManager.ActiveLight> current = Manager.GetCurrentLights(null);
        return [.. Enumerable.Range(0, lights.Length).Where(i => current.Exists(light => ReferenceEquals(light.light, lights[i])))];
    }

    /// <summary>
    /// Makes a group of equal lights 10 units before the camera. The owner is activated last, so
    /// that the group finds all its children and its pause when it wakes; without a given pause it
    /// keeps its own.
    /// </summary>
    Light[] AddGroup(int count, float? pause = null)
    {
        GameObject owner = _objects.Add("group");
        owner.SetActive(false);
        var lights = new Light[count];
        for (int i = 0; i < count; i++)
        {
            var child = new GameObject($"light {i}");
            child.transform.SetParent(owner.transform);
            child.transform.position = new Vector3(0, 0, 10);
            lights[i] = child.AddComponent<Light>()!;
            lights[i].range = 2;
        }
        var group = owner.AddComponent<UserLightGroup>()!;
        group.m_cd = pause ?? group.m_cd;
        owner.SetActive(true);
        return lights;
    }

    /// <summary>
    /// Each number is a frame of its own, as a fade and the change of place after it take several
    /// frames.
    /// </summary>
    void Step(params double[] seconds)
    {
        foreach (double time in seconds) _objects.Host.Step(time);
    }
}
