using System.Collections.Generic;

namespace NodeGraph;

/// <summary>
/// Runs a graph from its enter node on. Each tick gives every node that is awake its turn; those that it wakes follow in the next tick.
/// The flow ends when no node is left.
/// </summary>
public class BaseFlow
{
    readonly List<BaseNode> m_ticks = [];
    /// <summary>The ids in <see cref="m_ticks"/>.</summary>
    readonly HashSet<int> m_tickCheck = [];
    readonly List<BaseNode> m_nextTurn = [];
    readonly List<BaseNode> m_nodes = [];
    readonly FlowContext m_context;
    EnterNode? m_enterNode;
    bool m_done;

    bool _isTicking;
    bool _restarts;

    public BaseFlow() => m_context = new FlowContext(this);

    protected virtual void OnFlowFinised() { }

    public void Init(EnterNode node)
    {
        m_enterNode = node;
        Reset();
    }

    public void Start()
    {
        if (m_enterNode != null) AddTick(m_enterNode);
    }

    /// <summary>Starts the flow anew; when a node asks for it, after the current tick.</summary>
    public void Restart()
    {
        _restarts = _isTicking;
        if (_isTicking) return;
        Reset();
        Start();
    }

    /// <summary>Ends the flow, whatever its nodes are doing.</summary>
    public void Stop()
    {
        for (int i = 0; i < m_nodes.Count; i++) m_nodes[i].MarkDone();
        m_done = true;
        OnFlowFinised();
    }

    public void Reset()
    {
        m_done = false;
        m_ticks.Clear();
        m_tickCheck.Clear();
        m_nextTurn.Clear();
        m_nodes.Clear();
        if (m_enterNode == null) return;
        m_nodes.Add(m_enterNode);
        m_enterNode.CollectConnectionNodes(m_nodes);
        foreach (BaseNode node in m_nodes) node.Init();
    }

    public void Tick(float dt)
    {
        if (m_ticks.Count == 0) return;
        m_nextTurn.Clear();
        _isTicking = true;
        for (int i = 0; i < m_ticks.Count;)
        {
            BaseNode node = m_ticks[i];
            m_context.Reset();
            bool hasFinished = node.Tick(dt, m_context);
            // The node may have reset the flow.
            if (hasFinished && i < m_ticks.Count && m_ticks[i] == node) RemoveTick(i);
            else i++;
            m_nextTurn.AddRange(m_context.activeNodes);
        }
        _isTicking = false;
        foreach (BaseNode node in m_nextTurn) AddTick(node);
        if (_restarts) Restart();
        else if (m_ticks.Count == 0 && !m_done) Stop();
    }

    void AddTick(BaseNode node)
    {
        if (m_tickCheck.Add(node.id)) m_ticks.Add(node);
    }

    /// <summary>The last node takes the place, and its turn comes next.</summary>
    void RemoveTick(int index)
    {
        m_tickCheck.Remove(m_ticks[index].id);
        m_ticks[index] = m_ticks[^1];
        m_ticks.RemoveAt(m_ticks.Count - 1);
    }
}
