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
        template.SetActive(false);
        template.AddComponent<BehaviourBinderRootData>();
        template.AddComponent<LuaBehaviour>().m_sourcePath = "firefly.lua";
        template.SetActive(true);
        TakeNotes();
        HandleRef<AssetObject> record = AssetObject.New(template, "firefly", typeof(GameObject), AssetLoadFlag.None);
        foreach (int _ in (int[])[1, 2]) Assert.NotNull(AssetLoader.PoolInstantiate("firefly", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, ""));
        Assert.Equal("Awake|OnEnable|Awake|OnEnable", TakeNotes());
        EngineObject.DestroyImmediate(pool.gameObject);
        EngineObject.DestroyImmediate(template);
    }
}
