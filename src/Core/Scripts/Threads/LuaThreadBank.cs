/*
 * Keeps a list of script threads to be found by id or by source file; an ended thread has id 0 and
 * handle 0 but keeps its file name, so searches by file test the handle too.
 */
using System;
using System.Collections.Generic;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>Threads that their owner looks up and steps himself.</summary>
    public sealed class LuaThreadBank
    {
        public List<LuaThread>? scripts;

        public void AddThread(LuaThread thread)
        {
            if (Find(thread.threadId) != null)
            {
                LuaTinker.LogError("Invalid LuaThreadId: id alreay exists in bank!, threadId = {0}", thread.threadId);
            }
            (scripts ??= []).Add(thread);
            thread.bank = this;
        }

        public LuaThread? Find(int id) => scripts?.Find(thread => thread.threadId == id);
    }

    /// <summary>
    /// The comparison is exact and SetSourceFileName turns backslashes into slashes, so the name
    /// asked for needs slashes as well.
    /// </summary>
    public static LuaThread? FindWithSourceName(LuaThreadBank? bank, string sourceName) =>
        bank?.scripts?.Find(thread => thread.handle != 0 && string.Equals(thread.GetSourceFileName(), sourceName, StringComparison.Ordinal));

    /// <summary>The files that the bank's live threads run; null when there is none.</summary>
    public static Dictionary<LuaThread, string>? EnumerateSource(LuaThreadBank? bank)
    {
        Dictionary<LuaThread, string>? sources = null;
        foreach (LuaThread thread in bank?.scripts ?? [])
        {
            // A script that is ending keeps its handle while its exit functions run, hence the
            // separate test of wantExit.
            if (thread.handle == 0 || thread.wantExit || thread.GetSourceFileName() == "") continue;
            (sources ??= [])[thread] = thread.GetSourceFileName();
        }
        return sources;
    }
}
