using System;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Is there while the game starts, and shows the id of the installation. The game destroys it when it has taken over.</summary>
public sealed class ApplicationStartupMarker : Behaviour
{
    const string BuildTag = "??";

    public static readonly string Name = nameof(ApplicationStartupMarker);

    string _id = "";

    /// <summary>Run when the game has taken over.</summary>
    public static event Action? postStartupActions;

    /// <summary>Makes the marker, unless the first scene has one.</summary>
    internal static void Ensure()
    {
        GameObject? owner = GameObject.Find(Name);
        if (owner != null && owner.GetComponent<ApplicationStartupMarker>() != null) return;
        if (owner == null) owner = new GameObject(Name);
        owner.AddComponent<ApplicationStartupMarker>();
        owner.transform.SetParent(null);
    }

    public static string GetAppInstanceID()
    {
        string id = EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;
        return BuildTag.Length == 0 ? $"ID:{id}" : $"ID:{id}-{BuildTag[(BuildTag.IndexOf('-') + 1)..]}";
    }

    /// <summary>Makes a camera for a black picture, when there is none.</summary>
    public void CheckCamera()
    {
        if (Camera.main != null) return;
        var owner = new GameObject("StartUPCamera") { tag = "MainCamera" };
        owner.transform.SetParent(transform, false);
        Camera camera = owner.AddComponent<Camera>()!;
        (camera.clearFlags, camera.backgroundColor) = (CameraClearFlags.SolidColor, Color.black);
    }

    void Awake()
    {
        _id = GetAppInstanceID();
        gameObject.name = Name;
        // The id is for the player to read out, not for logs.
        ULogFile.Shared.instance.Log("ApplicationStartupMarker.Awake");
    }

    void OnGUI()
    {
        Color color = GUI.color;
        try
        {
            // As wide as the screen: players read the id out, so none of it may be cut.
            DrawShadowed(new Rect(4, Screen.height / Screen.scale - 20, Screen.width, 20), _id);
        }
        catch (Exception e)
        {
            // Once, not in every frame.
            enabled = false;
            ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            GUI.color = color;
        }
    }

    void OnDestroy()
    {
        Utils.PCall(postStartupActions);
        ULogFile.Shared.instance.Log("ApplicationStartupMarker.OnDestroy");
    }

    static void DrawShadowed(Rect place, string text)
    {
        GUI.color = Color.black;
        GUI.Label(new Rect(place.x + 1, place.y + 1, place.width, place.height), text);
        GUI.color = Color.white;
        GUI.Label(place, text);
    }
}
