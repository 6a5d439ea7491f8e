/*
 * Walks a hero over the ground from the keys and animates it in code. Become gives it its kind,
 * builds the model and shadow as children and has to come first: Update does nothing without a
 * kind. Each frame Update turns and moves the transform itself, then Move bobs and squashes only
 * the model child, so hops never change the place on the ground.
 */
using System;
using DBConfig;
using Engine;
using Scenery;

namespace PlumeGame;

/// <summary>Walks where the arrow keys or W, A, S, D lead, in hops, and breathes while it stands.</summary>
sealed class Hero : Behaviour
{
    const float Reach = 16, HopsPerSecond = 2.6f, Squash = 0.12f, BreathsPerSecond = 0.45f, Breath = 0.03f;

    static readonly Vector2[] s_body = [new(0, 0), new(0.3f, 0.03f), new(0.36f, 0.16f), new(0.33f, 0.38f), new(0.22f, 0.6f), new(0.17f, 0.72f)];
    static readonly Vector2[] s_hat = [new(0.1f, 0.66f), new(0.5f, 0.6f), new(0.56f, 0.68f), new(0.48f, 0.86f), new(0.28f, 1.04f), new(0, 1.12f)];
    static readonly Vector2[] s_eye = [new(0, -0.05f), new(0.035f, -0.035f), new(0.05f, 0), new(0.035f, 0.035f), new(0, 0.05f)];
    static readonly Vector2[] s_leaf = [new(0.02f, 1.08f), new(0.03f, 1.24f), new(0.09f, 1.3f), new(0.1f, 1.38f), new(0, 1.46f)];

    Heroes? _kind;
    Transform? _model, _shade;
    float _hop;

    internal void Become(Heroes kind)
    {
        (_kind, name) = (kind, kind.Name);
        _model = new GameObject("Model").transform;
        _model.SetParent(transform, false);
        Clearing.Add(_model, Lathe.Turn(s_body), Paint.Model(new Color(0.96f, 0.9f, 0.78f, 1), 0.2f));
        Clearing.Add(_model, Lathe.Turn(s_hat), Paint.Model(new Color(0.36f, 0.58f, 0.86f, 1), 0.7f));
        Clearing.Add(_model, Lathe.Turn(s_leaf, 12), Paint.Model(new Color(0.45f, 0.75f, 0.32f, 1), 0.4f));
        Material black = Paint.Model(new Color(0.09f, 0.08f, 0.1f, 1), 0.9f);
        foreach (float side in (ReadOnlySpan<float>)[-0.1f, 0.1f])
            Clearing.Add(_model, Lathe.Turn(s_eye, 12), black).transform.localPosition = new Vector3(side, 0.42f, 0.29f);
        _shade = Shade.Cast(transform, 1, 0.9f);
        transform.eulerAngles = new Vector3(0, 160, 0);
    }

    void Update()
    {
        if (_kind == null) return;
        Vector3 way = ReadKeys();
        bool isWalking = way.sqrMagnitude > 0;
        if (isWalking)
        {
            // Two keys at once give (1, 0, 1) with length 1.41; without this a diagonal walk would
            // be that much faster.
            way = way.normalized;
            transform.rotation = Quaternion.RotateTowards(transform.rotation, Quaternion.LookRotation(way, Vector3.up), _kind.TurnSpeed * Time.deltaTime);
            Vector3 place = transform.position + way * (_kind.Speed * Time.deltaTime);
            // Keeps the hero in a circle of radius 16 around the world's origin. A step beyond is
            // pulled back to the rim, so walking at a slant against it slides along.
            transform.position = place.magnitude > Reach ? place.normalized * Reach : place;
        }
        Move(isWalking);
    }

    static Vector3 ReadKeys() => new(
        Pressed(Key.Right, 'd') - Pressed(Key.Left, 'a'), 0,
        Pressed(Key.Up, 'w') - Pressed(Key.Down, 's'));

    static float Pressed(int arrow, char letter) => Input.GetKey(arrow) || Input.GetKey(letter) ? 1 : 0;

    /// <summary>A hop is finished also when the key is let go in the middle of it.</summary>
    void Move(bool isWalking)
    {
        // The whole part of _hop counts hops, the fraction is the way through the present one.
        // With the keys let go at 0.5 it runs on until it would pass 1, then drops to 0; at 0 it
        // stays.
        float next = _hop + Time.deltaTime * HopsPerSecond;
        _hop = isWalking || (int)next == (int)_hop ? (isWalking || _hop % 1 > 0 ? next : _hop) : 0;
        float height = MathF.Sin(_hop % 1 * MathF.PI);
        float breath = MathF.Sin(Time.time * BreathsPerSecond * MathF.Tau) * Breath;
        // In a hop this goes from 0.94 at the ground to 1.06 at the top; at rest only the breath
        // of 0.03 up or down is left.
        float stretch = 1 + (height - 0.5f) * Squash * (_hop > 0 ? 1 : 0) + breath;
        _model!.localPosition = new Vector3(0, height * _kind!.HopHeight, 0);
        // What the height gains the width loses: 1.06 tall is 0.94 wide.
        _model.localScale = new Vector3(2 - stretch, stretch, 2 - stretch);
        Shade.KeepStraight(_shade!);
    }
}
