/*
 * Holds what Global.cfg says for one platform and region: the CDN root, the name of the current
 * environment and the addresses of each. ApplicationWorkingEnv.Read fills a fresh instance, and
 * Select later matches current against the names in envs.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Assets.Plugins.Launcher;

public sealed partial class ApplicationWorkingEnv
{
    /// <summary>The environments of one platform and region.</summary>
    public sealed class Data : IData
    {
        public long version;
        public StreamingAssetsLoader.AssetLocation location;
        public List<EnvInfo> envs = [];
        public string region = "";
        public BuildPlatformGroup buildPlatform;
        public string cdn = "";
        public string current = "";

        public string GetCDN() => cdn;
        public bool IsOpenAble() => true;

        /// <summary>What a chooser offers; the automatic choice comes first.</summary>
        public List<string> GetNameList()
        {
            List<string> names = [.. envs.Select(env => env.name).Where(name => name.Length > 0)];
            // A current name without an environment is still offered, so a chooser can show what
            // is set.
            if (current.Length > 0 && !names.Contains(current)) names.Add(current);
            int at = names.IndexOf(DefaultEnv);
            // Swaps instead of moving, so the name that stood first takes the old place of "Auto":
            // Dev, Prod, Auto becomes Auto, Prod, Dev.
            if (at < 0) names.Insert(0, DefaultEnv);
            else (names[0], names[at]) = (names[at], names[0]);
            return names;
        }

        public sealed class EnvInfo : IEnvInfo, ICloneable
        {
            public string name = "";
            public EnvType type;
            public string loginServerURL = "", apiServerURL = "", logUploadURL = "", webURL = "", appStoreURL = "", remoteVersioningURL = "";

            public string GetName() => name;
            public EnvType GetEnvType() => type;
            public string GetLogUploadURL() => logUploadURL;
            public string GetLoginServerURL() => loginServerURL;
            public string GetApiServerURL() => apiServerURL;
            public string GetWebURL() => webURL;
            public string GetAppStoreURL() => appStoreURL;
            public string GetRemoteVersioningURL() => remoteVersioningURL;
            /// <summary>
            /// A shallow copy is enough, as the fields are texts and an enum value.
            /// </summary>
            public object Clone() => MemberwiseClone();
        }
    }
}
