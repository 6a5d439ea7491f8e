/*
 * Prints the hierarchy that is open in the running game, and the values found on one chosen
 * object, for use from the console. One command writes the whole tree; another keeps a selection
 * in a static field that the component dump reads, so a selection has to come before that dump.
 * The dump goes from the object to its components by reflection, and from a renderer on to its
 * materials and their shader properties. The text of a dump is gathered in one StringBuilder,
 * which the helpers append to, and is logged at the end.
 */
using System.Collections.Generic;
using System.Reflection;
using System.Text;
using Engine;
using Morvek.Base;

namespace PlumeGame;

// A look into the scene that is open.
partial class ConsoleCommands
{
    /// <summary>
    /// Reflection finds nothing unless the flags name a visibility as well as Instance or Static,
    /// so all four are given. Private members that a base class declares still stay out.
    /// </summary>
    const BindingFlags All = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static;

    /// <summary>
    /// The select command writes this and it stays from one command to the next. Null means that
    /// nothing is selected.
    /// </summary>
    static Transform? s_currentSelectGO;

    [ConsoleMethod("app.debug.dumpscene", "Dump current scene hierarchy")]
    public static void app_debug_dump_scene()
    {
        Scene scene = SceneManager.GetActiveScene();
        Log.Log("Dump Active Scene: {0}, loaded: {1}", scene.path, scene.isLoaded);
        var text = new StringBuilder();
        var open = new Stack<(Transform, int depth)>();
        // Of the transforms found, those without a parent start a tree. The others are reached
        // from them as children, so none is printed twice.
        foreach (Transform root in EngineObject.FindObjectsOfType<Transform>())
        {
            if (root.parent != null) continue;
            text.AppendLine();
            open.Push((root, 0));
            while (open.TryPop(out (Transform at, int depth) next))
            {
                text.Append(' ', 4 * next.depth).AppendLine(next.at.name);
                // The stack gives back what was pushed last, so children go on in reverse: child 0
                // comes out first, with its whole subtree before child 1. A root has depth 0 and
                // no indent, its grandchild depth 2 and 8 spaces.
                for (int i = next.at.childCount - 1; i >= 0; i--) open.Push((next.at.GetChild(i), next.depth + 1));
            }
        }
        Log.Log(text.ToString());
    }

