using System;
using System.Collections.Generic;

namespace Morvek.Core;

/// <summary>The parts of a parsed type name.</summary>
public sealed class TypeHolder
{
    public required Type type;
    /// <summary>One entry for each generic argument; null for a name without any.</summary>
    public List<TypeHolder>? genericTypeInfoList;
}
