/*
 * Runs the graphics interface on one OpenGL context, leaving render targets to RenderTargets and
 * shader building to ShaderPrograms. The constructor reads the context's limits, makes the shared
 * uniform buffer and resets the record of what is set. Set methods send only what differs from
 * that record, so code that changes the context directly must update it too, as CreateVertexInput
 * and Copy do. Draw binds only its vertex array; program, textures, uniforms, state and target
 * must be set before it. Delete resets the record, since names can be reused, and Dispose ends the
 * device's use.
 */
using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;
using GLPrimitive = Silk.NET.OpenGL.PrimitiveType;

namespace Engine.Desktop;

/// <summary>
/// Draws with OpenGL 3.3 core in the context that is current when it is made. State that is set already is not set again;
/// nothing else may change the context's state in between.
/// </summary>
public sealed class OpenGLDevice : IGraphicsDevice
{
    /// <summary>
    /// The last unit, 31, is kept for BindForEdit, which leaves units 0 to 30 to shaders.
    /// </summary>
    const int MostUnits = 32;

    /// <summary>
    /// The corners come from the vertex number alone: 0, 1 and 2 give the positions (-1,-1), (3,-1)
    /// and (-1,3). One triangle thus covers the picture, and the parts outside are clipped.
    /// </summary>
    const string CopyVertex = """
        #version 330 core
        out vec2 uv;
        void main() {
            uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
            gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
        }
        """;

    const string CopyFragment = """
        #version 330 core
        uniform sampler2D source;
        in vec2 uv;
        out vec4 color;
        void main() { color = texture(source, uv); }
        """;

    /// <summary>
    /// The source replaces the target as it is, alpha included: no blending, depth test or culling,
    /// and all four channels are written.
    /// </summary>
    static readonly DrawState s_copyState =
        new(Engine.BlendFactor.One, Engine.BlendFactor.Zero, CompareFunction.Disabled, CullMode.Off, false, 15, false, false);
    /// <summary>
    /// HasCard is false if the renderer's name contains one of these, in upper or lower case.
    /// </summary>
    static readonly string[] s_processorRenderers = ["llvmpipe", "softpipe", "software"];

    readonly GL _gl;
    readonly HashSet<string> _extensions = [];
    readonly bool _mirrorsOnce;
    /// <summary>
    /// A value of 0 also marks the device as disposed, which Delete and Dispose check first.
    /// </summary>
    uint _uniformBuffer;

    readonly RenderTargets _targets;
    readonly Dictionary<uint, TextureShape> _shapes = [];
    /// <summary>
    /// This decides which bind target a texture gets, so it must be right before the texture's
    /// first bind.
    /// </summary>
    readonly HashSet<uint> _cubes = [];

    // What is set in the context.
    readonly (int Offset, int Size)[] _uniformRanges = new (int, int)[5];
    /// <summary>
    /// An entry of -1 means unknown and makes the next SetTexture bind.
    /// </summary>
    readonly int[] _units = new int[MostUnits];
    int _program, _vertexInput, _activeUnit;
    DrawState _state;
    bool _stateKnown;

    // For copies.
    uint _copyProgram, _emptyInput;

