/*
 * Checks that what one user does to a pooled object is not left for the next. A test adds
 * components to a sleeping template. SpawnAfter then takes an object from the pool, lets the test
 * change it, gives it back and takes it out again, and the test looks at this second life. What
 * happens on the way is noted by Witness in a static list, which the constructor empties because
 * the tests and the copies of a template share it. A template has to be complete before the first
 * Spawn, as objects are made from it there.
 */
using System;
using System.Collections.Generic;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Modules.MotionImpulse;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

/// <summary>Every user of a pooled object gets it as its template is.</summary>
public sealed class PooledObjectTests : IDisposable
{
    /// <summary>
    /// Appear is not called on it, so what hangs under it stays asleep.
    /// </summary>
    readonly SceneParts _shelf = new();
    readonly GameObject _template = new("Foe");
    readonly SpawnPool _pool;

    public PooledObjectTests()
    {
        GameObjectPool.Create();
        _pool = GameObjectPool.GetPool("Foes", false);
        // A template does not live itself.
        _template.transform.SetParent(_shelf.Object.transform);
        Witness.Heard.Clear();
    }

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_pool.gameObject);
        _shelf.Dispose();
    }

    Transform Spawn()
    {
        // The first call hands the pool a new record of the template. Later calls take the one
        // that the pool keeps under "foe", so the template does not get a second record.
        HandleRef<AssetObject> record = _pool.prefabs.TryGetValue("foe", out PrefabsDictValue known)
            ? known.asset : AssetObject.New(_template, "foe", typeof(GameObject), AssetLoadFlag.None);
        return AssetLoader.PoolInstantiate("foe", record, _pool, AssetLoadOption.InstantiatePrefab, 1, null, "")!;
    }

    /// <summary>What a first user has had is given back to the next.</summary>
    Transform SpawnAfter(Action<Transform> use)
    {
        Transform instance = Spawn();
        use(instance);
        _pool.Despawn(instance, true, false);
        // Without this check a pool that made a new object each time would pass the tests, as a
        // new object has nothing to forget.
        Assert.Same(instance, Spawn());
        return instance;
    }

    T AddWithListener<T>(string field, T part) where T : Component
    {
        // The listener is put into the event as stored data of the template, with its method by
        // name, so that it goes along into the objects made from it. The event's type has to fit
        // the field: onStop passes a string, the other field used here passes nothing.
        var listener = new StoredListener { target = _template.AddComponent<Witness>(), method = nameof(Witness.Note), argument = ListenerArgument.None };
        object told = field == "onStop" ? new GOActions.EngineEvent_String() : new EngineEvent();
        SceneParts.Set(told, "_listeners", new List<StoredListener> { listener });
        SceneParts.Set(part, field, told);
        return part;
    }

    /// <summary>Pools make the objects of a template with binders from a hidden copy.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_happens_once_as_an_object_appears_happens_once_for_each_user(bool hasBinders)
    {
        if (hasBinders) _template.AddComponent<BehaviourBinderRootData>();
        AddWithListener("m_action", SceneParts.Add<GOA_ActiveCall>(_template, ("m_repeatTimes", 1)));
        var helmet = new GameObject("helmet");
        helmet.transform.SetParent(_template.transform);
        helmet.SetActive(false);
        SceneParts.Add<GOU_BehaviourGroupMask>(_template, ("m_autoSet", true), ("m_oneShot", true),
            ("m_targets", new List<GOU_BehaviourGroupMask.ComponentMask> { new() { gameObject = helmet, mask = 1 } }));
        Transform again = SpawnAfter(static first =>
        {
            first.gameObject.SetActive(false);
            first.gameObject.SetActive(true);
            // Going off and on again does not count as a second appearance for the same user, so
            // there is one call so far. The next user adds one, which makes 2 below.
            Assert.Single(Witness.Heard);
        });
        Assert.Equal(2, Witness.Heard.Count);
        // The helmet is off in the template, so the mask has to switch it on for the second user
        // too.
        Assert.True(again.Find("helmet")!.gameObject.activeSelf);
    }

    [Fact]
    public void It_is_found_by_the_tag_of_its_template()
    {
        GOU_CustomTag own = _template.AddComponent<GOU_CustomTag>();
        own.customTag = "Foe";
        own.AddFlag("small");
        var tag = SpawnAfter(static first =>
        {
            var tag = first.GetComponent<GOU_CustomTag>()!;
            tag.customTag = "Boss";
            tag.ClearFlag();
            tag.AddFlag("large");
        }).GetComponent<GOU_CustomTag>()!;
        // The template's tag and flag are back, and "large", which the first user added, is gone.
        Assert.Equal(("Foe", "small", false), (tag.customTag, tag.defaultFlag, tag.ContainsFlag("large")));
    }

    [Fact]
    public void It_trembles_for_nobody_who_had_it_before()
    {
        var noise = DataAsset.Create<MotionNoiseSettings>();
        _template.AddComponent<GOU_Shaker>();
        _template.AddComponent<GOU_MotionImpulseListener>();
        Transform again = SpawnAfter(first =>
        {
            first.GetComponent<GOU_Shaker>()!.Shake_World_Vertical();
            // Held forever, this push would not end by itself, so it is over only because the
            // object went back to the pool.
            GOU_MotionImpulseListener.ImpulseDefine push = new() { rawSignal = noise, timeEnvelope = new() { m_HoldForever = true } };
            Assert.NotEqual(0, first.GetComponent<GOU_MotionImpulseListener>()!.Impulse(push, Vector3.zero, 1, null, 0, false, false, 0));
        });
        Assert.Equal((false, false), (again.GetComponent<GOU_Shaker>()!.isPlaying, again.GetComponent<GOU_MotionImpulseListener>()!.isPlaying));
    }

    /// <summary>Mostly that removes the object.</summary>
    [Fact]
    public void Nobody_hears_the_end_of_a_clip_that_the_last_user_has_played()
    {
        var animation = _template.AddComponent<Animation>();
        animation.playAutomatically = false;
        foreach (string clip in (string[])["stand", "die"]) animation.AddClip(new AnimationClip { name = clip, legacy = true }, clip);
        AddWithListener("onStop", SceneParts.Add<GOA_PlayAnimation>(_template, ("m_name", "stand"), ("m_wrapMode", WrapMode.Once)));
        // The object is given back while its command is still going on. The two steps after that
        // leave time for a late message, and none may come.
        Transform again = SpawnAfter(static first => first.GetComponent<GOA_PlayAnimation>()!.DoCommand("die"));
        _shelf.Host.Step(0.1);
        _shelf.Host.Step(0.1);
        Assert.Empty(Witness.Heard);
        // Play starts the clip named in the template, not the one of the last user's command.
        again.GetComponent<GOA_PlayAnimation>()!.Play();
        Assert.Equal("stand", again.GetComponent<GOA_PlayAnimation>()!.lastPlayAnim);
    }

    [Fact]
    public void Time_runs_slowly_for_the_one_only_who_asked_for_it()
    {
        // The curve stays at 0.5 for 10 seconds, so it does not run out within these two short
        // steps. That the clock is at 1 again comes from giving the object back.
        UConfig.sharedInstance!.SetValue("SlowMotion", AnimationCurve.Linear(0, 0.5f, 10, 0.5f));
        SceneParts.Add<GOA_GlobalClockCurveModifier>(_template).enabled = false;
        GlobalClock clock = Timekeeper.instance.Clock("Scene")!;
        Transform again = SpawnAfter(first =>
        {
            var slow = first.GetComponent<GOA_GlobalClockCurveModifier>()!;
            Assert.True(slow.IsPlayable() && slow.Play("SlowMotion", 0, 1));
            _shelf.Host.Step(0.1);
            Assert.Equal(0.5f, clock.localTimeScale);
        });
        _shelf.Host.Step(0.1);
        Assert.Equal((1f, false), (clock.localTimeScale, again.GetComponent<GOA_GlobalClockCurveModifier>()!.enabled));
    }

    /// <summary>It used to lose its settings, as it never woke.</summary>
    [Fact]
    public void A_part_that_the_last_user_never_showed_is_as_in_the_template()
    {
        var rage = new GameObject("rage") { layer = 5 };
        rage.transform.SetParent(_template.transform);
        rage.SetActive(false);
        var animation = rage.AddComponent<Animation>();
        foreach (string clip in (string[])["stand", "roar"]) animation.AddClip(new AnimationClip { name = clip, legacy = true }, clip);
        SceneParts.Add<GOA_PlayAnimation>(rage, ("m_name", "roar"));
        SceneParts.Add<GOU_CurveModifier>(rage, ("m_baseValue", 3f));
        SceneParts.Add<GOA_GlobalClockCurveModifier>(rage, ("m_curveId", "Slow"));
        rage.AddComponent<ModelInfoCache>();
        rage.AddComponent<ShadowCaster>()!.fsGirth = 2;
        // The first user does nothing at all, so the part goes through the pool while still asleep
        // and wakes for the first time on the next line.
        Transform shown = SpawnAfter(static _ => { }).Find("rage")!;
        shown.gameObject.SetActive(true);
        GOA_PlayAnimation player = shown.GetComponent<GOA_PlayAnimation>()!;
        player.Play();
        Assert.Equal(("roar", 3, 5), (player.lastPlayAnim, shown.GetComponent<GOU_CurveModifier>()!.baseValue, shown.gameObject.layer));
        ShadowCaster shadow = shown.GetComponent<ShadowCaster>()!;
        Assert.Equal((2, ShadowType.Simple, true), (shadow.fsGirth, shadow.type, shown.GetComponent<GOA_GlobalClockCurveModifier>()!.enabled));
    }

    [Fact]
    public void A_part_that_appears_late_wears_its_usual_materials_for_each_user()
    {
        var helmet = new GameObject("helmet");
        helmet.SetActive(false);
        helmet.transform.SetParent(_template.transform);
        MeshRenderer body = helmet.AddComponent<MeshRenderer>();
        Material iron = new(Shader.Find("Sprites/Default")!) { name = "iron" }, gold = new(iron.shader) { name = "gold" };
        body.sharedMaterial = iron;
        GOU_MaterialCache.MaterialGroup slots = new() { count = 1, first = new(0, true, iron, null) };
        var materials = SceneParts.Add<GOU_MaterialCache>(
            helmet, ("m_materialBindings", new List<GOU_MaterialCache.MaterialBinding> { new() { renderer = body, materials = slots } }));
        GOU_MaterialSwitcher.SwitchGroup golden = new() { name = "golden", values = [new() { renderer = body, material = gold }] };
        SceneParts.Add<GOU_MaterialSwitcher>(
            helmet, ("m_materialCache", materials), ("m_switchOnAwake", true), ("m_defaultGroup", golden.name),
            ("m_switchGroups", new List<GOU_MaterialSwitcher.SwitchGroup> { golden }));
        // The inner PutOn is the first user, the outer one the second. By then the helmet has
        // woken once already, so a switch made on waking alone would not put the gold on again.
        PutOn(SpawnAfter(PutOn));

        static void PutOn(Transform knight)
        {
            GameObject worn = knight.Find("helmet")!.gameObject;
            worn.SetActive(true);
            Assert.Equal("gold", worn.GetComponent<MeshRenderer>()!.sharedMaterial!.name);
            // Off again, so that the next user also meets a helmet that appears late.
            worn.SetActive(false);
        }
    }

    [Fact]
    public void What_an_event_has_switched_is_as_before()
    {
        var lamp = new GameObject("lamp");
        lamp.transform.SetParent(_template.transform);
        SceneParts.Add<GOActions.GOA_SetActive>(_template, ("m_gameObject", lamp));
        SceneParts.Add<GOActions.GOA_SetEnable>(_template, ("m_behaviour", lamp.AddComponent<Witness>()));
        Transform again = SpawnAfter(static instance =>
        {
            instance.GetComponent<GOActions.GOA_SetActive>()!.SetInactive();
            instance.GetComponent<GOActions.GOA_SetEnable>()!.SetDisable();
        });
        // The lamp and its Witness are on in the template, so both must be on again.
        Assert.Equal((true, true), (again.Find("lamp")!.gameObject.activeSelf, again.Find("lamp")!.GetComponent<Witness>()!.enabled));
    }

    [Fact]
    public void A_door_is_closed_and_a_boat_lies_as_it_was_put()
    {
        var door = new GameObject("door");
        door.transform.SetParent(_template.transform);
        SceneParts.Add<GOA_AxisRotator>(door, ("m_axis", GOA_AxisRotator.Axis.Y), ("m_localSpace", true));
        SceneParts.Add<GOA_AxisRotator>(_template, ("m_axis", GOA_AxisRotator.Axis.Y), ("m_followMovement", true));
        Transform boat = SpawnAfter(first =>
        {
            first.Find("door")!.GetComponent<GOA_AxisRotator>()!.SetTargetAngle(90);
            for (int i = 0; i < 10; i++)
            {
                first.position += Vector3.forward;
                _shelf.Host.Step(0.1);
            }
            Assert.Equal((270, 90), (MathF.Round(first.eulerAngles.y), MathF.Round(first.Find("door")!.localEulerAngles.y)));
        });
        (boat.position, boat.eulerAngles) = (new Vector3(50, 0, 0), new Vector3(0, 120, 0));
        // The boat was put 50 away and turned to 120. If that jump counted as movement, the
        // rotator would turn it, and a door that still aimed at 90 would open again. The step
        // gives both the time to show.
        _shelf.Host.Step(0.5);
        Assert.Equal((120, 0), (MathF.Round(boat.eulerAngles.y), MathF.Round(boat.Find("door")!.localEulerAngles.y)));
    }

    /// <summary>It used to appear in the middle of its pool.</summary>
    [Fact]
    public void One_that_is_in_its_pool_does_not_come_back_for_another_of_its_tag()
    {
        _template.AddComponent<GOU_CustomTag>().customTag = "Foe_Light";
        _template.AddComponent<GOU_GameObjectMutex>();
        Transform first = Spawn(), second = Spawn();
        // Goes back while another of the same tag is in use. When that one is switched off, the
        // mutex must not bring this one back, as it lies in its pool by now.
        _pool.Despawn(first, true, false);
        second.gameObject.SetActive(false);
        Assert.False(first.gameObject.activeSelf);
    }

    /// <summary>The hidden copy, from which a pool makes its objects, used to switch it off and on again.</summary>
    [Fact]
    public void What_is_seen_stays_when_the_template_of_another_one_of_its_tag_is_loaded()
    {
        var seen = new GameObject("seen");
        // Beside the shelf and not under it, so that it is awake. For the same reason it does not
        // go with the shelf and is destroyed at the end of the test.
        seen.transform.SetParent(_shelf.Object.transform.parent);
        foreach (GameObject item in (GameObject[])[_template, seen])
        {
            item.AddComponent<GOU_CustomTag>()!.customTag = "Foe_Crown";
            item.AddComponent<GOU_GameObjectMutex>();
        }
        seen.AddComponent<Witness>();
        _template.AddComponent<BehaviourBinderRootData>();
        AssetLoader.PoolInstantiate(
            "foe", AssetObject.New(_template, "foe", typeof(GameObject), AssetLoadFlag.None), _pool, AssetLoadOption.LoadPrefabAssetOnly, 1, null, "");
        // activeSelf alone would miss a switch off and on again, but the Witness would have noted
        // it.
        Assert.Equal((true, 0), (seen.activeSelf, Witness.Heard.Count));
        Spawn();
        // A real spawn, unlike loading, switches the other object of the same tag off, and does so
        // once.
        Assert.Equal((false, 1), (seen.activeSelf, Witness.Heard.Count));
        EngineObject.DestroyImmediate(seen);
    }

    sealed class Witness : Behaviour
    {
        internal static readonly List<string> Heard = [];

        public void Note() => Heard.Add(name);

        void OnDisable()
        {
            // Pooled objects can have a Witness that is disabled too, and without the name check
            // those would be counted among what is heard.
            if (name == "seen") Note();
        }
    }
}
