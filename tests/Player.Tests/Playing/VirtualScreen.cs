/*
 * Starts an Xvfb process as a private screen and drives it through Xlib and the XTest extension.
 * The constructor opens one connection, which the later calls share until Dispose closes it. Keys
 * and mouse go to the screen as a whole, window requests go to the window that FindWindow picks,
 * and pictures are read from the file in which Xvfb keeps its screen. Xlib buffers requests, so
 * the methods that send them end with XSync, which returns only when the server has handled them.
 */
using System;
using System.Buffers.Binary;
using System.Diagnostics;
using System.IO;
using System.Runtime.InteropServices;

namespace Player.Tests;

/// <summary>A screen of its own that nobody sees, with the keyboard and the mouse of whoever sits before it.</summary>
sealed partial class VirtualScreen : IDisposable
{
    /// <summary>
    /// FindWindow knows the game's window by exactly this size. TakePicture shrinks it to 32 x 18,
    /// so each small pixel is the mean of 20 x 20 screen pixels.
    /// </summary>
    internal const int Width = 640, Height = 360;

    /// <summary>Where the picture's file tells its layout, in whole numbers from the start.</summary>
    const int HeaderSize = 0, BytesPerLine = 12, Colors = 19, BytesPerColor = 12;

    /// <summary>
    /// MessageSize is the size of Xlib's XEvent on 64-bit systems, 24 longs of 8 bytes.
    /// </summary>
    const int LeftButton = 1, FocusToParent = 2, ClientMessage = 33, MessageSize = 192;

    readonly string _folder = Directory.CreateTempSubdirectory("virtual-screen-").FullName;
    readonly Process _server;
    readonly nint _display;

