using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Threading;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>
/// Short texts by the thousand, such as the numbers of damage: each pops up, rises and fades, and may have an icon behind it. They are no objects of the
/// scene; all of a component share a few large meshes, which are written anew in every frame.
/// </summary>
public sealed partial class GOU_BatchedFlutteringTextRenderer : Behaviour
{
    /// <summary>Glyphs of a text; an icon counts as one.</summary>
    public const int MaxCharacterPerUnit = 6;
    public const int MaxVertexCountPerUnit = MaxCharacterPerUnit * QuadPattern.Corners;
    public const int MaxTrianglesPerMesh = 10_000, MaxVerticesPerMesh = 20_000, MaxIndicesPerMesh = 30_000;

    /// <summary>Only the first font is used. Its glyph for the grave accent is the icon.</summary>
    [Stored] List<Font> m_fonts = [];
    [Stored] int m_SortingLayerID, m_SortingOrder;
    readonly List<DrawingMeshRendererGroup> _groups = [];
    readonly List<Entity> _entities = [];
    bool _awaked, _isWarm;

    public List<Font> fonts { get => m_fonts; set => m_fonts = value; }

    /// <summary>Applies to meshes that are made from now on.</summary>
    public int sortingOrder { get => m_SortingOrder; set => m_SortingOrder = value; }

    /// <summary>
    /// Shows a text, which may hold line breaks, and a grave accent where an icon shall be behind it. False when it is empty or there is no font.
    /// </summary>
    /// <param name="text">
    /// With a count, as in <see cref="TextBytesCache"/>, it stays the caller's, who keeps it until the count is back. Without, it is freed with
    /// NativeMemory.Free.
    /// </param>
    /// <param name="position">Of the text's centre, in the space of this object.</param>
    /// <param name="lifeTime">In seconds.</param>
    /// <param name="font">Kept for callers; all texts have the first font.</param>
    /// <param name="color">All zero means white.</param>
    /// <param name="scale">Kept for callers; the object's own scale counts.</param>
    /// <param name="textRefCount">One higher until the text was read.</param>
    public unsafe bool AddText(FixedText32* text, in Vector3 position, float lifeTime, int font, in Color color, float scale, int* textRefCount)
    {
        if (m_fonts is not { Count: > 0 } || !_awaked || text == null || text->Length == 0) return false;
        _entities.Add(Entity.CreateEntity(new TextData(text, textRefCount), position, lifeTime, color == default ? Color.white : color));
        if (textRefCount != null) Interlocked.Increment(ref *textRefCount);
        return true;
    }

    /// <summary>Reads the fonts and makes the first mesh. Before that, no text is drawn.</summary>
    public void Warmup()
    {
        if (!_awaked) return;
        m_fonts.RemoveAllNull(0);
        if (m_fonts.Count > 0 && DrawingMeshRendererGroup.GetGroup(transform, m_fonts[0].material, this, true) is { } group)
        {
            group.RequireMeshToAppendTriangles(2, QuadPattern.Corners);
            group.Reset();
        }
        foreach (Font font in m_fonts) BuildTextMeshSystem.Ref(this).GetOrCreateFontData(font);
        _isWarm = true;
        UDebug.Ensure(m_fonts.Count == 1, "_UNIQUE_FONT is on!");
    }

    /// <summary>Empties the meshes. The next frame writes the texts anew.</summary>
    public void Reset()
    {
        DrawingMeshRendererGroup.Tide(_groups);
        foreach (DrawingMeshRendererGroup group in _groups) group.Reset();
    }

    /// <summary>Destroys all meshes. The next text makes new ones.</summary>
    public void Destory()
    {
        foreach (DrawingMeshRendererGroup group in _groups) group.Destory();
        _groups.Clear();
    }

    void Awake()
    {
        _awaked = true;
        BuildTextMeshSystem.Ref(this);
    }

    void OnDestroy()
    {
        // Before the last renderer takes the cached texts along.
        foreach (Entity text in _entities) Entity.Free(text);
        _entities.Clear();
        BuildTextMeshSystem.Unref(this);
        Destory();
    }

    void UpdateTexts(BuildTextMeshSystem system, float deltaTime)
    {
        DrawingMeshRendererGroup.Tide(_groups);
        foreach (DrawingMeshRendererGroup group in _groups) group.ResetForFrame();
        if (_entities.Count == 0) return;
        Font? font = m_fonts is { Count: > 0 } && m_fonts[0] != null ? m_fonts[0] : null;
        // The font may have been loaded anew since the warm-up.
        FontData? glyphs = font != null && _isWarm ? system.GetOrCreateFontData(font) : system.FindFontData(font);
        _entities.RemoveAll((Glyphs: glyphs, deltaTime), static (text, frame) =>
        {
            if (text.Update(frame.Glyphs, frame.deltaTime)) return false;
            Entity.Free(text);
            return true;
        });
        if (DrawingMeshRendererGroup.GetGroup(transform, font?.material, this, true) is { } texts) texts.Write(_entities);
    }

