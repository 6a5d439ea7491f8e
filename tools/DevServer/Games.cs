using System.IO;
using System.Threading.Tasks;

namespace DevServer;

/// <summary>The games that use this server. Each has opened the file "games" for as long as it runs.</summary>
static class Games
{
    const int MillisecondsBetween = 50;

    /// <summary>
    /// The file that it gives keeps others from starting, until it is closed; they find no address then, and start a server of their own. Null when the
    /// folder is gone, and with it all who could play there.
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
        }
        return null;
    }
}
