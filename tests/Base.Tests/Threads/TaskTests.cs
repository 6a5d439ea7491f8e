/*
 * Covers the priority queues, the worker pool and the dispatcher that brings work to the main
 * thread. The queue tests use tasks as mere entries and compare the order in which they leave. The
 * others let threads wait for one another in ways that block for ever unless Wait itself gets
 * pending work done. MainDispatcher is static, so a test that needs it fetches the host and calls
 * Create first, and its own thread then plays the main thread.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Morvek.Tests.Toolbox;

public class TaskTests
{
    static WorkerTask NewTask() => new(null);

    [Fact]
    public void Tasks_leave_by_priority_and_then_in_order()
    {
        var queue = new TaskPriorityQueue();
        var tasks = new[] { 5, 1, 5, 5 }.Select(priority =>
        {
            WorkerTask task = NewTask();
            queue.Enqueue(task, priority);
            return task;
        }).ToArray();
        // The task is already queued, so this second call must change nothing; with priority 0 it
        // would otherwise leave first.
        queue.Enqueue(tasks[0], 0);
        tasks[3].Priority--;
        // Writing Priority does not move a queued task by itself. After this call task 3 has
        // priority 4 and leaves between the 1 and the two 5s, which keep their order of arrival.
        tasks[3].UpdateTaskPriority(tasks[3]);
        Assert.Equal([1, 3, 0, 2], Enumerable.Range(0, 4).Select(_ => Array.IndexOf(tasks, queue.Dequeue())));
        Assert.Null(queue.Dequeue());
        for (int i = 0; i < 9; i++) queue.Enqueue(NewTask(), 0);
        Assert.Equal(9, queue.Count);
    }

    [Fact]
    public void Heap_stays_in_order_through_random_changes()
    {
        // The fixed seed makes a failing sequence repeatable.
        var random = new Random(1);
        var queue = new FastPriorityQueue<WorkerTask>(1, growAble: true);
        var other = new FastPriorityQueue<WorkerTask>(1, growAble: false);
        var stranger = NewTask();
        other.Enqueue(stranger, 0);
        Assert.Throws<InvalidOperationException>(() => other.Enqueue(NewTask(), 0));
        var expected = new List<WorkerTask>();
        for (int i = 0; i < 5000; i++)
        {
            // While tasks are queued, about a third of the rounds add one, a third change a
            // priority and a third remove one.
            WorkerTask task = expected.Count > 0 && random.Next(3) > 0 ? expected[random.Next(expected.Count)] : NewTask();
            if (!expected.Contains(task))
            {
                queue.Enqueue(task, random.Next(10));
                expected.Add(task);
            }
            else if (random.Next(2) == 0) Assert.True(queue.UpdatePriority(task, random.Next(10)));
            else
            {
                queue.Remove(task);
                expected.Remove(task);
            }
            // The stranger sits in the other queue, so the update has to be refused; if it were
            // taken in, its -1 would put it in front.
            Assert.False(queue.UpdatePriority(stranger, -1));
            // The sorted list is the model: lowest priority first, then lowest insertion index.
            // With nothing queued both sides are null.
            Assert.Same(expected.OrderBy(t => t.Priority).ThenBy(t => t.InsertionIndex).FirstOrDefault(), queue.First);
        }
        while (expected.Count > 0)
        {
            WorkerTask next = expected.OrderBy(t => t.Priority).ThenBy(t => t.InsertionIndex).First();
            Assert.Same(next, queue.Dequeue());
            expected.Remove(next);
        }
    }

    [Fact]
    public void Work_comes_back_from_the_pool()
    {
        var pool = new WorkerPool("Test", 1);
        WorkerTask<int> outer = pool.Queue(() =>
        {
            // The only worker waits for work that nobody else can do.
            WorkerTask<int> inner = pool.Queue(() => 20);
            // The pool has a single worker, and this is it, so Wait must run the inner task here;
            // the outer result is then 20 + 1.
            inner.Wait();
            return inner.result + 1;
        });
        using var log = new LogNotes();
        WorkerTask failing = pool.Queue(() => throw new InvalidOperationException("the task fails"));
        // A task that throws still counts as ended, so its Wait is true and the failure shows up
        // in the log instead.
        Assert.True(outer.Wait(10) && failing.Wait(10));
        Assert.Equal(21, outer.result);
        Assert.Equal("the task fails", Assert.Single(log.Entries).exception?.Message);
    }

    [Fact]
    public void Other_threads_hand_work_to_the_main_thread()
    {
        var host = TestHost.Get();
        MainDispatcher.Create();
        int main = Environment.CurrentManagedThreadId;
        WorkerTask<(int, int)> asker = WorkerPool.Shared.Queue(() =>
            (Utils.CallOnMainThread(() => Environment.CurrentManagedThreadId), Utils.CallOnThread(() => Environment.CurrentManagedThreadId)));
        // The worker's call needs the main thread, so short waits alternate with frames, for at
        // most 1000 rounds.
        for (int i = 0; i < 1000 && !asker.Wait(0.01f); i++) host.Step(0.01);
        Assert.Equal(main, asker.result.Item1);
        Assert.NotEqual(main, asker.result.Item2);
        Assert.NotEqual(main, Utils.CallOnThread(() => Environment.CurrentManagedThreadId));
        // Waiting on the main thread for the main thread's own queue ends because Wait runs the
        // task.
        Assert.True(MainDispatcher.Queue(() => { }).Wait());
    }

    [Fact]
    public void Work_for_which_the_main_thread_waits_may_need_the_main_thread()
    {
        TestHost.Get();
        MainDispatcher.Create();
        int main = Environment.CurrentManagedThreadId, found = 0, posted = 0;
        MainDispatcher.Queue(() => posted++);
        WorkerTask task = WorkerPool.Shared.Queue(() =>
        {
            for (int i = 0; i < 100; i++) found += Utils.CallOnMainThread(() => Environment.CurrentManagedThreadId) == main ? 1 : 0;
        });
        Assert.True(task.Wait(10));
        // During the wait the main thread served the 100 blocking calls but left the posted action
        // alone; that one runs in the next Step.
        Assert.Equal((100, 0), (found, posted));
        MainDispatcher.Step();
        Assert.Equal(1, posted);
    }

    /// <summary>The game used to stand still for ever.</summary>
    [Fact]
    public void The_main_thread_gets_its_work_done_while_all_workers_wait_for_it()
    {
        TestHost.Get();
        MainDispatcher.Create();
        var pool = new WorkerPool("Test", 1);
        WorkerTask<int> asker = pool.Queue(() => Utils.CallOnMainThread(() =>
        {
            WorkerTask<int> work = pool.Queue(() => 20);
            // The pool's only worker is blocked in CallOnMainThread, so the main thread has to do
            // this work itself while it waits.
            work.Wait(10);
            return work.result;
        }));
        asker.Wait();
        Assert.Equal(20, asker.result);
    }

    [Fact]
    public void An_urgent_task_that_comes_again_and_again_keeps_nobody_waiting()
    {
        TestHost.Get();
        MainDispatcher.Create();
        // Each run queues its successor at -1, ahead of the default priority. One Step must
        // therefore both come to an end and still reach the patient task.
        WorkerTask Ask() => MainDispatcher.Queue(() => { Ask(); }, -1);
        Ask();
        WorkerTask patient = MainDispatcher.Queue(static () => { });
        MainDispatcher.Step();
        Assert.True(patient.ended);
        MainDispatcher.Destroy();
    }

    [Fact]
    public void Nothing_waits_for_a_destroyed_dispatcher()
    {
        TestHost.Get();
        MainDispatcher.Create();
        WorkerTask<int> before = MainDispatcher.Queue(() => 1);
        MainDispatcher.Destroy();
        WorkerTask<int> after = MainDispatcher.Queue(() => 1);
        Assert.True(before.Wait() && after.Wait() && !MainDispatcher.Exists);
        // Both waits end, but neither function has run, since the results are 0 and not 1.
        // Queueing after Destroy does not bring the dispatcher back either.
        Assert.Equal((0, 0), (before.result, after.result));
    }
}