    internal VirtualScreen()
    {
        // With -displayfd 1 Xvfb picks a free display number itself and writes it to its standard
        // output, so several screens can exist side by side.
        _server = Process.Start(new ProcessStartInfo("Xvfb", ["-displayfd", "1", "-screen", "0", $"{Width}x{Height}x24", "-nolisten", "tcp", "-fbdir", _folder])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
        })!;
        // Reads the error output and drops it; a full pipe would otherwise block the server.
        _server.ErrorDataReceived += static (_, _) => { };
        _server.BeginErrorReadLine();
        // Blocks until the server writes its number, which it does when it is ready for
        // connections; 5 becomes ":5".
        Name = ":" + _server.StandardOutput.ReadLine();
        _display = XOpenDisplay(Name);
        if (_display == 0) throw new IOException($"The virtual screen '{Name}' does not open.");
    }

    /// <summary>For the programs that shall appear on it.</summary>
    internal string Name { get; }

    public void Dispose()
    {
        // The connection is closed while the server still lives, since Xlib by default ends the
        // whole process when it loses its server. The folder goes last because the server keeps
        // its screen file there.
        _ = XCloseDisplay(_display);
        _server.Kill();
        _server.WaitForExit();
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    internal void Press(Keysym key) => Send(key, true);
    internal void Release(Keysym key) => Send(key, false);

    internal void Move(int x, int y)
    {
        // The -1 means the screen on which the pointer already is.
        _ = XTestFakeMotionEvent(_display, -1, x, y, 0);
        _ = XSync(_display, 0);
    }

    internal void Click(int x, int y)
    {
        // Button events carry no position and take effect where the pointer is, so the move comes
        // first.
        Move(x, y);
        _ = XTestFakeButtonEvent(_display, LeftButton, 1, 0);
        _ = XTestFakeButtonEvent(_display, LeftButton, 0, 0);
        _ = XSync(_display, 0);
    }

    /// <summary>As if its owner had put it away.</summary>
    internal void HideWindow()
    {
        _ = XUnmapWindow(_display, FindWindow());
        _ = XSync(_display, 0);
    }

    internal void ShowWindow()
    {
        nint window = FindWindow();
        _ = XMapWindow(_display, window);
        // The window has to be mapped before it gets the focus, as X refuses to focus one that is
        // not viewable.
        _ = XSync(_display, 0);
        FocusWindow();
    }

    /// <summary>No window manager does it here.</summary>
    internal void FocusWindow()
    {
        _ = XSetInputFocus(_display, FindWindow(), FocusToParent, 0);
        _ = XSync(_display, 0);
    }

    /// <summary>The cross in the window's corner.</summary>
    internal unsafe void CloseWindow()
    {
        nint window = FindWindow();
        // The slots follow XClientMessageEvent with 8 bytes for each field: 0 type, 4 window, 5
        // message type, 6 format, 7 first datum. This only asks the program to close, so the game
        // can still put a question first.
        nint* message = stackalloc nint[MessageSize / sizeof(nint)];
        new Span<byte>(message, MessageSize).Clear();
        (message[0], message[4], message[5], message[6], message[7]) =
            (ClientMessage, window, XInternAtom(_display, "WM_PROTOCOLS", 0), 32, XInternAtom(_display, "WM_DELETE_WINDOW", 0));
        _ = XSendEvent(_display, window, 0, 0, message);
        _ = XSync(_display, 0);
    }

    /// <summary>What can be seen now, in small.</summary>
    internal Thumbnail TakePicture()
    {
        // The file is in the XWD format, whose head holds big-endian numbers of 4 bytes. The
        // pixels follow the head and the colour table: a head of 160 bytes and 256 colours would
        // put them at 160 + 256 * 12 = 3232.
        byte[] file = File.ReadAllBytes(Path.Combine(_folder, "Xvfb_screen0"));
        int Number(int index) => BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(index * 4));
        return Thumbnail.Make(file.AsSpan(Number(HeaderSize) + Number(Colors) * BytesPerColor), Number(BytesPerLine), Width, Height);
    }

    void Send(Keysym key, bool isDown)
    {
        // XTest takes the codes of physical keys, so the symbol is first looked up in the server's
        // keyboard layout.
        _ = XTestFakeKeyEvent(_display, XKeysymToKeycode(_display, (nint)key), isDown ? 1 : 0, 0);
        _ = XSync(_display, 0);
    }

    /// <summary>The one window that fills the screen.</summary>
    unsafe nint FindWindow()
    {
        nint* windows;
        // Lists the direct children of the root, also unmapped ones, which is why ShowWindow can
        // find a hidden window. They come from the lowest to the uppermost, so the last match
        // wins.
        _ = XQueryTree(_display, XDefaultRootWindow(_display), out _, out _, &windows, out uint count);
        nint found = 0;
        for (uint i = 0; i < count; i++)
        {
            _ = XGetGeometry(_display, windows[i], out _, out _, out _, out uint width, out uint height, out _, out _);
            if (width == Width && height == Height) found = windows[i];
        }
        _ = XFree(windows);
        return found != 0 ? found : throw new InvalidOperationException("The game has no window.");
    }

    const string X11 = "libX11.so.6", Test = "libXtst.so.6";

    /// <summary>
    /// In these declarations nint stands for pointers and for C's long types, such as window ids
    /// and times, which are equally wide on 64-bit Linux.
    /// </summary>
    [LibraryImport(X11, StringMarshalling = StringMarshalling.Utf8)] private static partial nint XOpenDisplay(string name);
    [LibraryImport(X11)] private static partial int XCloseDisplay(nint display);
    [LibraryImport(X11)] private static partial int XSync(nint display, int discard);
    [LibraryImport(X11)] private static partial nint XDefaultRootWindow(nint display);
    [LibraryImport(X11)] private static unsafe partial int XQueryTree(
        nint display, nint window, out nint root, out nint parent, nint** children, out uint count);
    [LibraryImport(X11)] private static partial int XGetGeometry(
        nint display, nint window, out nint root, out int x, out int y, out uint width, out uint height, out uint border, out uint depth);
    [LibraryImport(X11)] private static unsafe partial int XFree(void* data);
    [LibraryImport(X11)] private static partial int XMapWindow(nint display, nint window);
    [LibraryImport(X11)] private static partial int XUnmapWindow(nint display, nint window);
    [LibraryImport(X11)] private static partial int XSetInputFocus(nint display, nint window, int revertTo, nint time);
    [LibraryImport(X11, StringMarshalling = StringMarshalling.Utf8)] private static partial nint XInternAtom(nint display, string name, int onlyIfExists);
    [LibraryImport(X11)] private static unsafe partial int XSendEvent(nint display, nint window, int propagate, nint mask, void* message);
    [LibraryImport(X11)] private static partial uint XKeysymToKeycode(nint display, nint key);
    [LibraryImport(Test)] private static partial int XTestFakeKeyEvent(nint display, uint key, int isDown, nint delay);
    [LibraryImport(Test)] private static partial int XTestFakeButtonEvent(nint display, uint button, int isDown, nint delay);
    [LibraryImport(Test)] private static partial int XTestFakeMotionEvent(nint display, int screen, int x, int y, nint delay);
}

/// <summary>Keys by their numbers on the screen's side; letters have those of their characters.</summary>
enum Keysym
{
    /// <summary>
    /// A letter is cast instead of named: (Keysym)'a' is 0x61.
    /// </summary>
    Left = 0xFF51,
    Up = 0xFF52,
    Right = 0xFF53,
    Down = 0xFF54,
    Return = 0xFF0D,
    Escape = 0xFF1B,
}
