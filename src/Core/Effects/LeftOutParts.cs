using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>
/// The parts that are not shown because the picture has a lower quality. Only these come back with a higher one: what the template or the scene keeps off
/// waits for somebody else. The list is stored, so that copies know theirs.
/// </summary>
static class LeftOutParts
{
    internal static void Show(GameObject part, bool isWanted, ref List<GameObject>? leftOut)
    {
        if (isWanted)
        {
            if (leftOut?.Remove(part) == true) part.SetActive(true);
        }
        else if (part.activeSelf)
        {
            leftOut ??= [];
            // Somebody else may have shown it meanwhile.
            if (!leftOut.Contains(part)) leftOut.Add(part);
            part.SetActive(false);
        }
    }
}
