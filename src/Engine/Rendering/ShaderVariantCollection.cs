using System;

namespace Engine;

/// <summary>Shaders with the keyword sets that a game will need, so that they can be compiled ahead.</summary>
public sealed partial class ShaderVariantCollection : EngineObject
{
    public int variantCount => throw new NotImplementedException();
    public int shaderCount => throw new NotImplementedException();
    public bool isWarmedUp => throw new NotImplementedException();

    /// <summary>Compiles every program that is not there yet, within the call.</summary>
    public void WarmUp() => throw new NotImplementedException();
}
