using System;
using System.IO;
using System.Threading.Tasks;

namespace DevServer;

/// <summary>The games that use this server. Each has opened the file "games" for as long as it runs.</summary>
static class Games
{
    const int MillisecondsBetween = 50;

    /// <summary>
    /// Waits until no game holds the file "games", takes it and removes the server's address: a game that starts now finds none, and starts a server of
    /// its own. The caller closes the file. Null when the folder is gone or may not be written any more: then no other game can find this server.
    /// </summary>
    internal static async Task<FileStream?> WaitForLast(string folder)
    {
        string games = Path.Combine(folder, "games");
        while (File.Exists(games))
        {
            try
            {
                var file = new FileStream(games, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
                File.Delete(Path.Combine(folder, "address"));
                return file;
            }
            catch (IOException)
            {
                await Task.Delay(MillisecondsBetween);
            }
            catch (UnauthorizedAccessException)
            {
                return null;
            }
        }
        return null;
    }
}
