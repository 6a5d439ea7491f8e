using System.Collections.Generic;

namespace Engine;

/// <summary>Draws the particles of the <see cref="ParticleSystem"/> on the same object.</summary>
public sealed class ParticleSystemRenderer : DynamicRenderer
{
    static readonly List<ParticleVertexStream> s_defaultStreams =
        [ParticleVertexStream.Position, ParticleVertexStream.Normal, ParticleVertexStream.Color, ParticleVertexStream.UV];

    [Stored] readonly List<ParticleVertexStream> _streams = [.. s_defaultStreams];
    ParticleSystem? _system;

    public ParticleAlignment alignment { get; set; }
    public ParticleRenderMode renderMode { get; set; }
    public ParticleSortMode sortMode { get; set; }
    /// <summary>Of stretched particles: length by their size, and by their speed.</summary>
    public float lengthScale { get; set => field = value.Or(field); } = 2;
    public float velocityScale { get; set => field = value.Or(field); }
    /// <summary>Added to the distance by which transparent things are sorted; below 0 the particles come forward.</summary>
    public float sortingFudge { get; set => field = value.Or(field); }
    /// <summary>Smallest and largest size on the screen, as share of its height.</summary>
    public float minParticleSize { get; set => field = value.Or(field); }
    public float maxParticleSize { get; set => field = float.IsNaN(value) ? field : value; } = 0.5f;
    /// <summary>Moves particles by shares of their size.</summary>
    public Vector3 pivot { get; set => field = value.Or(field); }
    /// <summary>Share of the particles that are mirrored, per axis.</summary>
    public Vector3 flip { get; set => field = value.Or(field); }
    /// <summary>Whether particles that face the camera lean with it.</summary>
    public bool allowRoll { get; set; } = true;
    public Mesh? mesh { get; set; }

    // Kept without effect.
    public float cameraVelocityScale { get; set => field = value.Or(field); }
    public float normalDirection { get; set => field = value.Or(field); } = 1;
    public float shadowBias { get; set => field = value.Or(field); }
    public int maskInteraction { get; set; }
    public Material? trailMaterial { get; set; }
    public bool enableGPUInstancing { get; set; } = true;

    public int activeVertexStreamsCount => _streams.Count;

    public void GetActiveVertexStreams(List<ParticleVertexStream> streams)
    {
        streams.Clear();
        streams.AddRange(_streams);
    }

    public void SetActiveVertexStreams(List<ParticleVertexStream> streams)
    {
        _streams.Clear();
        _streams.AddRange(streams);
    }

    internal override float SortingShift => sortingFudge;

    private protected override Bounds OwnBounds => System is { particleCount: > 0 } system ? ParticleBounds.Measure(system, this) : default;

    /// <summary>Looked for again when the last one was destroyed.</summary>
    ParticleSystem? System => _system != null || TryGetComponent(out _system) ? _system : null;

    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer)
    {
        if (System is not { particleCount: > 0 } system || renderMode == ParticleRenderMode.None) return;
        writer.Begin(sharedMaterial);
        if (renderMode == ParticleRenderMode.Mesh) ParticleMeshes.Write(system, this, writer);
        else ParticleQuads.Write(system, this, camera, writer);
    }
}
