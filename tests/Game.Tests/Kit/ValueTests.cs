/*
 * Checks value components on a scene object: texts made from values, a search for objects of a
 * type, and a drawing order that follows the position. A test adds a component through _scene.Add,
 * which can set fields by name, and reads it back through stringValue or GetValueData.
 */
using System;
using Engine;
using GOData;
using Morvek.Base;

namespace PlumeGame.Tests.Kit;

public sealed class ValueTests : IDisposable
{
    readonly SceneParts _scene = new();

    public void Dispose() => _scene.Dispose();

    [Fact]
    public void Values_become_texts_as_their_object_wants_them()
    {
        _scene.Object.AddComponent<GOD_DecorateString>().type = GOD_DecorateString.Type.ToLower;
        Assert.Equal(EngineUtils.buildPlatformGroup.ToString().ToLowerInvariant(), _scene.Add<GOD_BuildPlatformGroup>(("m_toString", true)).stringValue);
        Assert.Equal("loud", _scene.Add<GOD_String>(("m_string", "LOUD"), ("m_toString", true)).stringValue);

        var now = _scene.Add<GOD_UnixTimeNow>();
        Assert.Null(now.stringValue);
        now.toString = true;
        // Arguments are evaluated from left to right, so the upper bound is read after the value
        // and cannot lie before it when a second passes in between.
        Assert.InRange(long.Parse(now.stringValue!), DateTimeOffset.UtcNow.ToUnixTimeSeconds() - 5, DateTimeOffset.UtcNow.ToUnixTimeSeconds());
    }

    [Fact]
    public void Objects_of_a_type_are_found_but_for_the_excluded_ones()
    {
        var found = _scene.Add<GOD_IsAnyObjectInScene>();
        bool Any() => found.GetValueData().GetBoolean();
        Assert.False(Any());
        found.typename = "Engine.HingeThatNobodyHas";
        Assert.False(Any());
        found.typename = typeof(GOD_Color).FullName!;
        _scene.Add<GOD_Color>();
        // The scene object has not appeared yet, so its GOD_Color counts as inactive.
        Assert.False(Any());
        found.includeInactive = true;
        Assert.True(Any());
        SceneParts.Set(found, "m_excludes", new[] { _scene.Object });
        Assert.False(Any());
    }

    [Theory]
    [InlineData(5, 10, 200, 150), InlineData(-3, 10, 200, 100), InlineData(50, 10, 200, 200), InlineData(10, 10, 100000, 32767), InlineData(5, 0, 200, 0)]
    public void The_drawing_order_follows_the_place(float y, float sourceEnd, float orderEnd, int expected)
    {
        // The place is mapped from the source range to the order range and held within it: 5 in 0
        // to 10 gives 150 in 100 to 200, and -3 gives 100. The order ends at 32767, and a source
        // range without width gives 0.
        var picture = _scene.Object.AddComponent<MeshRenderer>();
        var order = _scene.Add<GOD_SortingLayer>(
            ("m_orderMapping", GOD_SortingLayer.PositionOrderMapping.PositionY),
            ("m_srcMappingRange", new Vector2(0, sourceEnd)), ("m_dstMappingRange", new Vector2(100, orderEnd)));
        _scene.Object.transform.position = new Vector3(0, y, 0);
        _scene.Appear();
        _scene.Host.Step(0.1);
        Assert.Equal((expected, expected), (picture.sortingOrder, order.GetValueData().Get<Vector2Int>().y));
        EngineObject.DestroyImmediate(picture);
        Assert.Equal(new Vector2Int(-1, -1), order.GetValueData().Get<Vector2Int>());
    }
}