    /// <summary>"../" leads to the parent, "-name" below the selection.</summary>
    [ConsoleMethod("app.debug.go.select", "Select a GameObject via hierarchy path")]
    public static void app_debug_go_select(string path)
    {
        Transform? selected = s_currentSelectGO != null ? s_currentSelectGO : null;
        if (selected != null && path is "../" or @"..\")
        {
            // A root has no parent, so going up from one clears the selection.
            s_currentSelectGO = selected?.parent;
            return;
        }
        // A leading "-" counts only while something is selected: "-Body/Arm" then looks for
        // "Body/Arm" below the selection. Without one the whole text, dash included, goes to
        // GameObject.Find. An empty path searches for nothing and leaves the target null.
        Transform? target = selected != null && path.StartsWith('-') ? selected.Find(path[1..])
            : path.Length > 0 && GameObject.Find(path) is { } found ? found.transform : null;
        // A path that finds nothing leaves the old selection in place, and an empty one only
        // reports it.
        if (target != null) s_currentSelectGO = target;
        else if (path.Length > 0) Log.Log("Target GameObject can't be found at path: '{0}'", path);
        else if (selected != null) Log.Log("Current GameObject: '{0}'", EngineUtils.GetHierarchyPath(selected));
        else Log.Log("Current GameObject is null.");
    }

    [ConsoleMethod("app.debug.go.dump", "Dump all components on current selected GameObject")]
    public static void app_debug_go_dump()
    {
        if (s_currentSelectGO == null)
        {
            Log.Log("no gameobject has been selected.");
            return;
        }
        GameObject selected = s_currentSelectGO.gameObject;
        var text = new StringBuilder();
        text.AppendLine($"Dump components on GameObject '{EngineUtils.GetHierarchyPath(s_currentSelectGO)}':").AppendLine();
        text.AppendLine($"tag: {selected.tag}").AppendLine($"layer: {selected.layer}").AppendLine($"activeSelf: {selected.activeSelf}")
            .AppendLine($"activeInHierarchy: {selected.activeInHierarchy}");
        foreach (Component component in selected.GetComponents<Component>()) Describe(component, text);
        Log.Log(text.ToString());
    }

    /// <summary>
    /// Static members are listed beside those of the instance; for them reflection ignores the
    /// component it is given.
    /// </summary>
    static void Describe(Component component, StringBuilder text)
    {
        text.AppendLine().AppendLine($"    Component: {component.GetType().Name}:");
        foreach (FieldInfo field in component.GetType().GetFields(All))
            text.AppendLine($"        Field: {field.FieldType.Name}, {field.Name} = {field.GetValue(component) ?? "null"}");
        foreach (PropertyInfo property in component.GetType().GetProperties(All))
        {
            // Who reads these two gives the renderer materials of its own; the shared ones follow.
            if (component is Renderer && property.Name is nameof(Renderer.material) or nameof(Renderer.materials)) continue;
            // GetValue without arguments can't serve a property that has no getter, an indexer, or
            // a ref struct, which can't be boxed into an object. Obsolete ones are passed by as
            // well.
            if (!property.CanRead || property.GetIndexParameters().Length > 0 || property.PropertyType.IsByRefLike
                || property.IsDefined(typeof(System.ObsoleteAttribute)))
                continue;
            // Reflection wraps what a getter throws in a TargetInvocationException, so one failing
            // getter doesn't end the dump of the rest.
            try
            {
                text.AppendLine($"        Property: {property.PropertyType.Name}, {property.Name} = {property.GetValue(component) ?? "null"}");
            }
            catch (TargetInvocationException)
            {
                // One that can't be read now is left out.
            }
        }
        if (component is Renderer renderer) DescribeMaterials(renderer, text);
    }

    static void DescribeMaterials(Renderer renderer, StringBuilder text)
    {
        text.AppendLine().AppendLine($"    Materials on {renderer.GetType().Name}:");
        List<ShaderProperty> properties = [];
        foreach (Material? material in renderer.sharedMaterials)
        {
            if (material == null) continue;
            text.AppendLine($"        name = '{material.name}'");
            // A material without a shader ends with its name, since the lines below read the
            // shader.
            if (material.shader == null) continue;
            text.AppendLine($"            shader = '{material.shader.name}'").AppendLine($"            renderQueue = '{material.renderQueue}'");
            text.AppendLine($"            enableInstancing = '{material.enableInstancing}'").AppendLine($"            passCount = '{material.passCount}'");
            text.AppendLine($"            shaderKeywords = '{string.Join(';', material.keywords)}'");
            material.shader.GetProperties(properties);
            foreach (ShaderProperty property in properties) text.AppendLine($"            {property.Kind} {property.Name} = '{ValueOf(material, property)}'");
        }
    }

    /// <summary>
    /// The order of the arms matters: a texture that is set gives its name and size, such as "(
    /// Bark, 256x128, -- )" when it is no Texture2D, and one that is not set falls through to
    /// "null". Kinds without an arm of their own are read as a float.
    /// </summary>
    static string ValueOf(Material material, ShaderProperty property) => property.Kind switch
    {
        ShaderPropertyKind.Color => material.GetColor(property.Name).ToString(),
        ShaderPropertyKind.Vector => material.GetVector(property.Name).ToString(),
        ShaderPropertyKind.Texture when material.GetTexture(property.Name) is { } texture && texture != null =>
            $"( {texture.name}, {texture.width}x{texture.height}, {(texture is Texture2D plain ? plain.format : "--")} )",
        ShaderPropertyKind.Texture => "null",
        _ => material.GetFloat(property.Name).ToString(),
    };
}
