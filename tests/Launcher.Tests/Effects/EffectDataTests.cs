using System;
using System.Linq;
using Engine;
using Morvek.Core;

namespace Launcher.Tests.Effects;

public sealed class EffectDataTests : IDisposable
{
    readonly GameObject _root;
    readonly Material _material;

    public EffectDataTests()
    {
        TestHost.Get();
        (_root, _material) = (new GameObject("Fire"), new Material((Shader)null!));
    }

    public void Dispose() => EngineObject.DestroyImmediate(_root);

    [Theory]
    [InlineData("Glow", 1)]
    [InlineData("level_5", 3)]
    [InlineData("fx_level_2_glow", 2)]
    [InlineData("Level_2", 1)]
    [InlineData("level_2/Glow/level_3", 2)]
    [InlineData("level_0", 1)]
    public void Parts_have_the_level_of_the_first_name_that_tells_one(string path, int level)
    {
        AddSystem(path, 10);
        Assert.Equal(level, Prepare().m_particleSystemsInfo![0].lod);
    }

    [Fact]
    public void Parts_of_a_level_follow_one_another_and_the_largest_comes_first()
    {
        AddSystem("level_3/c", 1);
        AddSystem("level_1/a", 10);
        AddSystem("level_2/b", 40);
        AddSystem("level_1/b", 20);
        AddSystem("level_3/d", 5);
        foreach (string level in (string[])["level_3", "level_1", "level_2"]) Find(level).gameObject.AddComponent<TrailRenderer>()!.autodestruct = true;
        VFXffectData data = Prepare();

        Assert.Equal([20, 10, 40, 5, 1], data.m_particleSystems!.Select(static system => system.main.maxParticles));
        Assert.Equal([0, 1, 2, 3, 4], data.m_particleSystemsInfo!.Select(static info => (int)info.index));
        Assert.Equal(["level_1", "level_2", "level_3"], data.m_trailRenderers!.Select(static trail => trail.name));
        Assert.DoesNotContain(data.m_trailRenderers!, static trail => trail.autodestruct);
        Assert.Equal((true, 0, 2, 3), Describe(data.m_lodGroups._1));
        Assert.Equal((true, 2, 1, 2), Describe(data.m_lodGroups._2));
        Assert.Equal((true, 3, 2, 3), Describe(data.m_lodGroups._3));
    }

    [Fact]
    public void A_part_is_never_shown_without_the_one_that_it_hangs_from()
    {
        // Of the names on the way, the first counts: the outer part is of level 1 by its name.
        ParticleSystem outer = AddSystem("Smoke", 10);
        AddSystem("Smoke/level_2", 10);
        AddSystem("Smoke/level_2/Spark", 10);
        VFXffectData data = Prepare();
        Assert.Equal([1, 2, 2], data.m_particleSystemsInfo!.Select(static info => (int)info.lod));
        Assert.Same(outer, data.m_particleSystems![0]);
    }

    [Fact]
    public void Systems_that_nobody_sees_are_left_out()
    {
        AddSystem("Seen", 10);
        AddSystem("Hidden", 10).GetComponent<ParticleSystemRenderer>()!.sharedMaterial = null;
        VFXffectData data = Prepare();
        Assert.Equal("Seen", Assert.Single(data.m_particleSystems!).name);
        Assert.False(Find("Hidden").GetComponent<ParticleSystemRenderer>()!.enabled);
        Assert.False(data.m_lodGroups.valid);
    }

    static (bool, int, int, int) Describe(Morvek.Gfx.VFXLOD_Groups.Group group) =>
        (group.group != null, group.particleOffset, group.particleCount, group.childCount);

    VFXffectData Prepare()
    {
        VFXffectData data = _root.AddComponent<VFXffectData>()!;
        data.CacheComponents();
        return data;
    }

    ParticleSystem AddSystem(string path, int limit)
    {
        ParticleSystem system = Find(path).gameObject.AddComponent<ParticleSystem>()!;
        system.main.maxParticles = limit;
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = _material;
        return system;
    }

    Transform Find(string path)
    {
        Transform at = _root.transform;
        foreach (string name in path.Split('/'))
        {
            Transform? next = at.Find(name);
            if (next == null)
            {
                next = new GameObject(name).transform;
                next.SetParent(at, false);
            }
            at = next;
        }
        return at;
    }
}