    /// <summary>
    /// Shows the triangles of a readable mesh among the texts in the picture of this frame. A mesh of several vertex streams or with large indices is left
    /// out.
    /// </summary>
    public void AppendMesh(Mesh? srcMesh, Material? material)
    {
        if (srcMesh == null || material == null || !srcMesh.isReadable) return;
        using MeshDataArray views = srcMesh.AcquireReadOnlyData();
        MeshData source = views[0];
        if (source.vertexStreamCount != 1 || source.indexFormat != IndexFormat.UInt16) return;
        using NativeArray<ushort> indices = CopyTriangles(source);
        using NativeArray<MeshVertex> corners = CopyCorners(source);
        DrawingMeshRendererGroup.GetGroup(transform, material, this, false)!.Add(corners.Span, indices.Span);
    }

    static NativeArray<ushort> CopyTriangles(in MeshData source)
    {
        int count = 0;
        for (int i = 0; i < source.subMeshCount; i++)
        {
            if (source.GetSubMesh(i) is { topology: MeshTopology.Triangles } part) count += part.indexCount;
        }
        var copy = new NativeArray<ushort>(count);
        ReadOnlySpan<ushort> all = source.GetIndexData<ushort>();
        count = 0;
        for (int i = 0; i < source.subMeshCount; i++)
        {
            if (source.GetSubMesh(i) is not { topology: MeshTopology.Triangles } part) continue;
            foreach (ushort index in all.Slice(part.indexStart, part.indexCount)) copy[count++] = (ushort)(index + part.baseVertex);
        }
        return copy;
    }

    /// <summary>Copies the vertices; they are white where the mesh has no colours.</summary>
    static NativeArray<MeshVertex> CopyCorners(in MeshData source)
    {
        using var positions = new NativeArray<Vector3>(source.vertexCount);
        using var colors = new NativeArray<Color32>(source.vertexCount);
        using var uvs = new NativeArray<Vector2>(source.vertexCount);
        colors.Span.Fill(new Color32(255, 255, 255, 255));
        source.GetVertices(positions.Span);
        source.GetColors(colors.Span);
        source.GetUVs(0, uvs.Span);
        var copy = new NativeArray<MeshVertex>(source.vertexCount);
        for (int i = 0; i < copy.Length; i++) copy[i] = new MeshVertex(positions[i], colors[i], uvs[i]);
        return copy;
    }

    /// <summary>A vertex of a glyph in the layout of the meshes.</summary>
    [StructLayout(LayoutKind.Sequential)]
    struct MeshVertex(Vector3 position, Color32 color, Vector2 uv)
    {
        internal Vector3 position = position;
        internal Color32 color = color;
        internal Vector2 uv = uv;
    }

    /// <summary>The characters of a text until it is laid out. With a reference count they belong to the caller, else they are freed here.</summary>
    unsafe struct TextData(FixedText32* value, int* refCount)
    {
        internal readonly bool IsThere => value != null;
        internal readonly ReadOnlySpan<byte> Utf8 => value->Utf8;

        internal void Free()
        {
            if (value == null) return;
            if (refCount != null) Interlocked.Decrement(ref *refCount);
            else NativeMemory.Free(value);
            this = default;
        }
    }

    /// <summary>
    /// Updates the texts of all renderers once a frame, after everything has moved. Created with the first renderer, and destroyed with the last.
    /// </summary>
    sealed class BuildTextMeshSystem
    {
        static BuildTextMeshSystem? s_sharedInstance;

        readonly List<GOU_BatchedFlutteringTextRenderer> _renderers = [];
        readonly ConditionalWeakTable<Font, FontData> _fontData = [];
        readonly Action _onUpdate;

        BuildTextMeshSystem() => _onUpdate = Update;

        internal static BuildTextMeshSystem Ref(GOU_BatchedFlutteringTextRenderer owner)
        {
            if (s_sharedInstance == null)
            {
                s_sharedInstance = new BuildTextMeshSystem();
                EngineUtils.RegisterGlobalLateUpdate(s_sharedInstance._onUpdate, 0);
            }
            if (!s_sharedInstance._renderers.Contains(owner)) s_sharedInstance._renderers.Add(owner);
            return s_sharedInstance;
        }

        internal static void Unref(GOU_BatchedFlutteringTextRenderer owner)
        {
            if (s_sharedInstance == null || !s_sharedInstance._renderers.Remove(owner) || s_sharedInstance._renderers.Count > 0) return;
            EngineUtils.UnregisterGlobalLateUpdate(s_sharedInstance._onUpdate, 0);
            s_sharedInstance = null;
            TextBytesCache.Clear();
        }

        /// <summary>Null for a font without characters.</summary>
        internal FontData? GetOrCreateFontData(Font font) =>
            font.glyphs.Count == 0 ? null : _fontData.GetValue(font, static font => new FontData(font));

        internal FontData? FindFontData(Font? font) => font != null && _fontData.TryGetValue(font, out FontData? known) ? known : null;

        void Update()
        {
            TextBytesCache.Sweep(DataCacheSweepLevel.Default);
            foreach (GOU_BatchedFlutteringTextRenderer renderer in _renderers) renderer.UpdateTexts(this, Time.deltaTime);
        }
    }
}
