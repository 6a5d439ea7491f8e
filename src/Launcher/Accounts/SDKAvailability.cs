namespace Morvek.Services.Authentication;

/// <summary>Whether this build carries a foreign package. One that does sets both fields at its start; this one carries none.</summary>
public abstract class SDKAvailability<TPackage>
{
    public static bool __SDK;
    /// <summary>Whether the package answered a check of its entry points.</summary>
    public static bool? _CheckAPI_SDK;

    public static bool isAvailable
    {
        get
        {
            _CheckAPI_SDK = __SDK && (_CheckAPI_SDK ?? false);
            return __SDK = _CheckAPI_SDK.Value;
        }
    }
}
