/*
 * Carries a SkinnedMeshInfo on an object and passes it on either whole, through a table, or as
 * bytes, which Save writes without the renderers.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Stores the data of a skinned mesh with its object.</summary>
public sealed class SkinnedMeshInfoData : BehaviourBinder
{
    public static new Func<BaseBehaviourBinder, Component?>? InitHook;

    public SkinnedMeshInfo? m_data;

    public override Func<BaseBehaviourBinder, Component?>? GetInitHook() => InitHook;
    /// <summary>
    /// Null or an object of another type clears the data.
    /// </summary>
    public override void SetSimpleInternalData(object obj) => m_data = obj as SkinnedMeshInfo;
    public override void SerializeToTable(ref Dataset table) => table.Set(0, m_data);
    public override bool IsPrefabRootScript() => false;

    /// <summary>Gives the number of bytes written; a failure is logged.</summary>
    public override int SerializeToBin(ref BinaryWriter w)
    {
        if (m_data == null) return 0;
        try
        {
            // Counted by stream position, so the stream must be seekable: two bones with 3 and 1
            // ids give 4 + 4 + 5 + 3 = 16 bytes.
            long start = w.BaseStream.Position;
            m_data.Save(w);
            return (int)(w.BaseStream.Position - start);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return 0;
        }
    }
}
