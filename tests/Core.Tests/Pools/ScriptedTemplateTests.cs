/*
 * Checks how Lua scripts on pooled objects live through spawning and despawning. In each test a
 * small script is written, a template object is built and wrapped in an AssetObject record, and
 * instances are drawn through AssetLoader.PoolInstantiate. The scripts report by note, and
 * TakeNotes hands back the notes since its last call joined with "|", so the order of steps and
 * notes is what gets compared. The pool object is destroyed before the template it copies from.
 */
using Engine;
using Morvek.Base;
using Morvek.Core;
using NativeLua.Tests;

namespace Morvek.Tests.Pools;

public sealed class ScriptedTemplateTests : ScriptFixture
{
    /// <summary>A template with binders gets a hidden copy, in which scripts used to start too.</summary>
    [Fact]
    public void Scripts_start_in_the_instances_of_a_template_only()
    {
        Write("LuaRoot/firefly.lua", "function Awake() note('Awake') end function OnEnable() note('OnEnable') end function OnDisable() note('OnDisable') end");
        GameObjectPool.Create();
        SpawnPool pool = GameObjectPool.GetPool("Scripted", false);
        var template = new GameObject("Firefly");
        // While the object is inactive nothing starts, so m_sourcePath is in place by the time
        // SetActive(true) lets the behaviour look for its script.
        template.SetActive(false);
        template.AddComponent<BehaviourBinderRootData>();
        template.AddComponent<LuaBehaviour>().m_sourcePath = "firefly.lua";
        template.SetActive(true);
        // Throws away whatever the template itself has noted, so that the comparison below sees
        // the instances alone.
        TakeNotes();
        HandleRef<AssetObject> record = AssetObject.New(template, "firefly", typeof(GameObject), AssetLoadFlag.None);
        // Neither instance is despawned in between, so the second cannot be the first one used
        // again, and Awake has to be noted twice.
        foreach (int _ in (int[])[1, 2]) Assert.NotNull(AssetLoader.PoolInstantiate("firefly", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, ""));
        Assert.Equal("Awake|OnEnable|Awake|OnEnable", TakeNotes());
        EngineObject.DestroyImmediate(pool.gameObject);
        EngineObject.DestroyImmediate(template);
    }

    [Fact]
    public void What_a_script_does_for_one_user_ends_with_him()
    {
        // The script body starts the 'wings' loop once, and the local 'uses' grows with each
        // OnEnable. Loops begun in OnEnable or OnDisable belong to a single use. In the second use
        // the notes must be "wings|light2": 'light1' and 'dark1' have ended, while 'wings' goes
        // on.
        Write("LuaRoot/firefly.lua", """
            local uses = 0
            local function loop(name) return StartCoroutine(function() while true do WaitForFrames(1) note(name) end end) end
            loop('wings')
            function OnEnable() uses = uses + 1 loop('light' .. uses) end
            function OnDisable() loop('dark' .. uses) end
            """);
        GameObjectPool.Create();
        SpawnPool pool = GameObjectPool.GetPool("Uses", false);
        var template = new GameObject("Firefly");
        template.SetActive(false);
        template.AddComponent<LuaBehaviour>().m_sourcePath = "firefly.lua";
        HandleRef<AssetObject> record = AssetObject.New(template, "firefly", typeof(GameObject), AssetLoadFlag.None);
        for (int use = 1; use <= 3; use++)
        {
            GameObject firefly = AssetLoader.PoolInstantiate("firefly", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, "")!.gameObject;
            // One step is one frame, so each loop that is still alive notes its name exactly once.
            TestHost.Get().Step(0.1);
            Assert.Equal($"wings|light{use}", TakeNotes());
            pool.Despawn(firefly.transform, true, false);
        }
        EngineObject.DestroyImmediate(pool.gameObject);
        EngineObject.DestroyImmediate(template);
    }

    /// <summary>A hidden part hears of the end of a use, and not of the next one.</summary>
    [Fact]
    public void A_part_that_appears_late_goes_on_after_a_break_for_each_user()
    {
        Write("LuaRoot/lamp.lua", "function Light() StartCoroutine(function() while true do WaitForFrames(1) note('light') end end) end");
        GameObjectPool.Create();
        SpawnPool pool = GameObjectPool.GetPool("Lamps", false);
        GameObject template = new("Firefly"), lamp = new("Lamp");
        // Hidden before it gets its script, the lamp is also hidden in every instance, and its
        // script has not started when the instance is handed out.
        lamp.SetActive(false);
        lamp.transform.SetParent(template.transform);
        lamp.AddComponent<LuaBehaviour>().m_sourcePath = "lamp.lua";
        HandleRef<AssetObject> record = AssetObject.New(template, "lamps", typeof(GameObject), AssetLoadFlag.None);
        for (int use = 1; use <= 2; use++)
        {
            Transform firefly = AssetLoader.PoolInstantiate("lamps", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, "")!;
            GameObject part = firefly.Find("Lamp")!.gameObject;
            part.SetActive(true);
            // Light is called once per use, so the second note can come only from a loop that
            // outlived the SetActive pair below. Had the loop of the first use survived too, the
            // second use would give four notes instead of two.
            part.GetComponent<LuaBehaviour>()!.Call("Light");
            TestHost.Get().Step(0.1);
            part.SetActive(false);
            part.SetActive(true);
            TestHost.Get().Step(0.1);
            Assert.Equal("light|light", TakeNotes());
            // The part is already inactive when the firefly is despawned, so the end of the use
            // has to reach it without an OnDisable at that moment.
            part.SetActive(false);
            pool.Despawn(firefly, true, false);
        }
        EngineObject.DestroyImmediate(pool.gameObject);
        EngineObject.DestroyImmediate(template);
    }
}
