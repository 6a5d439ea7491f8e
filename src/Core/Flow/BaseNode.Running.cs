using System;
using Engine;

namespace NodeGraph;

// What a node of the game does wrong is logged here, and the flow goes on.
partial class BaseNode
{
    /// <summary>True when the node has finished.</summary>
    protected virtual bool OnTick(float dt, FlowContext ctx) => true;

    protected virtual void OnFinished() { }

    protected virtual void OnImpulseInPort(string portName, FlowContext ctx)
    {
        if (GetPort(NodePortType.Input, portName) != null) m_active = true;
    }

    public void Active() => m_active = true;

    public void MarkDone()
    {
        m_done = true;
        try
        {
            OnFinished();
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    /// <summary>True when the node has finished, now or before.</summary>
    public bool Tick(float dt, FlowContext ctx)
    {
        if (m_done) return true;
        try
        {
            if (!OnTick(dt, ctx)) return false;
        }
        catch (Exception e)
        {
            Debug.LogException(e);
            return false;
        }
        MarkDone();
        return true;
    }

    public void ImpulseInPort(string portName, FlowContext ctx)
    {
        if (m_done) return;
        try
        {
            OnImpulseInPort(portName, ctx);
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    public void ImpulseOutPort(string portName, FlowContext ctx) => GetPort(NodePortType.Output, portName)?.Impulse(ctx);
}
