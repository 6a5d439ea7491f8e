using System;
using System.Globalization;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine;

/// <summary>Replaces the running program by a fresh start of itself.</summary>
static partial class ProcessImage
{
    /// <summary>Environment variable with the time at which the player started the program; see <see cref="StartClock"/>.</summary>
    const string StartTime = "PLAYER_STARTED";

    /// <summary>The new program takes over the process, so whoever waits for the game, or signals it, need not notice.</summary>
    internal static void Restart()
    {
        // Handlers run in the order in which they joined: all others have finished when this one runs.
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Replace();
        Environment.Exit(0);
    }

    static unsafe void Replace()
    {
        SetVariable(StartTime, (DateTimeOffset.UtcNow.ToUnixTimeMilliseconds() / 1000.0).ToString(CultureInfo.InvariantCulture), 1);
        byte[] commandLine = File.ReadAllBytes("/proc/self/cmdline");
        fixed (byte* first = commandLine)
        {
            var arguments = new nint[commandLine.AsSpan().Count((byte)0) + 1];
            int start = 0;
            for (int i = 0; i < arguments.Length - 1; i++)
            {
                arguments[i] = (nint)(first + start);
                start += commandLine.AsSpan(start).IndexOf((byte)0) + 1;
            }
            fixed (nint* list = arguments) Execute(Encoding.UTF8.GetBytes(Environment.ProcessPath + "\0"), list);
        }
        Console.Error.WriteLine($"The program could not start itself again: {Marshal.GetLastPInvokeErrorMessage()}");
    }

    /// <summary>The platform's own variables are a copy, which no other program sees.</summary>
    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);

    /// <summary>Returns only when it fails.</summary>
    [LibraryImport("libc", EntryPoint = "execv", SetLastError = true)]
    private static unsafe partial int Execute(byte[] path, nint* arguments);
}
