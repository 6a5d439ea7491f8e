/*
 * Casts the same 1,000 rays from the origin into the same 1,000 boxes, through Physics.Raycast and
 * straight through a Jitter2 DynamicTree. SetUp places each box twice, as a BoxCollider in the
 * engine and as a PlacedBox in the tree. Both benchmarks return their number of hits, which keeps
 * the casts from being optimised away.
 */
using BenchmarkDotNet.Attributes;
using Engine;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Bench;

/// <summary>1,000 rays into a field of 1,000 boxes, through the engine and straight into the collision library.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class RayCasts
{
    const int Rays = 1000, Side = 10;
    const float Spacing = 3;

    readonly Vector3[] _directions = new Vector3[Rays];
    readonly DynamicTree _tree = new(static (_, _) => false);
    GameObject _field = null!;

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        _field = new GameObject("Field");
        for (int i = 0; i < Side * Side * Side; i++)
        {
            // Splits i into its decimal digits, one per axis. For i = 123 they are 3, 2 and 1,
            // giving (4, -3, -4) * 3 = (12, -9, -12). The 1 added to x keeps the origin, where the
            // rays start, outside the boxes.
            var place = new Vector3(i % Side + 1, i / Side % Side - Side / 2, i / (Side * Side) - Side / 2) * Spacing;
            var box = new GameObject("Box", typeof(BoxCollider));
            box.transform.SetParent(_field.transform);
            box.transform.position = place;
            _tree.AddProxy(new PlacedBox(new JVector(place.x, place.y, place.z)), active: false);
        }
        var random = new RandomStream(3);
        // The fixed seed gives the same rays in each run. They lean up to 0.6 sideways per unit of
        // x, so at the far layer, x = 30, they spread to 18 and some pass the field.
        for (int i = 0; i < Rays; i++) _directions[i] = new Vector3(1, random.Range(-0.6f, 0.6f), random.Range(-0.6f, 0.6f)).normalized;
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_field);

    [Benchmark(Baseline = true, Description = "Jitter2")]
    public int Direct()
    {
        int hits = 0;
        foreach (Vector3 direction in _directions)
        {
            if (_tree.RayCast(JVector.Zero, new JVector(direction.x, direction.y, direction.z), float.MaxValue, null, null, out _, out _, out _)) hits++;
        }
        return hits;
    }

    [Benchmark(Description = "Physics.Raycast")]
    public int Engine()
    {
        int hits = 0;
        foreach (Vector3 direction in _directions)
        {
            if (Physics.Raycast(Vector3.zero, direction, out _)) hits++;
        }
        return hits;
    }

    /// <summary>A box of the library that stands somewhere.</summary>
    sealed class PlacedBox(JVector place) : IDynamicTreeProxy, IRayCastable
    {
        static readonly BoxShape s_box = new(1);

        public int NodePtr { get; set; }
        public JVector Velocity => JVector.Zero;
        /// <summary>
        /// Half a unit to each side, to match the shared shape with edges of length 1.
        /// </summary>
        public JBoundingBox WorldBoundingBox { get; } = new(place - new JVector(0.5f), place + new JVector(0.5f));
        public int SetIndex { get; set; } = -1;

        /// <summary>
        /// The shared shape is centred on its own origin, so the ray is moved instead of the box.
        /// For a box at (3, 0, 0), a ray from zero is cast from (-3, 0, 0).
        /// </summary>
        public bool RayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda) =>
            s_box.LocalRayCast(origin - place, direction, out normal, out lambda);
    }
}
