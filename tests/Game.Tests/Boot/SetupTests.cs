/*
 * Tests the hooks in Setup that turn data on a template into live components, and two smaller
 * helpers for limits and for writing ids. BehaviourBinderInit adds the component that a binder
 * names, and ModelInfoCacheInit builds a ModelInfoCache from the lists in ModelInfoData. Tests
 * that go through InitHook set it first and keep the owner inactive until the fields are filled,
 * because switching it on is what brings the components to life.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using PlumeGame;

namespace Game.Tests.Boot;

public sealed class SetupTests : IDisposable
{
    readonly GameObject _owner = new("template");

    public SetupTests() => TestHost.Get();

    public void Dispose() => EngineObject.DestroyImmediate(_owner);

    /// <summary>
    /// A name may carry a prefix before its namespace, as in the second case. A class that exists
    /// is still refused when it is no component, like Color, or may not be named, like
    /// IngameConsole.
    /// </summary>
    [Theory]
    [InlineData("Game.Tests.Boot.SetupTests+Bound", true)]
    [InlineData("Morvek_Base.Morvek.Base.BehaviourCallback_Update", true)]
    [InlineData("Engine.IngameConsole", false)]
    [InlineData("Engine.Color", false)]
    [InlineData("No.Such.Class", false)]
    public void A_template_gets_the_component_that_it_names(string name, bool isFound)
    {
        var binder = _owner.AddComponent<BehaviourBinder>()!;
        binder.m_classOverride = name;
        // A second run must change nothing: the transform, the binder and the named component make
        // 3, or 2 when the name is refused.
        for (int i = 0; i < 2; i++) Setup.BehaviourBinderInit(binder);
        Assert.Equal((isFound, true), (binder.instance != null, _owner.activeSelf));
        Assert.Equal(isFound ? 3 : 2, _owner.GetComponents<Component>().Length);
    }

    [Fact]
    public void What_stands_beside_a_binder_appears_once()
    {
        BehaviourBinder.InitHook = Setup.BehaviourBinderInit;
        _owner.SetActive(false);
        var neighbour = _owner.AddComponent<Bound>()!;
        _owner.AddComponent<BehaviourBinder>()!.m_classOverride = typeof(Morvek.Base.BehaviourCallback_Update).FullName!;
        _owner.SetActive(true);
        Assert.NotNull(_owner.GetComponent<Morvek.Base.BehaviourCallback_Update>());
        // Adding the named component while the object is being switched on must not enable its
        // neighbour a second time.
        Assert.Equal(1, neighbour.Appeared);
    }

    [Fact]
    public void A_model_does_not_get_a_component_that_no_template_may_name()
    {
        ModelInfoData.InitHook = Setup.ModelInfoCacheInit;
        _owner.SetActive(false);
        _owner.AddComponent<ModelInfoData>().m_classOverride = "Engine.IngameConsole";
        GameObject copy = EngineObject.Instantiate(_owner);
        copy.SetActive(true);
        Assert.NotNull(copy.GetComponent<ModelInfoCache>());
        Assert.Null(copy.GetComponent<IngameConsole>());
        EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void A_model_knows_the_parts_that_its_template_lists_and_so_do_its_copies()
    {
        ModelInfoData.InitHook = Setup.ModelInfoCacheInit;
        GameObject hand = new("slot_rh"), body = GameObject.CreatePrimitive(PrimitiveType.Quad);
        hand.transform.SetParent(_owner.transform);
        body.transform.SetParent(_owner.transform);
        _owner.SetActive(false);
        var data = _owner.AddComponent<ModelInfoData>();
        (data.m_mainRenderers, data.m_subSlots, data.m_classOverride) = ([body.GetComponent<Renderer>()!], [hand.transform], typeof(Bound).FullName!);
        _owner.SetActive(true);
        Assert.Same(_owner.GetComponent<ModelInfoCache>(), data.instance);
        // The template gets only the cache; the component named by the override appears on the
        // copy.
        Assert.Null(_owner.GetComponent<Bound>());

        GameObject copy = EngineObject.Instantiate(_owner);
        var model = copy.GetComponent<ModelInfoCache>()!;
        // Slots and renderers must lead to the copy's own children, so their parent is compared
        // with the copy and not with the template.
        Assert.Equal(("slot_rh", copy.transform), (model.GetSlot(SlotTool.Slot.RightHand)!.name, model.GetSlot("slot_rh")!.parent));
        Assert.Equal(copy.transform, Assert.Single(model.m_mainRenderers!).renderer!.transform.parent);
        Assert.NotNull(copy.GetComponent<Bound>());
        EngineObject.DestroyImmediate(copy);
    }

    /// <summary>
    /// A count of 2 without a peak gives 6. A peak of 10 raises that to 12 when it lies 900 frames
    /// back, but not when it lies only 100 frames back.
    /// </summary>
    [Theory]
    [InlineData(2, 0, 0, 1000, 6)]
    [InlineData(2, 10, 900, 1000, 6)]
    [InlineData(2, 10, 100, 1000, 12)]
    public void A_peak_that_is_over_counts_for_a_part(int count, int peak, int peakFrame, int frame, float limit) =>
        Assert.Equal(limit, Setup.LimitOf(count, (peak, peakFrame), frame, 60));

    [Fact]
    public void Ids_are_written_as_their_numbers()
    {
        Setup.InitStringFormaters();
        var text = new TextBuilder();
        text.Append(new ID64(-12345678901));
        text.Append(new ID32(42));
        // The two ids stand without a separator: -12345678901, which needs more than 32 bits, and
        // then 42.
        Assert.Equal("-1234567890142", text.ToString());
        text.Dispose();
    }

    public sealed class Bound : Behaviour
    {
        internal int Appeared;

        void OnEnable() => Appeared++;
    }
}
