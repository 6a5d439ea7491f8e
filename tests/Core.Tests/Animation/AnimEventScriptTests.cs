/*
 * Checks that Lua functions can listen to animation events through AnimEventDispatcher. A script
 * registers functions and keeps one of the handles, the test raises events on the C# side, and
 * HandleEventQueue then calls the functions, whose notes are compared as one text.
 */
using System.Reflection;
using DarAdiva;
using NativeLua;
using NativeLua.Tests;

namespace Morvek.Tests.Animation;

public sealed class AnimEventScriptTests : ScriptFixture
{
    readonly TestObjects _objects = new();

    public override void Dispose()
    {
        _objects.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Functions_of_scripts_listen_until_they_are_taken_off()
    {
        var dispatcher = _objects.Add<AnimEventDispatcher>();
        // The dispatcher leaves its events queued while it has no target, so a mute one is needed
        // for the listeners to be called.
        dispatcher.target = DispatchProxy.Create<IAnimEventInterface, Silent>();
        Run("""
            local class = LuaTinker.DefineClass('DarAdiva.AnimEventDispatcher')
            for _, kind in ipairs {'Hit', 'Missile', 'PlaySFX', 'SetLayer', 'FootStep'} do
                class:method('AddEventHandler_' .. kind):method('RemoveEventHandler_' .. kind)
            end
            """);
        LuaTinker.lua_pushobject(L, dispatcher);
        LuaDLL.lua_setglobal(L, "events");
        // The second Hit listener throws on purpose, and the others must still be heard. The
        // handle of a Hit listener is also offered to the Missile event, which has to answer
        // false.
        Run("""
            hit = events:AddEventHandler_Hit(function(index) note('hit', index) end)
            events:AddEventHandler_Hit(function() error('a broken listener') end)
            events:AddEventHandler_PlaySFX(function(name) note('sound', name) end)
            events:AddEventHandler_SetLayer(function(layer, path) note('layer', layer, path) end)
            events:AddEventHandler_FootStep(function(...) note('step', select('#', ...)) end)
            note(events:RemoveEventHandler_Missile(hit))
            function main() end
            """, EnvType.None);
        Assert.Equal("false", TakeNotes());
        Assert.Empty(TakeErrors());

        // Most of the handles have gone with the script.
        Eval("collectgarbage()");
        // Lua lets go of its handles first, then the finalizers run, and the step gives the host a
        // turn afterwards. Listeners whose handles were dropped must survive all of it.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        _objects.Host.Step();
        Assert.Equal("hit 3|sound swish|layer 5 body|step 0", Fire());
        Assert.Contains("a broken listener", TakeErrors()[0]);
        // Removing by the kept handle succeeds, while nil is answered with false and raises no
        // error.
        Assert.Equal("true false", Eval("events:RemoveEventHandler_Hit(hit)") + " " + Eval("events:RemoveEventHandler_Hit(nil)"));
        Assert.Equal("sound swish|layer 5 body|step 0", Fire());

        // Raises one event of each kind and handles them together. "5 body" is split into the
        // layer 5 and the path, and the step passes no arguments at all.
        string Fire()
        {
            dispatcher.OnHit(3);
            dispatcher.OnPlaySFX("swish");
            dispatcher.OnSetLayer("5 body");
            dispatcher.OnFootStep();
            dispatcher.HandleEventQueue();
            return TakeNotes();
        }
    }

    /// <summary>
    /// Must stay unsealed with a public constructor, because DispatchProxy derives the proxy from
    /// it.
    /// </summary>
    public class Silent : DispatchProxy
    {
        protected override object? Invoke(MethodInfo? method, object?[]? arguments) => null;
    }
}
