using Morvek.Base;

namespace Morvek.Core;

/// <summary>The arguments of a change of state of a model's materials. The receiver returns a command that <see cref="isPooled"/> back.</summary>
public sealed class CtrCmd(bool fromPool) : DataPayload
{
    readonly bool _fromPool = fromPool;
    public int m_id;
    public bool m_dirty;
    public ActionCmdInstance? m_action;
    public Dataset.Value? m_returnVal;

    static CtrCmd()
    {
        SimplePool<CtrCmd>.CreateInstance = static () => new CtrCmd(true);
        SimplePool<CtrCmd>.DtorFunc = static command => command.Reset();
    }

    public bool isPooled => _fromPool;

    public override void Reset()
    {
        SimplePool<Dataset.Value>.sharedInstance.Free(ref m_returnVal);
        (m_id, m_dirty, m_action) = (0, true, null);
        base.Reset();
    }
}
