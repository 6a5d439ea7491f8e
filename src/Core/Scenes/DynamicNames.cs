/*
 * Writes one block to the log that sets a numbered list of names beside the users of each
 * position; DynamicTags.Dump supplies both lists. Nothing is built while UDebug.enabled is false.
 */
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Morvek.Base;

namespace Morvek.Core;

static class DynamicNames
{
    /// <summary>Logs which names of the engine serve which names of the game.</summary>
    internal static void Dump(string title, IEnumerable<string> names, IEnumerable<(string Name, int Index)> users)
    {
        if (!UDebug.enabled) return;
        // Several users may share an index, which a lookup allows where a dictionary would throw
        // on the second one.
        ILookup<int, string> usersByIndex = users.ToLookup(user => user.Index, user => user.Name);
        StringBuilder? text = StringBuilderPool.Alloc();
        text.Append(title).AppendLine(" Dump begin:");
        foreach (var (i, name) in names.Index())
        {
            text.Append($"[{i}]: '{name}'");
            if (usersByIndex.Contains(i)) text.Append(", has been used as ").AppendJoin(", ", usersByIndex[i].Select(user => $"'{user}'"));
            text.AppendLine();
        }
        text.Append(title).AppendLine(" Dump end.");
        ULogFile.Shared.instance.Log(text.ToString());
        StringBuilderPool.Free(ref text);
    }
}
