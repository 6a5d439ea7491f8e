using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using PlumeGame;

namespace Game.Tests.Facades;

public class FacadeTests
{
    const BindingFlags Static = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>
    /// An implementation that derives from its facade and lacks a member exports the facade's own, which then calls itself until the stack is full.
    /// </summary>
    [Fact]
    public void No_facade_is_bound_to_itself()
    {
        TestHost.Get();
        using var notes = new LogNotes();
        GameFacades.Bind();
        Assert.Empty(notes.TakeErrors());
        // Once: they keep what they have.
        string[]? tables = DBConfig.DBCacheAPI.cacheNames;
        GameFacades.Bind();
        Assert.NotNull(tables);
        Assert.Same(tables, DBConfig.DBCacheAPI.cacheNames);

        Type[] types = typeof(GameFacades).Assembly.GetTypes();
        // The others would wait for their first question.
        IEnumerable<MethodInfo> methods = types.SelectMany(static type => type.GetMethods(Static | BindingFlags.DeclaredOnly));
        foreach (MethodInfo binder in methods.Where(static method => method.Name == "ExportAPIs" && method.GetParameters().Length == 0))
            binder.Invoke(null, null);
        // This game has no use for these.
        string[] errors = [.. notes.TakeErrors()];
        Assert.DoesNotContain(errors, static error => error.Contains("There is no function for"));
        Assert.Contains(errors, static error => error.Contains("PlumeGame.IADPushManager does nothing: there is no class PlumeGame.ADPushManager"));
        List<FieldInfo> slots = [.. types.SelectMany(static type => type.GetFields(Static))
            .Where(static field => field.Name.StartsWith("API_", StringComparison.Ordinal) && typeof(Delegate).IsAssignableFrom(field.FieldType))];
        Assert.True(slots.Count > 100);
        string[] circular =
            [.. slots.Where(static slot => Outermost(((Delegate?)slot.GetValue(null))?.Method.DeclaringType) == Outermost(slot.DeclaringType))
                .Select(static slot => $"{slot.DeclaringType}.{slot.Name}")];
        Assert.Empty(circular);
        Assert.Equal((GameStateId.None, false), (IGameSceneManagerAPI.Static.curStateId, StartupStateAPI.done));
    }

    static Type? Outermost(Type? type) => type?.DeclaringType is { } outer ? Outermost(outer) : type;
}
