using System;
using Engine;

namespace ZUVovadar;

/// <summary>Shows and hides objects by the name of their group.</summary>
public sealed class GOU_GameObjectGroups : Behaviour
{
    public GroupInfo[] groupInfos = [];

    public struct GroupInfo
    {
        public string? groupName;
        public GameObject[]? groupObjs;
    }

    public void SetAllActive(bool active)
    {
        foreach (GroupInfo group in groupInfos) SetAryObjActive(group.groupObjs, active);
    }

    /// <summary>Of groups that exclude each other one is always shown: in place of a hidden one it is the next.</summary>
    public bool SetGroupActive(string groupName, bool active, bool isMutex)
    {
        int found = Array.FindIndex(groupInfos, group => string.Equals(group.groupName, groupName, StringComparison.OrdinalIgnoreCase));
        if (found < 0) return false;
        if (!isMutex)
        {
            SetAryObjActive(groupInfos[found].groupObjs, active);
            return true;
        }
        int shown = active ? found : (found + 1) % groupInfos.Length;
        for (int i = 0; i < groupInfos.Length; i++)
        {
            if (i != shown) SetAryObjActive(groupInfos[i].groupObjs, false);
        }
        SetAryObjActive(groupInfos[shown].groupObjs, true);
        return true;
    }

    public void SetAryObjActive(GameObject[]? objects, bool active)
    {
        foreach (GameObject item in objects ?? [])
        {
            if (item != null) item.SetActive(active);
        }
    }
}
