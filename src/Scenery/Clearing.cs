/*
 * Builds the solid things of the scene under one parent. Build turns outlines into meshes with
 * Lathe, colours them with Paint and gives the standing objects a shadow with Shade. One random
 * stream passes by reference through trees, mushrooms and ground in that order, so one more draw
 * in an early step changes the layout of the later ones. The plant is skinned and animated in
 * code, and its bones must agree with the weights that Lathe computes.
 */
using System;
using Engine;

namespace Scenery;

/// <summary>Ground, trees, mushrooms, a stone table, and a plant with bones that sways.</summary>
static class Clearing
{
    /// <summary>
    /// Points are radius and height. The trunk ends open at 0.9, inside the crown that starts at
    /// 0.55, so its hole is hidden; the crown's last radius of 0 closes the top. Stalk and cap
    /// overlap in the same way.
    /// </summary>
    static readonly Vector2[] s_trunk = [new(0.2f, 0), new(0.13f, 0.15f), new(0.1f, 0.9f)];
    static readonly Vector2[] s_crown = [new(0.02f, 0.55f), new(0.85f, 0.62f), new(0.8f, 0.75f), new(0.32f, 1.45f), new(0.62f, 1.4f), new(0.57f, 1.5f), new(0.2f, 2.15f), new(0.4f, 2.1f), new(0.35f, 2.2f), new(0, 2.95f)];
    static readonly Vector2[] s_stalk = [new(0.13f, 0), new(0.1f, 0.12f), new(0.08f, 0.4f)];
    static readonly Vector2[] s_cap = [new(0.05f, 0.36f), new(0.34f, 0.33f), new(0.36f, 0.38f), new(0.3f, 0.5f), new(0.17f, 0.59f), new(0, 0.62f)];
    static readonly Vector2[] s_table = [new(0.62f, 0), new(0.5f, 0.1f), new(0.42f, 0.3f), new(0.44f, 0.62f), new(0.78f, 0.72f), new(0.8f, 0.84f), new(0.76f, 0.88f), new(0, 0.88f)];

    internal static void Build(Transform parent)
    {
        Material bark = Paint.Model(new Color(0.42f, 0.3f, 0.21f, 1), 0.1f), leaves = Paint.Model(new Color(0.2f, 0.42f, 0.26f, 1), 0.15f), gold = Paint.Model(new Color(0.72f, 0.5f, 0.2f, 1), 0.15f);
        Mesh trunk = Lathe.Turn(s_trunk), crown = Lathe.Turn(s_crown, 9);
        var random = new RandomStream(11);
        for (int i = 0; i < 26; i++)
        {
            // Angles count from +z, so the limit of 2.4 (about 137 degrees) to either side leaves
            // the south free of trees. With the shift of 1, a tree is at most 18 from the middle,
            // within the flat ground that ends at 19, so y = 0 fits.
            float angle = random.Range(-2.4f, 2.4f), away = random.Range(5.5f, 17f);
            var tree = new GameObject("Tree").transform;
            tree.SetParent(parent);
            tree.position = new Vector3(MathF.Sin(angle) * away, 0, MathF.Cos(angle) * away + 1);
            tree.localScale = Vector3.one * random.Range(0.9f, 1.9f);
            tree.eulerAngles = new Vector3(0, random.Range(0, 360f), 0);
            Add(tree, trunk, bark);
            Add(tree, crown, i % 5 == 0 ? gold : leaves);
            // Comes after the tree is turned and scaled: Cast sets the shadow's direction in world
            // space, and a later turn of the tree would carry it along. Width and height are in
            // the tree's own scale.
            Shade.Cast(tree, 1.9f, 2.6f);
        }
        AddMushrooms(parent, ref random);
        AddTable(parent);
        AddPlant(parent, new Vector3(-2.7f, 0, 0.4f));
        Ground.Build(parent, ref random);
    }

    /// <summary>
    /// Parented without keeping the world position, so the part takes over the parent's place, turn
    /// and scale. Ground uses this too.
    /// </summary>
    internal static MeshRenderer Add(Transform parent, Mesh mesh, Material material)
    {
        var part = new GameObject(mesh.name).AddComponent<MeshRenderer>();
        part.gameObject.AddComponent<MeshFilter>().sharedMesh = mesh;
        part.sharedMaterial = material;
        part.transform.SetParent(parent, false);
        return part;
    }