    public OpenGLDevice(GL gl)
    {
        _gl = gl;
        // A core context lists its extensions only one by one, by index.
        for (uint i = 0; i < gl.GetInteger(GetPName.NumExtensions); i++) _extensions.Add(gl.GetStringS(StringName.Extensions, i));
        LargestTexture = gl.GetInteger(GetPName.MaxTextureSize);
        string renderer = gl.GetStringS(StringName.Renderer);
        HasCard = !Array.Exists(s_processorRenderers, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        _mirrorsOnce = _extensions.Contains("GL_ARB_texture_mirror_clamp_to_edge") || _extensions.Contains("GL_EXT_texture_mirror_clamp");
        // The device hands itself over while half built: the uniform buffer and the state record
        // are set up only below.
        _targets = new RenderTargets(gl, this, gl.GetInteger((GetPName)GLEnum.MaxSamples));
        UniformAlignment = gl.GetInteger(GetPName.UniformBufferOffsetAlignment);
        _uniformBuffer = gl.GenBuffer();
        // Rows of pixels are packed without gaps. With OpenGL's default alignment of 4, a row of
        // five one-byte pixels would be taken to fill 8 bytes.
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        gl.Enable(EnableCap.TextureCubeMapSeamless);
        // Fresh fields hold 0, which would pass for a known binding, so the record is set to
        // unknown before first use.
        ForgetState();
    }

    public Vector2Int WindowSize { get; set; } = new(1, 1);
    public int LargestTexture { get; }
    public bool HasCard { get; }
    /// <summary>
    /// Offsets given to SetUniforms must be multiples of this: with 256, the blocks may start at 0,
    /// 256, 512 and so on.
    /// </summary>
    public int UniformAlignment { get; }

    public void Delete(DeviceObject kind, int id)
    {
        // Objects may be given up after the device is disposed, and such calls do nothing.
        if (_uniformBuffer == 0) return;
        uint name = (uint)id;
        switch (kind)
        {
            case DeviceObject.Texture: DeleteTexture(name); break;
            case DeviceObject.Target: _targets.Delete(id); break;
            case DeviceObject.Buffer: _gl.DeleteBuffer(name); break;
            case DeviceObject.Program: _gl.DeleteProgram(name); break;
            case DeviceObject.VertexInput: _gl.DeleteVertexArray(name); break;
        }
        ForgetState();
    }

    public void Dispose()
    {
        if (_uniformBuffer == 0) return;
        _gl.DeleteBuffer(_uniformBuffer);
        // Both names are still 0 if nothing was ever copied, and OpenGL ignores deleting 0.
        _gl.DeleteProgram(_copyProgram);
        _gl.DeleteVertexArray(_emptyInput);
        _uniformBuffer = 0;
        _gl.Dispose();
    }

    /// <summary>
    /// This only reserves a name; the storage comes with FillBuffer. The kind makes no difference,
    /// as an OpenGL buffer may be bound to any target.
    /// </summary>
    public int CreateBuffer(BufferKind kind) => (int)_gl.GenBuffer();

    public void FillBuffer(int buffer, ReadOnlySpan<byte> data, BufferUse use)
    {
        // The copy target leaves the vertex arrays' own bindings alone.
        _gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, (uint)buffer);
        // This replaces the whole storage, so the length of data becomes the buffer's new size.
        _gl.BufferData(BufferTargetARB.CopyWriteBuffer, data, use switch
        {
            BufferUse.Static => BufferUsageARB.StaticDraw,
            BufferUse.Dynamic => BufferUsageARB.DynamicDraw,
            _ => BufferUsageARB.StreamDraw,
        });
    }

