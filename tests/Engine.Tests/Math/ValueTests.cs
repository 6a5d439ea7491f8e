/*
 * Pins down the edge behaviour of small value types: conversion and memory layout of colours, text
 * forms, normalising, equality, and the geometry of boxes. Each test builds its values afresh and
 * shares nothing with the others.
 */
using System.Runtime.CompilerServices;

namespace Engine.Tests;

public class ValueTests
{
    [Fact]
    public void Colour_parts_round_half_to_even_and_na_N_is_nothing()
    {
        // Scaled by 255 the parts are 127.5, 255, 63.75 and 191.25; the tie goes to the even 128.
        Assert.Equal(new Color32(128, 255, 64, 191), (Color32)new Color(0.5f, 1, 0.25f, 0.75f));
        Assert.Equal(new Color32(0, 255, 0, 255), (Color32)new Color(float.NaN, float.PositiveInfinity, -3, 1.5f));
        Assert.Equal(1, ((Color)new Color32(0, 0, 0, 255)).a);
        // Red lies in the first byte, which is the lowest one of a little-endian uint.
        Assert.Equal(0x04030201u, Unsafe.BitCast<Color32, uint>(new Color32(1, 2, 3, 4)));
    }

    [Fact]
    public void Texts_are_fixed_whatever_the_format_argument()
    {
        Assert.Equal("(1.00, 2.00)", new Vector2(1, 2).ToString());
        Assert.Equal("(1.5, 2.0, -3.0)", $"{new Vector3(1.5f, 2, -3):F1}");
        Assert.Equal("(1, -2, 3)", new Vector3Int(1, -2, 3).ToString());
        Assert.Equal("RGBA(1.000, 0.500, 0.000, 1.000)", new Color(1, 0.5f, 0).ToString());
        Assert.Equal("RGBA(255, 128, 0, 255)", $"{new Color32(255, 128, 0, 255)}");
        Assert.False(new Vector2(1, 2).TryFormat(new char[5], out int written));
        Assert.Equal(0, written);
    }

    [Fact]
    public void Too_short_vectors_normalise_to_zero()
    {
        // The limit lies between the lengths 1e-5, which gives zero, and 2e-5, which still gives a
        // direction.
        Assert.Equal(Vector3.zero, new Vector3(1e-5f, 0, 0).normalized);
        Assert.Equal(Vector3.up, new Vector3(0, 2e-5f, 0).normalized);
        Assert.Equal(Vector2.zero, new Vector2(0, 9e-6f).normalized);
    }

    [Fact]
    public void Equality_finds_not_a_number_again_only_as_key()
    {
        var odd = new Vector3(float.NaN, 0, 0);
        // Equals must accept NaN or such a key could never be found again, while the operators
        // follow float comparison. As 0 and -0 are equal, their hashes must agree too.
        Assert.True(odd.Equals(odd) && odd != new Vector3(float.NaN, 0, 0));
        Assert.Equal(new Vector2(0f, 1).GetHashCode(), new Vector2(-0f, 1).GetHashCode());
    }

    /// <summary>
    /// The box reaches from -1 to 1. From z = -5 the ray enters after 4; from the centre the entry
    /// lies 1 behind, which still counts as a hit. A miss leaves the distance at 0.
    /// </summary>
    [Theory]
    [InlineData(0, 0, -5, true, 4)]
    [InlineData(0, 0, 0, true, -1)]
    [InlineData(0, 0, 5, false, 0)]
    [InlineData(3, 0, -5, false, 0)]
    public void Ray_meets_box(float x, float y, float z, bool hit, float distance)
    {
        var box = new Bounds(Vector3.zero, new(2, 2, 2));
        Assert.Equal(hit, box.IntersectRay(new Ray(new(x, y, z), Vector3.forward), out float at));
        Assert.Equal(distance, at);
    }

    [Fact]
    public void Turned_box_grows_around_its_contents()
    {
        // The quarter turn takes the centre (1, 0, 0) to (0, 0, -1) before the move up by 5, and
        // swaps the sizes along x and z.
        Bounds turned = new Bounds(new(1, 0, 0), new(2, 4, 6)).Transformed(Matrix4x4.TRS(new(0, 5, 0), Quaternion.Euler(0, 90, 0), Vector3.one));
        Assert.True(Vector3.Distance(new(0, 5, -1), turned.center) < 1e-5f);
        Assert.True(Vector3.Distance(new(6, 4, 2), turned.size) < 1e-5f);
    }
}
