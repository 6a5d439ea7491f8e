using Morvek.Base;
using Network.Messages.PlumeGame.Bridge;

namespace Network.Messages.PlumeGame.Bridge
{
    /// <summary>Who wants to log in, and with what.</summary>
    public sealed class LoginBaseInfo
    {
        public sbyte m_accountType;
        public string m_appVersion = "", m_deviceId = "", m_uid = "";
    }

    /// <summary>How far a player is in one part of the introduction.</summary>
    public sealed class GuideInfo
    {
        public sbyte m_group, m_process;
    }
}

namespace Network
{
    // Records that lie in messages cross the border as datasets of their own.
    partial class NetProtoBridge
    {
        /// <param name="dataset">Taken from the pool when there is none.</param>
        public static Dataset ToDataset(LoginBaseInfo info, Dataset? dataset = null)
        {
            dataset ??= Dataset.FromPool(Dataset.Type.Default);
            dataset.Set(nameof(info.m_accountType), info.m_accountType);
            dataset.Set(nameof(info.m_appVersion), info.m_appVersion);
            dataset.Set(nameof(info.m_deviceId), info.m_deviceId);
            dataset.Set(nameof(info.m_uid), info.m_uid);
            return dataset;
        }

        public static Dataset ToDataset(GuideInfo info, Dataset? dataset = null)
        {
            dataset ??= Dataset.FromPool(Dataset.Type.Default);
            dataset.Set(nameof(info.m_group), info.m_group);
            dataset.Set(nameof(info.m_process), info.m_process);
            return dataset;
        }

        /// <summary>What the dataset lacks stays as it was.</summary>
        public static LoginBaseInfo FromDataset(Dataset dataset, ref LoginBaseInfo? info)
        {
            info ??= new LoginBaseInfo();
            dataset.Get(nameof(info.m_accountType), ref info.m_accountType);
            dataset.Get(nameof(info.m_appVersion), ref info.m_appVersion!);
            dataset.Get(nameof(info.m_deviceId), ref info.m_deviceId!);
            dataset.Get(nameof(info.m_uid), ref info.m_uid!);
            return info;
        }

        public static GuideInfo FromDataset(Dataset dataset, ref GuideInfo? info)
        {
            info ??= new GuideInfo();
            dataset.Get(nameof(info.m_group), ref info.m_group);
            dataset.Get(nameof(info.m_process), ref info.m_process);
            return info;
        }
    }
}
