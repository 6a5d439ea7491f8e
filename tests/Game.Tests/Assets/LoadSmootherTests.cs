/*
 * Checks that the load smoother still lets loads run after the object that measures frames was
 * destroyed. HasRoom calls the begin and end hooks of the action queue directly, so both must be
 * set by then.
 */
using Engine;
using Morvek.Core;
using ZUVovadar;

namespace Game.Tests.Assets;

public class LoadSmootherTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Loads_find_room_in_a_frame_also_when_the_scene_is_gone_that_measured_it()
    {
        LoadSmoother.Setup();
        _host.Step(0.01);
        Assert.True(HasRoom());
        EngineObject.DestroyImmediate(GOU_FrameActionSmoother.Ensure().gameObject);
        _host.Step(0.01);
        _host.Step(0.01);
        Assert.True(HasRoom());
    }

    static bool HasRoom()
    {
        var action = new DeferredActionQueue.ExcAction { nameId = 1 };
        // No answer counts as no room, just like false.
        bool? hasRoom = DeferredActionQueue.onActionBegin!(ref action);
        DeferredActionQueue.onActionEnd!(ref action);
        return hasRoom == true;
    }
}