    static void AddMushrooms(Transform parent, ref RandomStream random)
    {
        Material stalk = Paint.Model(new Color(0.93f, 0.87f, 0.74f, 1)), cap = Paint.Model(new Color(0.8f, 0.2f, 0.16f, 1), 0.75f);
        Mesh lower = Lathe.Turn(s_stalk), upper = Lathe.Turn(s_cap);
        for (int i = 0; i < 9; i++)
        {
            var mushroom = new GameObject("Mushroom").transform;
            mushroom.SetParent(parent);
            mushroom.position = new Vector3(2.6f + random.Range(-0.9f, 1.1f), 0, random.Range(-1.4f, 1.2f));
            mushroom.localScale = Vector3.one * random.Range(0.6f, 1.5f);
            mushroom.eulerAngles = new Vector3(random.Range(-9f, 9f), random.Range(0, 360f), random.Range(-9f, 9f));
            Add(mushroom, lower, stalk);
            Add(mushroom, upper, cap);
            Shade.Cast(mushroom, 0.8f, 0.5f);
        }
    }

    /// <summary>
    /// Stands at the origin, in the circle of radius 1 that Grass keeps free.
    /// </summary>
    static void AddTable(Transform parent)
    {
        var table = new GameObject("Table").transform;
        table.SetParent(parent);
        Add(table, Lathe.Turn(s_table, 40), Paint.Model(new Color(0.62f, 0.6f, 0.58f, 1), 0.35f));
        Shade.Cast(table, 1.9f, 0.8f);
    }

    /// <summary>Five bones one above the other; each turns a little against the one below.</summary>
    static void AddPlant(Transform parent, Vector3 place)
    {
        // Height must equal the outline's last height, since Lathe places the bones' rest poses by
        // that point. Bones sit 2.4 / 4 = 0.6 apart.
        const int Bones = 5;
        const float Height = 2.4f;
        Vector2[] outline = [new(0.16f, 0), new(0.12f, 0.3f), new(0.09f, 0.9f), new(0.07f, 1.5f), new(0.06f, 1.9f), new(0.3f, 1.98f), new(0.36f, 2.1f), new(0.26f, 2.28f), new(0, 2.4f)];
        var plant = new GameObject("Plant").AddComponent<SkinnedMeshRenderer>();
        plant.transform.SetParent(parent);
        plant.transform.position = place;
        plant.sharedMesh = Lathe.Turn(outline, 24, Bones);
        plant.sharedMaterial = Paint.Model(new Color(0.55f, 0.36f, 0.72f, 1), 0.6f);
        Shade.Cast(plant.transform, 0.6f, 2.1f);

        var sway = new AnimationClip { name = "sway", wrapMode = WrapMode.Loop };
        var bones = new Transform[Bones];
        string path = "";
        for (int i = 0; i < Bones; i++)
        {
            bones[i] = new GameObject("bone").transform;
            bones[i].SetParent(i == 0 ? plant.transform : bones[i - 1], false);
            bones[i].localPosition = new Vector3(0, i == 0 ? 0 : Height / (Bones - 1), 0);
            // A curve finds its bone by the path of names from the plant down, so the third bone
            // is "bone/bone/bone".
            path += i == 0 ? "bone" : "/bone";
            // Turns add up along the chain: 0, 5, 10, 15 and 20 degrees lean the top bone by 50 in
            // all, while the lowest stays still. First and last key are equal, so the loop has no
            // jump.
            float turn = i * 5;
            sway.SetCurve(path, typeof(Transform), "localEulerAngles.z", new AnimationCurve(new Keyframe(0, -turn), new Keyframe(1.5f, turn), new Keyframe(3, -turn)));
        }
        // The order must be from the bottom up, as the bone indices in the weights count that way.
        plant.bones = bones;
        plant.gameObject.AddComponent<Animation>().clip = sway;
        plant.GetComponent<Animation>()!.Play();
    }
}
