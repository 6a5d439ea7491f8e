/*
 * Holds threads outside the context's children, so Run does not step them; InternalRun adds one
 * here if it is still alive after its first run.
 */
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

        /// <summary>
        /// A thread that has ended has id 0, so its old id no longer finds it.
        /// </summary>
        public LuaThread? Find(int id) => scripts?.Find(thread => thread.threadId == id);
    }
}
