/*
 * Finds the console address in the output of a running game and posts commands to it. The
 * constructor blocks until the game has announced the address, so Ask can use it at once.
 */
using System;
using System.Diagnostics;
using System.Net.Http;
using System.Threading;
using System.Threading.Tasks;

namespace Player.Tests;

/// <summary>The remote console of a running game. It answers between two frames.</summary>
sealed class GameConsole : IDisposable
{
    const string Announced = "Remote console: ";
    const int MostMilliseconds = 60_000;

    readonly HttpClient _http = new() { Timeout = TimeSpan.FromMilliseconds(MostMilliseconds) };
    readonly TaskCompletionSource<string> _address = new();

    /// <summary>Takes over the output of the process.</summary>
    internal GameConsole(Process game)
    {
        // The handler is attached before reading begins, or the announcement could be missed. Data
        // is null when the output ends, and TrySetResult ignores a second announcement.
        game.OutputDataReceived += (_, line) =>
        {
            if (line.Data?.StartsWith(Announced, StringComparison.Ordinal) == true) _address.TrySetResult(line.Data[Announced.Length..].Replace("/?", "/run?"));
        };
        game.BeginOutputReadLine();
        Assert.True(_address.Task.Wait(MostMilliseconds), "The game has no console.");
    }

    public void Dispose() => _http.Dispose();

    internal string Ask(string command)
    {
        using HttpResponseMessage answer = _http.PostAsync(_address.Task.Result, new StringContent(command)).Result;
        return answer.Content.ReadAsStringAsync().Result;
    }

    internal void WaitFor(string what, Func<bool> happens)
    {
        var clock = Stopwatch.StartNew();
        // The condition is tried before the clock, so one that already holds returns without a
        // pause.
        while (!happens())
        {
            if (clock.ElapsedMilliseconds > MostMilliseconds) throw new TimeoutException($"Nothing came of {what}.");
            Thread.Sleep(10);
        }
    }
}
