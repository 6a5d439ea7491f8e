/*
 * Feeds NaN and infinity into properties and checks that nothing of it sticks. One test walks by
 * reflection over the exported components and static classes of the engine's assembly and lists
 * each property that gives NaN back. The other follows a small layout through bad values and
 * expects the exact positions of an undisturbed one.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Engine.Tests;

/// <summary>Programs set properties to shares and speeds, and divide by 0 for it now and then.</summary>
public class DivisionByZeroTests
{
    /// <summary>
    /// NaN sits in the last part where there are several, so a setter that checks only the first
    /// part is caught. Properties of types not listed here are passed over.
    /// </summary>
    static readonly Dictionary<Type, object> s_noNumbers = new()
    {
        [typeof(float)] = float.NaN,
        [typeof(Vector2)] = new Vector2(0, float.NaN),
        [typeof(Vector3)] = new Vector3(0, 0, float.NaN),
        [typeof(Vector4)] = new Vector4(0, 0, 0, float.NaN),
        [typeof(Quaternion)] = new Quaternion(0, 0, 0, float.NaN),
        [typeof(Color)] = new Color(0, 0, 0, float.NaN),
        [typeof(Rect)] = new Rect(0, 0, 1, float.NaN),
    };

    /// <summary>Of every component, and those that all share.</summary>
    [Fact]
    public void No_property_takes_a_value_that_is_no_number()
    {
        using var stage = new Stage();
        var spoilt = new List<string>();
        foreach (Type type in typeof(Component).Assembly.GetExportedTypes())
        {
            // To reflection, a static class is one that is both abstract and sealed; its
            // properties are read without an owner.
            bool isComponent = type.IsSubclassOf(typeof(Component)) && !type.IsAbstract, isStatic = type.IsAbstract && type.IsSealed;
            if (!isComponent && !isStatic) continue;
            object? owner = isComponent ? stage.Add<Transform>().gameObject.AddComponent(type) : null;
            spoilt.AddRange(type.GetProperties(BindingFlags.Public | (isStatic ? BindingFlags.Static : BindingFlags.Instance | BindingFlags.Static))
                .Where(property => property.GetSetMethod() != null && property.GetMethod != null && IsSpoilt(property, owner))
                .Select(property => $"{type.Name}.{property.Name}"));
        }
        Assert.True(spoilt.Count == 0, string.Join(' ', spoilt));
    }

    static bool IsSpoilt(PropertyInfo property, object? owner)
    {
        if (!s_noNumbers.TryGetValue(property.PropertyType, out object? noNumber)) return false;
        object before = property.GetValue(owner)!;
        // The old value is put back afterwards, because static properties outlive this test and
        // would affect others.
        property.SetValue(owner, noNumber);
        // Looks at the text, which works alike for all the types as long as it shows every part.
        bool isSpoilt = $"{property.GetValue(owner)}".Contains("NaN");
        property.SetValue(owner, before);
        return isSpoilt;
    }

    [Fact]
    public void A_bar_whose_share_was_no_number_comes_back_with_all_that_lies_on_it()
    {
        using var stage = new Stage();
        RectTransform frame = stage.Add<RectTransform>("frame"), bar = stage.Add<RectTransform>("bar"), label = stage.Add<RectTransform>("label");
        bar.SetParent(frame);
        label.SetParent(bar);
        (bar.anchorMin, bar.sizeDelta, label.anchoredPosition) = (Vector2.zero, Vector2.zero, new Vector2(5, 0));
        foreach (float share in (ReadOnlySpan<float>)[float.NaN, float.PositiveInfinity])
        {
            bar.anchorMax = new Vector2(share, 1);
            bar.sizeDelta = new Vector2(share, 0);
            bar.offsetMax = new Vector2(share, 0);
            label.position = new Vector3(share, 0, 0);
            bar.anchorMax = new Vector2(0.5f, 1);
            // The frame is 100 wide, so a share of 0.5 gives a bar of 50, whose centre lies 25
            // from the left edge and thus at -25. The label, 5 to the right of it, is at -20.
            Assert.Equal((new Vector2(50, 100), new Vector3(-25, 0, 0), new Vector3(-20, 0, 0)), (bar.rect.size, bar.localPosition, label.position));
        }
    }
}
