/*
 * Checks that the loading priority of the engine follows the loads that are recorded at the time.
 * Each test adds loads that end on command, calls Sweep to have the ended ones dropped, and reads
 * the priority that results. Recorder and priority are static, so both tests first sweep out old
 * loads, note the priority they find, and expect it again at the end.
 */
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Assets;

public class AsyncOperationRecorderTests
{
    [Fact]
    public void The_engine_loads_as_fast_as_the_most_urgent_wants()
    {
        TestHost.Get();
        // Sweep returns true as long as it has something to drop, so the loop stops at the first
        // false.
        while (AsyncOperationRecorder.Sweep()) { }
        ThreadPriority before = EngineUtils.BackgroundLoadingPriority.current;
        var calm = new Load();
        var urgent = new Load();
        // BelowNormal with no asyncPriority given comes out as 3.
        Assert.Equal(3, AsyncOperationRecorder.SetAsyncOperationPriority(calm, new EnginePriority { threadPriority = ThreadPriority.BelowNormal }));
        Assert.True(AsyncOperationRecorder.Add(calm, new EnginePriority { threadPriority = ThreadPriority.BelowNormal }));
        Assert.True(AsyncOperationRecorder.Add(urgent, new EnginePriority { threadPriority = ThreadPriority.High, asyncPriority = 10 }));
        Assert.Equal(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.current);

        urgent.End();
        // A load that is over is refused, so it can't raise the priority again.
        Assert.False(AsyncOperationRecorder.Add(urgent, EnginePriority.Default));
        // One call isn't enough here: the first drops nothing while calm is still waiting, and the
        // second drops urgent.
        Assert.Equal((false, true), (AsyncOperationRecorder.Sweep(), AsyncOperationRecorder.Sweep()));
        Assert.Equal(ThreadPriority.BelowNormal, EngineUtils.BackgroundLoadingPriority.current);
        calm.End();
        Assert.True(AsyncOperationRecorder.Sweep());
        Assert.Equal(before, EngineUtils.BackgroundLoadingPriority.current);
    }

    /// <summary>A loading screen may take all of a frame. Each load that it began handed that on to those that began after it.</summary>
    [Fact]
    public void The_haste_of_a_loading_screen_ends_with_it()
    {
        TestHost.Get();
        while (AsyncOperationRecorder.Sweep()) { }
        ThreadPriority before = EngineUtils.BackgroundLoadingPriority.current;
        (EngineUtils.BackgroundLoadingPriority.Key haste, _) =
            EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.Mode.Replace);
        Load early = new(), late = new();
        // Taken while the haste is in force, this priority reads High now but the old value after
        // haste.Dispose(). It follows the current priority and holds no copy of it; with a copy,
        // early would keep the engine at High.
        EnginePriority unnamed = EnginePriority.GetCurrent(null);
        AsyncOperationRecorder.Add(early, unnamed);
        Assert.Equal((ThreadPriority.High, ThreadPriority.High), (EngineUtils.BackgroundLoadingPriority.current, unnamed.threadPriority));
        haste.Dispose();
        AsyncOperationRecorder.Add(late, EnginePriority.current);
        AsyncOperationRecorder.Sweep();
        Assert.Equal((before, before), (EngineUtils.BackgroundLoadingPriority.current, unnamed.threadPriority));
        early.End();
        late.End();
        while (AsyncOperationRecorder.Sweep()) { }
        Assert.Equal(before, EngineUtils.BackgroundLoadingPriority.current);
    }

    /// <summary>
    /// A request that counts as running until the test calls End, because keepWaiting is read anew
    /// from IsOver.
    /// </summary>
    sealed class Load : CustomResourceRequest
    {
        readonly Wait _wait = new();

        internal Load() => customYieldInstruction = _wait;

        internal void End() => _wait.IsOver = true;

        sealed class Wait : CustomYieldInstruction
        {
            internal bool IsOver;
            public override bool keepWaiting => !IsOver;
        }
    }
}
