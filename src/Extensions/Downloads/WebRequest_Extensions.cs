using Engine;

namespace Networking.Extensions;

public static class WebRequest_Extensions
{
    public static WebRequestOperation SendRequest(this WebRequest request) => request.Send();
}
