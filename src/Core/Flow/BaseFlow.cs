using System.Collections.Generic;

namespace NodeGraph;

/// <summary>
/// Runs a graph from its enter node on. Each tick gives every node that is awake its turn; those that it wakes follow in the next tick.
/// The flow ends when no node is left.
/// </summary>
public class BaseFlow
{
    readonly List<BaseNode> _ticks = [];
    /// <summary>The ids in <see cref="_ticks"/>.</summary>
    readonly HashSet<int> _tickCheck = [];
    readonly List<BaseNode> _nextTurn = [];
    readonly List<BaseNode> _nodes = [];
    readonly FlowContext _context;
    EnterNode? _enterNode;
    bool _done;

    bool _isTicking, _isStopping;
    /// <summary>A node has asked for it in the current tick.</summary>
    bool _restarts;

    public BaseFlow() => _context = new FlowContext(this);

    protected virtual void OnFlowFinised() { }

    public void Init(EnterNode node)
    {
        _enterNode = node;
        Reset();
    }

    public void Start()
    {
        if (_enterNode != null) AddTick(_enterNode);
    }

    /// <summary>Starts the flow anew; when a node asks for it, after the current tick. A flow that is being stopped takes no notice.</summary>
    public void Restart()
    {
        if (_isStopping) return;
        _restarts = _isTicking;
        if (_isTicking) return;
        Reset();
        Start();
    }

    /// <summary>Ends the flow, whatever its nodes are doing. They may ask for it at their own end.</summary>
    public void Stop()
    {
        if (_isStopping) return;
        _restarts = false;
        _isStopping = true;
        for (int i = 0; i < _nodes.Count; i++) _nodes[i].MarkDone();
        _isStopping = false;
        _done = true;
        OnFlowFinised();
    }

    public void Reset()
    {
        _done = false;
        _ticks.Clear();
        _tickCheck.Clear();
        _nextTurn.Clear();
        _nodes.Clear();
        if (_enterNode == null) return;
        _nodes.Add(_enterNode);
        _enterNode.CollectConnectionNodes(_nodes);
        foreach (BaseNode node in _nodes) node.Init();
    }

    public void Tick(float dt)
    {
        if (_ticks.Count == 0) return;
        _nextTurn.Clear();
        _isTicking = true;
        for (int i = 0; i < _ticks.Count;)
        {
            BaseNode node = _ticks[i];
            _context.Reset();
            bool hasFinished = node.Tick(dt, _context);
            // The node may have reset the flow.
            if (hasFinished && i < _ticks.Count && _ticks[i] == node) RemoveTick(i);
            else i++;
            _nextTurn.AddRange(_context.activeNodes);
        }
        _isTicking = false;
        foreach (BaseNode node in _nextTurn) AddTick(node);
        if (_restarts) Restart();
        else if (_ticks.Count == 0 && !_done) Stop();
    }

    void AddTick(BaseNode node)
    {
        if (_tickCheck.Add(node.id)) _ticks.Add(node);
    }

    /// <summary>The last node takes the place, and its turn comes next.</summary>
    void RemoveTick(int index)
    {
        _tickCheck.Remove(_ticks[index].id);
        _ticks[index] = _ticks[^1];
        _ticks.RemoveAt(_ticks.Count - 1);
    }
}
