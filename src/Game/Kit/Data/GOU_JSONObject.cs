using Engine;

namespace ZUVovadar;

/// <summary>Keeps data with an object, as JSON text.</summary>
public sealed class GOU_JSONObject : Behaviour
{
    [Stored] string m_jsonSource = "";
    JsonNode? _jsonObject;

    /// <summary>Read when first asked for; null for a text that is none.</summary>
    public JsonNode? jsonObject => _jsonObject ??= string.IsNullOrEmpty(m_jsonSource) ? null : JsonNode.Parse(m_jsonSource);

    public bool Reload()
    {
        _jsonObject = null;
        return jsonObject != null;
    }

    /// <summary>False keeps the old text. What was read already stays until <see cref="Reload"/>.</summary>
    public bool Save(string? newSource, bool pretty)
    {
        if (string.IsNullOrEmpty(newSource))
        {
            m_jsonSource = "";
            return true;
        }
        if (JsonNode.Parse(newSource) is not { IsNull: false } value) return false;
        m_jsonSource = value.ToString(pretty);
        return true;
    }
}
