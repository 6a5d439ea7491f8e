using System.Threading;
using Engine;
using Morvek.Base;

namespace Morvek.SocialPlatforms;

/// <summary>A social platform of which there is one for the whole run. Until its own package takes over it behaves as the device's.</summary>
public abstract class SharedPlatform<TPlatform, TUser> : SocialPlatform
    where TPlatform : SharedPlatform<TPlatform, TUser>, new()
    where TUser : LocalUser, new()
{
    static TPlatform? s_instance;

    public override LocalUser localUser { get; } = new TUser();

    public static TPlatform Instance
    {
        get
        {
            if (Volatile.Read(ref s_instance) is { } known) return known;
            ULogFile.Shared.instance.Log("Initializing the {0} instance.", typeof(TPlatform).Name);
            var instance = new TPlatform();
            Volatile.Write(ref s_instance, instance);
            return instance;
        }
    }

    public static TPlatform Activate()
    {
        ULogFile.Shared.instance.Log("Activating {0}.", typeof(TPlatform).Name);
        Social.Active = Instance;
        ULogFile.Shared.instance.Log("{0} activated: {1}", typeof(TPlatform).Name, Social.Active);
        return Instance;
    }
}
