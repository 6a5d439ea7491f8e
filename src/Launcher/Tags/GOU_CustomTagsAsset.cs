using System.Collections.Generic;
using System.Linq;
using Engine;

namespace ZUVovadar;

/// <summary>The tags that a project knows, for its editors.</summary>
public class GOU_CustomTagsAsset : DataAsset
{
    public const string DefaultPrefix = "CustomTag";

    public List<string> _CustomTagList = [];
    public string _Comments = "";

    /// <summary>Gives a name that is still free, without adding it.</summary>
    public string AddTag()
    {
        int number = 0;
        while (_CustomTagList.Contains($"{DefaultPrefix}_{number}")) number++;
        return $"{DefaultPrefix}_{number}";
    }

    public void RemoveByValue(string value) => _CustomTagList.Remove(value);

    public void RemoveByIndex(int index)
    {
        if (index >= 0 && index < _CustomTagList.Count) _CustomTagList.RemoveAt(index);
    }

    protected virtual void OnBeforeSerialize() => _CustomTagList = [.. (_CustomTagList ?? []).Distinct()];
}
