using System;

namespace Morvek.Base;

// Each walk ends at the first call that returns false and gives the number of those that returned true.
partial class DataCache<TKey, TValue>
{
    public int ForEachValue(Func<TValue, bool> visit) => ForEachItem(visit, static (visit, item) => visit(item.value));

    public int ForEachValue<TCtx>(TCtx ctx, Func<TCtx, TValue, bool> visit) =>
        ForEachItem((ctx, visit), static (call, item) => call.visit(call.ctx, item.value));

    public int ForEach<TCtx>(TCtx ctx, Func<TCtx, TKey, TValue, bool> visit) =>
        ForEachItem((ctx, visit), static (call, item) => call.visit(call.ctx, item.key, item.value));

    public int ForEachItem<TCtx>(TCtx ctx, Func<TCtx, Item, bool> visit)
    {
        int visited = 0;
        if (_tank == null) return visited;
        for (Fx.Dictionary<TKey, Item>.Iterator i = _tank.Begin(); i && visit(ctx, i.Value); i.Next()) visited++;
        return visited;
    }
}
