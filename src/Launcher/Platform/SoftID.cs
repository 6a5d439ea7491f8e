/*
 * Asks the engine wrapper anew on each read, caching nothing.
 */
using Morvek.Base;

namespace Morvek.Core.Framework;

public static class SoftID
{
    public static string id => EngineAPIWrapper.SystemInfo.GetDeviceUniqueIdentifier();
}
