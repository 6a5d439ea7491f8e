using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>
/// Short texts, such as numbers, that rise and fade. All of a component are one mesh, which is laid out anew in every frame: good for some dozens.
/// </summary>
public sealed partial class GOU_SimpleFlutteringTextRenderer : Behaviour
{
    const int MaxQuadCount = 10_000;
    const float BoundsSize = 10_000;

    public Font? m_font;
    MeshFilter? _meshFilter;
    MeshRenderer? _meshRenderer;
    Mesh? _workingMesh;
    readonly List<FloatingText> _allTextObject = [];
    // What all texts are merged into; made with the first one.
    Vector3[] _vertices = [];
    Color32[] _colors = [];
    Vector2[] _uvs = [];
    int[] _indices = [];
    int _curQuadCount;

    /// <summary>Memory of the buffers, of live texts, and of those in the pool.</summary>
    public string usedMemory => StringUtils.FormatMemorySize(
        _vertices.Length * 12L + _colors.Length * 4L + _uvs.Length * 8L + _indices.Length * 4L
        + _allTextObject.Count * (long)FloatingText.SizeInByte + SimplePool<FloatingText>.sharedInstance.GetTotalSize());

    /// <summary>Shows the first five characters for a while. Escapes such as \n count as one.</summary>
    /// <param name="rotation">In degrees.</param>
    /// <param name="scale">Zero counts as one.</param>
    /// <param name="pixelsPerUnit">Pixels of the font; 0 for one unit each.</param>
    public void Generate(string? text, Vector3 position, Vector3 rotation, Vector3 scale, Color32 color, float maxLifeTime, int pixelsPerUnit)
    {
        if (string.IsNullOrEmpty(text)) return;
        if (scale == Vector3.zero) scale = Vector3.one;
        ReadOnlySpan<char> shown = StringUtils.DecodeEscape(text);
        EnsureBuffers();
        FloatingText added = SimplePool<FloatingText>.sharedInstance.Allocate();
        added.text = new FixedText32(shown[..LengthOf(shown, FloatingText.MaxCharacter)]);
        (added.liftTime, added.font, added.fontColor) = (new Vector2(maxLifeTime, maxLifeTime), m_font, color);
        (added.position, added.rotation) = (position, Quaternion.Euler(rotation));
        added.scale = pixelsPerUnit > 0 ? scale * (1f / pixelsPerUnit) : scale;
        _allTextObject.Add(added);
    }

    /// <summary>Removes all texts at once.</summary>
    public void Clear()
    {
        if (_meshFilter != null) _meshFilter.sharedMesh = null;
        if (_workingMesh != null) DestroyImmediate(_workingMesh);
        _workingMesh = null;
        foreach (FloatingText text in _allTextObject) Free(text);
        _allTextObject.Clear();
    }

    /// <summary>Size of the window or texture into which the camera draws.</summary>
    public static Vector2 GetScreenSize(Camera? camera) =>
        camera != null && camera.targetTexture is { } target && target != null
            ? new Vector2(target.width, target.height)
            : new Vector2(Screen.width, Screen.height);

    /// <summary>The rectangle that an orthographic camera sees.</summary>
    public static Rect GetCameraRect(Camera camera)
    {
        Vector2 screen = GetScreenSize(camera);
        float ratio = screen.x / screen.y, height = camera.orthographicSize * 2, width = height * (float.IsNaN(ratio) ? 1 : ratio);
        Vector3 center = camera.transform.position;
        return new Rect(center.x - width / 2, center.y - height / 2, width, height);
    }

    /// <summary>Fills the camera's picture with texts, to see how many a device can stand.</summary>
    public void GenerateMassiveRandomText(Camera? camera, int count, string? text)
    {
        if (camera == null) camera = Camera.main;
        if (camera == null) return;
        if (string.IsNullOrEmpty(text)) text = "000";
        int pixelsPerUnit = camera.TryGetComponent(out PixelPerfectCamera? exact) ? exact!.pixelsPerUnit : 1;
        Rect seen = GetCameraRect(camera);
        for (int i = 0; i < count; i++)
        {
            var place = new Vector3(Engine.Random.Range(seen.xMin, seen.xMax), Engine.Random.Range(seen.yMin, seen.yMax), 0);
            float size = Engine.Random.Range(0.5f, 2f);
            Generate(text, place, Vector3.zero, Vector3.one * size, new Color32(255, 255, 255, 255), size, pixelsPerUnit);
        }
    }

