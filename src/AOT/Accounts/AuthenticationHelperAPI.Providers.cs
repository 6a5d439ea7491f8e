using System.Collections.Generic;
using Status = Morvek.Services.Authentication.ProviderStatus;

namespace Morvek.Services.Authentication;

public partial class AuthenticationHelperAPI
{
    static readonly Dictionary<int, int> _providerStatusStorage = [];

    /// <summary>False for a status that is not above the present one; nothing follows on an error.</summary>
    public static bool ProviderStatus(AuthenticationType type, Status status)
    {
        if (_providerStatusStorage.TryGetValue((int)type, out int present) && (present == (int)Status.Error || present >= (int)status)) return false;
        _providerStatusStorage[(int)type] = (int)status;
        return true;
    }

    public static Status GetProviderStatus(AuthenticationType type) => (Status)_providerStatusStorage.GetValueOrDefault((int)type);
}
