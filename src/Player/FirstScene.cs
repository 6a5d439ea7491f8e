/*
 * Builds a small scene in code: a camera, a sun, a flat ground and three shapes under one parent.
 * Build makes everything once; the parent carries this component, whose Update then turns it and
 * the shapes with it.
 */
using Engine;

/// <summary>What the player shows when it is told no scene: a few lit shapes that turn slowly.</summary>
sealed class FirstScene : Behaviour
{
    const float DegreesPerSecond = 20;

    internal static void Build()
    {
        var camera = new GameObject("Camera") { tag = "MainCamera" }.AddComponent<Camera>();
        camera.clearFlags = CameraClearFlags.SolidColor;
        camera.backgroundColor = new Color(0.36f, 0.5f, 0.62f, 1);
        camera.fieldOfView = 40;
        camera.transform.position = new Vector3(0, 3.5f, -8);
        camera.transform.LookAt(new Vector3(0, 0.6f, 0), Vector3.up);

        var sun = new GameObject("Sun").AddComponent<Light>();
        sun.type = LightType.Directional;
        sun.color = new Color(1, 0.96f, 0.88f, 1);
        sun.transform.eulerAngles = new Vector3(50, -30, 0);

        // Not a child of the table, so it stays still while the shapes turn above it.
        var ground = Add(PrimitiveType.Quad, Vector3.zero, 12, new Color(0.55f, 0.6f, 0.5f, 1));
        ground.eulerAngles = new Vector3(90, 0, 0);

        var table = new GameObject("Table").AddComponent<FirstScene>().transform;
        // Each shape's height is half its size, so that it rests on the ground at 0: 0.7 for 1.4,
        // 0.8 for 1.6, 0.5 for 1.
        Add(PrimitiveType.Cube, new Vector3(-1.8f, 0.7f, 0), 1.4f, new Color(0.85f, 0.35f, 0.25f, 1)).SetParent(table, true);
        Add(PrimitiveType.Sphere, new Vector3(0.4f, 0.8f, 1.6f), 1.6f, new Color(0.95f, 0.75f, 0.3f, 1)).SetParent(table, true);
        Add(PrimitiveType.Cube, new Vector3(1.5f, 0.5f, -0.9f), 1, new Color(0.3f, 0.55f, 0.8f, 1)).SetParent(table, true);
    }

    /// <summary>
    /// Worked out from the time and not added up, so the frame rate does not matter: 200 degrees
    /// after 10 seconds, a full turn in 18.
    /// </summary>
    void Update() => transform.eulerAngles = new Vector3(0, Time.time * DegreesPerSecond, 0);

    static Transform Add(PrimitiveType shape, Vector3 position, float size, Color color)
    {
        var shown = GameObject.CreatePrimitive(shape);
        shown.GetComponent<MeshRenderer>()!.material!.SetColor("_Color", color);
        shown.transform.position = position;
        shown.transform.localScale = new Vector3(size, size, size);
        return shown.transform;
    }
}