    void Awake()
    {
        TryGetComponent(out _meshRenderer);
        TryGetComponent(out _meshFilter);
        CreateMesh();
    }

    void LateUpdate()
    {
        if (_workingMesh != null && _workingMesh.vertexCount > 0) _workingMesh.Clear();
        _curQuadCount = 0;
        if (_allTextObject.Count > 0)
        {
            _allTextObject.RemoveAll((Renderer: this, Time.deltaTime), static (text, frame) =>
            {
                if (!text.Update(frame.Renderer, frame.deltaTime)) return false;
                Free(text);
                return true;
            });
        }
        if (_curQuadCount > 0) FillMesh();
        Draw();
    }

    /// <summary>Nobody would move them, nor take them out of the picture.</summary>
    void OnDisable() => Clear();

    void OnDestroy()
    {
        Clear();
        SimplePool<FloatingText>.sharedInstance.Clear();
    }

    /// <summary>Some characters take two places.</summary>
    static int LengthOf(ReadOnlySpan<char> text, int characters)
    {
        int length = 0;
        while (characters-- > 0 && length < text.Length)
        {
            Rune.DecodeFromUtf16(text[length..], out _, out int used);
            length += used;
        }
        return length;
    }

    static void Free(FloatingText? text) => SimplePool<FloatingText>.sharedInstance.Free(ref text);

    void EnsureBuffers()
    {
        if (_vertices.Length > 0) return;
        const int Corners = MaxQuadCount * QuadPattern.Corners;
        (_vertices, _colors, _uvs) = (new Vector3[Corners], new Color32[Corners], new Vector2[Corners]);
        _indices = new int[MaxQuadCount * QuadPattern.Indices];
        QuadPattern.Fill<int>(_indices);
    }

    void CreateMesh()
    {
        if (_workingMesh != null) return;
        _workingMesh = new Mesh { name = "<SimpleFlutteringTextRenderer>", hideFlags = HideFlags.DontSaveInEditor | HideFlags.DontSaveInBuild };
        _workingMesh.MarkDynamic();
        if (_meshFilter != null) _meshFilter.sharedMesh = _workingMesh;
    }

    void FillMesh()
    {
        CreateMesh();
        int corners = _curQuadCount * QuadPattern.Corners;
        _workingMesh!.SetVertices(_vertices.AsSpan(0, corners), MeshUpdateFlags.DontRecalculateBounds);
        _workingMesh.SetColors(_colors.AsSpan(0, corners), MeshUpdateFlags.DontRecalculateBounds);
        _workingMesh.SetUVs(0, _uvs.AsSpan(0, corners), MeshUpdateFlags.DontRecalculateBounds);
        _workingMesh.SetIndices(_indices.AsSpan(0, _curQuadCount * QuadPattern.Indices), MeshTopology.Triangles, 0, calculateBounds: false);
        // Clearing the mesh took them away.
        _workingMesh.bounds = new Bounds(Vector3.zero, Vector3.one * BoundsSize);
    }

    /// <summary>Draws the mesh through the object's own renderer, else directly in the world's space.</summary>
    void Draw()
    {
        if (_curQuadCount == 0)
        {
            if (_meshRenderer != null) _meshRenderer.enabled = false;
            return;
        }
        if (_meshRenderer != null && _meshFilter != null)
        {
            _meshFilter.sharedMesh = _workingMesh;
            _meshRenderer.enabled = true;
            if (m_font != null) _meshRenderer.sharedMaterial = m_font.material;
        }
        else if (m_font != null && m_font.material != null) Graphics.DrawMesh(_workingMesh!, Matrix4x4.identity, m_font.material, gameObject.layer);
    }
}