    /// <summary>
    /// The offset is in bytes, and offset plus length must stay within the size of the last
    /// FillBuffer, as OpenGL refuses a write beyond the end.
    /// </summary>
    public void WriteBuffer(int buffer, int offset, ReadOnlySpan<byte> data)
    {
        _gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, (uint)buffer);
        _gl.BufferSubData(BufferTargetARB.CopyWriteBuffer, offset, data);
    }

    public unsafe int CreateVertexInput(ReadOnlySpan<VertexElement> elements, int indexBuffer)
    {
        uint input = _gl.GenVertexArray();
        _gl.BindVertexArray(input);
        // The new vertex array stays bound, so the record must say so, or a later Draw could skip
        // a bind it needs.
        _vertexInput = (int)input;
        // The vertex array remembers its index buffer, so this bind has to come while it is the
        // bound one.
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, (uint)indexBuffer);
        foreach (ref readonly var element in elements)
        {
            uint place = (uint)element.Attribute;
            _gl.BindBuffer(BufferTargetARB.ArrayBuffer, (uint)element.Buffer);
            _gl.EnableVertexAttribArray(place);
            var (type, normalized) = element.Format switch
            {
                VertexAttributeFormat.Float32 => (VertexAttribPointerType.Float, false),
                VertexAttributeFormat.Float16 => (VertexAttribPointerType.HalfFloat, false),
                VertexAttributeFormat.UNorm8 => (VertexAttribPointerType.UnsignedByte, true),
                VertexAttributeFormat.UInt8 => (VertexAttribPointerType.UnsignedByte, false),
                _ => (VertexAttribPointerType.UnsignedShort, false),
            };
            // The attribute is tied to the buffer bound as ArrayBuffer just above, and Offset is a
            // byte position passed as a pointer. Normalized bytes arrive as 0 to 1, the others as
            // whole numbers turned to float.
            _gl.VertexAttribPointer(place, element.Dimension, type, normalized, (uint)element.Stride, (void*)element.Offset);
        }
        return (int)input;
    }

    public void FillUniforms(ReadOnlySpan<byte> data)
    {
        _gl.BindBuffer(BufferTargetARB.UniformBuffer, _uniformBuffer);
        _gl.BufferData(BufferTargetARB.UniformBuffer, data, BufferUsageARB.StreamDraw);
        // A cleared entry of (0, 0) equals no range with a size, so each block is bound anew after
        // the data changes.
        Array.Clear(_uniformRanges);
    }

    public void SetUniforms(UniformBlock block, int offset, int size)
    {
        // The reference lets the comparison and the update work on the array's own entry.
        ref var known = ref _uniformRanges[(int)block];
        if (known == (offset, size)) return;
        known = (offset, size);
        // The block's number is the binding point, the same that CreateProgram assigned to the
        // block of that name.
        _gl.BindBufferRange(BufferTargetARB.UniformBuffer, (uint)block, _uniformBuffer, offset, (nuint)size);
    }

    public DeviceProgram? CreateProgram(string vertexSource, string fragmentSource, out string messages)
    {
        uint program = ShaderPrograms.Build(_gl, vertexSource, fragmentSource, out messages);
        if (program == 0) return null;
        foreach (UniformBlock block in Enum.GetValues<UniformBlock>())
        {
            uint index = _gl.GetUniformBlockIndex(program, block.ToString());
            // The highest uint means that the program has no such block in use, which is normal.
            if (index != uint.MaxValue) _gl.UniformBlockBinding(program, index, (uint)block);
        }
        // The new program stays current, so a caller in the middle of drawing with another must
        // set that one again.
        SetProgram((int)program);
        return new DeviceProgram((int)program, ShaderPrograms.FindUniforms(_gl, program));
    }

    public void SetUniform(in ProgramUniform uniform, ReadOnlySpan<float> values) => ShaderPrograms.Set(_gl, uniform, values);

    public bool Supports(TextureFormat format) => format switch
    {
        TextureFormat.DXT1 or TextureFormat.DXT5 => _extensions.Contains("GL_EXT_texture_compression_s3tc"),
        TextureFormat.BC7 => _extensions.Contains("GL_ARB_texture_compression_bptc"),
        TextureFormat.ETC_RGB4 or TextureFormat.ETC2_RGB or TextureFormat.ETC2_RGBA8 => _extensions.Contains("GL_ARB_ES3_compatibility"),
        >= TextureFormat.ASTC_4x4 and <= TextureFormat.ASTC_12x12 => _extensions.Contains("GL_KHR_texture_compression_astc_ldr"),
        _ => true,
    };

    public int CreateTexture(in TextureShape shape)
    {
        uint texture = _gl.GenTexture();
        _shapes[texture] = shape;
        // BindForEdit asks _cubes which target to use, and the first bind fixes a texture's kind,
        // so the entry has to exist by then.
        if (shape.IsCube) _cubes.Add(texture);
        var target = BindForEdit((int)texture);
        _gl.TexParameter(target, TextureParameterName.TextureMaxLevel, shape.Levels - 1);
        // The single stored channel serves as alpha under a white color.
        if (shape.Format == TextureFormat.Alpha8) Swizzle(target, GLEnum.One, GLEnum.One, GLEnum.One, GLEnum.Red);
        // The first stored channel is alpha, followed by red, green and blue, so each is read one
        // place further on and alpha from the first.
        if (shape.Format == TextureFormat.ARGB32) Swizzle(target, GLEnum.Green, GLEnum.Blue, GLEnum.Alpha, GLEnum.Red);
        return (int)texture;
    }

    public unsafe void WriteTexture(int texture, int face, int level, RectInt area, ReadOnlySpan<byte> pixels)
    {
        var target = BindForEdit(texture);
        // Faces count up from positive X, so 1 is negative X and 2 is positive Y.
        if (target == TextureTarget.TextureCubeMap) target = TextureTarget.TextureCubeMapPositiveX + face;
        var shape = _shapes[(uint)texture];
        var layout = PixelLayout.Of(shape.Format);
        uint width = (uint)area.width, height = (uint)area.height;
        // Each level halves the size down to 1 at least: 100 by 4 at level 3 is 12 by 1, since 4
        // >> 3 gives 0.
        uint levelWidth = (uint)Math.Max(1, shape.Width >> level), levelHeight = (uint)Math.Max(1, shape.Height >> level);
        if (layout.IsCompressed)
        {
            // The area's x and y are not used here, so compressed data must be written a whole
            // level at a time.
            _gl.CompressedTexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, pixels);
            return;
        }
        if ((width, height) == (levelWidth, levelHeight))
        {
            _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, layout.Format, layout.Type, pixels);
            return;
        }
        // Width 0 means that the level has no storage yet. It is allocated at full size without
        // data, because a partial write needs something to write into.
        _gl.GetTexLevelParameter(target, level, GetTextureParameter.TextureWidth, out int present);
        if (present == 0) _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, levelWidth, levelHeight, 0, layout.Format, layout.Type, null);
        _gl.TexSubImage2D(target, level, area.x, area.y, width, height, layout.Format, layout.Type, pixels);
    }

    public void GenerateMipmaps(int texture) => _gl.GenerateMipmap(BindForEdit(texture));

    public void SetSampling(int texture, FilterMode filter, TextureWrapMode wrap, int anisotropy)
    {
        var target = BindForEdit(texture);
        _gl.GetTexParameter(target, GetTextureParameter.TextureMaxLevelSgis, out int lastLevel);
        // Mipmap filters are used only when the texture's limit allows levels beyond 0, so a
        // texture with one level gets a plain filter.
        bool levels = lastLevel > 0;
        var smaller = filter switch
        {
            FilterMode.Point => levels ? GLEnum.NearestMipmapNearest : GLEnum.Nearest,
            FilterMode.Bilinear => levels ? GLEnum.LinearMipmapNearest : GLEnum.Linear,
            _ => levels ? GLEnum.LinearMipmapLinear : GLEnum.Linear,
        };
        var edge = wrap switch
        {
            TextureWrapMode.Clamp => GLEnum.ClampToEdge,
            TextureWrapMode.MirrorOnce when _mirrorsOnce => GLEnum.MirrorClampToEdge,
            TextureWrapMode.Mirror or TextureWrapMode.MirrorOnce => GLEnum.MirroredRepeat,
            _ => GLEnum.Repeat,
        };
        _gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)smaller);
        _gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)(filter == FilterMode.Point ? GLEnum.Nearest : GLEnum.Linear));
        _gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)edge);
        _gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)edge);
        // The value is held between 1, which means no anisotropic filtering, and 16: 0 becomes 1
        // and 32 becomes 16.
        if (_extensions.Contains("GL_EXT_texture_filter_anisotropic"))
            _gl.TexParameter(target, TextureParameterName.TextureMaxAnisotropy, Math.Clamp(anisotropy, 1f, 16f));
    }

    void DeleteTexture(uint texture)
    {
        // The name may come back for a new texture, which must not inherit the old shape or be
        // taken for a cube.
        _shapes.Remove(texture);
        _cubes.Remove(texture);
        _gl.DeleteTexture(texture);
    }

    /// <summary>Binds on the last unit, which no shader reads.</summary>
    internal TextureTarget BindForEdit(int texture)
    {
        SetTexture(MostUnits - 1, texture);
        // If the texture was on this unit already, SetTexture returned without making the unit
        // active, and the edit would hit another unit's texture.
        Activate(MostUnits - 1);
        return _cubes.Contains((uint)texture) ? TextureTarget.TextureCubeMap : TextureTarget.Texture2D;
    }

    /// <summary>
    /// Each argument names the stored channel, or the constant One, that shaders read in that
    /// place. The stored pixels stay as they are, and the texture must be bound for editing first.
    /// </summary>
    void Swizzle(TextureTarget target, GLEnum r, GLEnum g, GLEnum b, GLEnum a)
    {
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleR, (int)r);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleG, (int)g);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleB, (int)b);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleA, (int)a);
    }

    public bool Supports(RenderTextureFormat format) => PixelLayout.Of(format) != null;
    public int CreateTarget(in TargetShape wanted, out int texture) => _targets.Create(wanted, out texture);
    public void ResolveTarget(int target) => _targets.Resolve(target);
    public void SetTarget(int target) => _targets.Set(target);
    public void CopyWindow(int target) => _targets.CopyWindow(target);
    public void ReadPixels(int target, RectInt area, Span<Color32> pixels) => _targets.Read(target, area, pixels);

    public void Clear(bool color, bool depth, Color value, float depthValue)
    {
        // Clearing obeys the write masks, so they are opened fully first. The known state's masks
        // come back afterwards; with no known state, the next SetState sets them anyway.
        _gl.ColorMask(true, true, true, true);
        _gl.DepthMask(true);
        _gl.ClearColor(value.r, value.g, value.b, value.a);
        _gl.ClearDepth(depthValue);
        _gl.Clear((color ? ClearBufferMask.ColorBufferBit : 0) | (depth ? ClearBufferMask.DepthBufferBit : 0));
        if (_stateKnown) SetMasks(_state);
    }

    public void Copy(int texture, int target)
    {
        // The program and vertex array are made at the first copy and then kept until Dispose.
        if (_copyProgram == 0)
        {
            _copyProgram = (uint)(CreateProgram(CopyVertex, CopyFragment, out string messages) ?? throw new System.NotSupportedException(messages)).Id;
            _emptyInput = _gl.GenVertexArray();
        }
        SetTarget(target);
        SetProgram((int)_copyProgram);
        // Sampler uniforms start at 0, so the shader's source reads from unit 0.
        SetTexture(0, texture);
        SetState(s_copyState);
        // Core OpenGL needs some vertex array for any draw, so an empty one is bound, and the
        // record is told in the next line.
        _gl.BindVertexArray(_emptyInput);
        _vertexInput = (int)_emptyInput;
        _gl.DrawArrays(GLPrimitive.Triangles, 0, 3);
    }

    public void SetProgram(int program)
    {
        if (_program == program) return;
        _gl.UseProgram((uint)program);
        _program = program;
    }

    public void SetTexture(int unit, int texture)
    {
        // One entry serves both flat and cube textures, and an unchanged one returns without
        // touching the active unit.
        if (_units[unit] == texture) return;
        _units[unit] = texture;
        Activate(unit);
        _gl.BindTexture(_cubes.Contains((uint)texture) ? TextureTarget.TextureCubeMap : TextureTarget.Texture2D, (uint)texture);
    }

    public void SetState(in DrawState state)
    {
        if (_stateKnown && state == _state) return;
        // With One and Zero the result is the source itself, so blending is switched off for that
        // pair only.
        bool blended = state.SourceBlend != Engine.BlendFactor.One || state.TargetBlend != Engine.BlendFactor.Zero;
        Switch(EnableCap.Blend, blended);
        if (blended) _gl.BlendFunc((BlendingFactor)StateNumbers.From(state.SourceBlend), (BlendingFactor)StateNumbers.From(state.TargetBlend));
        // Depth is written only while the test is on, so a disabled test becomes one that always passes.
        Switch(EnableCap.DepthTest, state.DepthTest != CompareFunction.Disabled || state.DepthWrite);
        // A disabled test maps to Always; that matters when depth is written without a test.
        _gl.DepthFunc(StateNumbers.From(state.DepthTest));
        Switch(EnableCap.CullFace, state.Cull != CullMode.Off);
        _gl.CullFace(state.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        // A mirrored object's triangles turn the other way on the screen, so its front faces are
        // the counterclockwise ones.
        _gl.FrontFace(state.Mirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        Switch(EnableCap.DepthClamp, state.DepthClamp);
        SetMasks(state);
        (_state, _stateKnown) = (state, true);
    }

    void SetMasks(in DrawState state)
    {
        // Red, green, blue and alpha are the bits 1, 2, 4 and 8, so a mask of 8 writes alpha
        // alone.
        int mask = state.ColorMask;
        _gl.ColorMask((mask & 1) != 0, (mask & 2) != 0, (mask & 4) != 0, (mask & 8) != 0);
        _gl.DepthMask(state.DepthWrite);
    }

    /// <summary>
    /// Needs at least one range. The index format and topology of the first apply to all, so ranges
    /// drawn together must share them.
    /// </summary>
    public unsafe void Draw(int vertexInput, ReadOnlySpan<DrawRange> ranges, int instances)
    {
        if (_vertexInput != vertexInput)
        {
            _gl.BindVertexArray((uint)vertexInput);
            _vertexInput = vertexInput;
        }
        ref readonly DrawRange range = ref ranges[0];
        int indexSize = range.Format == IndexFormat.UInt32 ? 4 : 2;
        var indexType = indexSize == 4 ? DrawElementsType.UnsignedInt : DrawElementsType.UnsignedShort;
        var topology = range.Topology switch
        {
            MeshTopology.Lines => GLPrimitive.Lines,
            MeshTopology.LineStrip => GLPrimitive.LineStrip,
            MeshTopology.Points => GLPrimitive.Points,
            _ => GLPrimitive.Triangles,
        };
        if (ranges.Length == 1)
        {
            // Start is a count of indices and becomes a byte offset: 100 lies at byte 200 with
            // 16-bit indices and at 400 with 32-bit ones.
            _gl.DrawElementsInstancedBaseVertex(topology, (uint)range.Count, indexType, (void*)(range.Start * indexSize), (uint)instances, range.BaseVertex);
            return;
        }
        // These arrays live on the stack until the call below has read them. In a 64-bit process a
        // range takes 4 + 8 + 4 = 16 bytes, so very long lists cost stack space.
        uint* counts = stackalloc uint[ranges.Length];
        void** starts = stackalloc void*[ranges.Length];
        int* baseVertices = stackalloc int[ranges.Length];
        for (int i = 0; i < ranges.Length; i++)
        {
            counts[i] = (uint)ranges[i].Count;
            starts[i] = (void*)(ranges[i].Start * indexSize);
            baseVertices[i] = ranges[i].BaseVertex;
        }
        // Several ranges go out as one call, which takes no instance count, so instances matters
        // only for a single range.
        _gl.MultiDrawElementsBaseVertex(topology, counts, indexType, starts, (uint)ranges.Length, baseVertices);
    }

    /// <summary>After a deletion a new object may have an old one's number: everything is set anew at its next use.</summary>
    void ForgetState()
    {
        Array.Clear(_uniformRanges);
        Array.Fill(_units, -1);
        (_program, _vertexInput, _activeUnit, _stateKnown) = (-1, -1, -1, false);
        // Attributes that a vertex input lacks are read from these constants, giving white
        // vertices with normals that point up.
        _gl.VertexAttrib4((uint)VertexAttribute.Color, 1f, 1f, 1f, 1f);
        _gl.VertexAttrib4((uint)VertexAttribute.Normal, 0f, 1f, 0f, 0f);
    }

    void Activate(int unit)
    {
        if (_activeUnit == unit) return;
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        _activeUnit = unit;
    }

    void Switch(EnableCap capability, bool on)
    {
        if (on) _gl.Enable(capability);
        else _gl.Disable(capability);
    }
}
