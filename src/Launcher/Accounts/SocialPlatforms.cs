/*
 * Gives each social platform a user type and a platform type of its own, while all behaviour comes
 * from SharedPlatform. Since that base is generic over both types, each pair has a separate static
 * instance, made with its matching user when Instance or Activate is first used.
 * SocialPlatformsHelper recognises the active platform by its class, so the classes must stay
 * distinct although their bodies are alike.
 */
using Engine;

namespace Morvek.SocialPlatforms;

public sealed class WeChatLocalUser : LocalUser;

public sealed class WeChatPlatform : SharedPlatform<WeChatPlatform, WeChatLocalUser>
{
    /// <summary>
    /// Follows the class name, so renaming the class changes this text too.
    /// </summary>
    public const string Name = nameof(WeChatPlatform);
}

public sealed class ByteDanceLocalUser : LocalUser;

public sealed class ByteDancePlatform : SharedPlatform<ByteDancePlatform, ByteDanceLocalUser>
{
    public const string Name = nameof(ByteDancePlatform);
}

public sealed class QuickLocalUser : LocalUser;

public sealed class QuickPlatform : SharedPlatform<QuickPlatform, QuickLocalUser>
{
    public const string Name = nameof(QuickPlatform);
}

public sealed class QuickGameLocalUser : LocalUser;

public sealed class QuickGamePlatform : SharedPlatform<QuickGamePlatform, QuickGameLocalUser>
{
    public const string Name = nameof(QuickGamePlatform);
}

public sealed class HuaweiLocalUser : LocalUser;

public sealed class HuaweiPlatform : SharedPlatform<HuaweiPlatform, HuaweiLocalUser>
{
    public const string Name = nameof(HuaweiPlatform);
}

public sealed class FacebookLocalUser : LocalUser;

public sealed class FacebookPlatform : SharedPlatform<FacebookPlatform, FacebookLocalUser>
{
    public const string Name = nameof(FacebookPlatform);
}

public sealed class AppleGameCenterLocalUser : LocalUser;

public sealed class AppleGameCenterPlatform : SharedPlatform<AppleGameCenterPlatform, AppleGameCenterLocalUser>
{
    public const string Name = nameof(AppleGameCenterPlatform);
}

public sealed class VelkaLocalUser : LocalUser;

public sealed class VelkaPlatform : SharedPlatform<VelkaPlatform, VelkaLocalUser>
{
    public const string Name = nameof(VelkaPlatform);
}

public sealed class TovarLocalUser : LocalUser;

/// <summary>
/// SocialPlatformsHelper.Active has no case for this one, yet GetActiveAuthenticationType answers
/// Tovar once it is Social.Active.
/// </summary>
public sealed class TovarPlatform : SharedPlatform<TovarPlatform, TovarLocalUser>
{
    public const string Name = nameof(TovarPlatform);
}

public sealed class KuaiShouUser : LocalUser;

public sealed class KuaiShouPlatform : SharedPlatform<KuaiShouPlatform, KuaiShouUser>
{
    public const string Name = nameof(KuaiShouPlatform);
}
