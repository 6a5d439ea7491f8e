using System;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;
using static Launcher.SimpleProgressUIBaseAPI;

namespace Launcher;

/// <summary>
/// The loading screen. Its bar never moves back, and creeps on by itself when nobody reports progress. All operations do nothing while it
/// is closed.
/// </summary>
public sealed class SimpleProgressUI : SimpleProgressUIBase
{
    const string TemplatePath = "Default/UI/DefaultLoadingUI", TemplateRoot = "DefaultLoadingUI";
    const string InstallingText = "游戏资源解压中，不消耗流量…";

    const double DotsInterval = 0.5, CreepInterval = 1.25;
    const float MostStep = 0.25f, LeastStep = 0.01f, CreepLimit = 0.99f;
    const int FewestFrames = 2;
    const double TipSeconds = 8;

    static SimpleProgressUI? s_ui;
    static ResourceRequest? s_readAhead;

    GameObject? _root;
    Transform? _background, _logo, _textGroup, _fixGroup, _tips;
    Text? _tipsText, _text, _version;
    Button? _fixButton;
    Image? _progressor;
    string _rawText = "";

    int _lastProgressUpdateFrame;
    double _lastProgressUpdateTime, _lastFakeProgressAdvanceTime, _lastDotsTime;
    /// <summary>When the screen goes by itself, as it was opened for a message only; 0 when somebody else closes it.</summary>
    double _tipEnd;

    public static SimpleProgressUI sharedInstance => s_ui ??= new SimpleProgressUI();
    public static bool isOpened => s_ui?._root != null;

    public override Image? progressor { get => _progressor; set => _progressor = value; }
    public override float progressValue { get; set; }
    public override int totalCount { get; set; }
    public override long totalSize { get; set; }
    public override string filename { get; set; } = "";

    /// <summary>Starts to read the screen's pictures and fonts while the first scene is made.</summary>
    [StartupHook(StartupPhase.BeforeFirstScene)]
    static void ReadAhead() => s_readAhead = Resources.LoadAsync(TemplatePath);

    public static void Open(ElementMask mask, float progress, string? textOverride, Color? barColor) =>
        sharedInstance.OpenWindow(mask, progress, textOverride, barColor);

    public static void Close()
    {
        SimpleProgressUI? ui = s_ui;
        s_ui = null;
        if (ui?._root == null) return;
        EngineObject.Destroy(ui._root);
        StartClock.Mark("the game in sight");
    }

    public static void Reset()
    {
        if (!isOpened) return;
        s_ui!.ResetTimers();
        if (s_ui._progressor != null) s_ui._progressor.fillAmount = 0;
        s_ui.Show("");
    }

    /// <summary>A screen that is built now begins at 0 with the usual text; both arguments are for one that is open already.</summary>
    public override void OpenWindow(ElementMask mask, float progress, string? textOverride, Color? barColor)
    {
        if (_root != null)
        {
            ActiveElements(mask, progress, textOverride, barColor ?? BarColor_x);
            return;
        }
        try
        {
            s_readAhead?.Finish();
            if (Resources.Load<GameObject>(TemplatePath) is { } template) Build(template, barColor ?? BarColor_x);
        }
        finally
        {
            s_readAhead = null;
            ActiveElements(mask, 0, null, null);
        }
    }

    internal void Build(GameObject template, Color barColor)
    {
        _root = EngineObject.Instantiate(template);
        _root.name = "[SimpleProgressUI]";
        EngineObject.DontDestroyOnLoad(_root);
        Transform? screen = _root.transform.Find(TemplateRoot);
        FindElements(screen != null ? screen : _root.transform);
        if (_progressor != null) _progressor.color = barColor;
        if (_version != null) _version.text = $"Version: {PatchSystem.GetAppVersion()}-?";
        ResetTimers();
        EngineUtils.RequireComponent<BehaviourCallback_Update>(_root)!.onUpdate += _ => Tick();
        // It may be shown later.
        if (_fixButton == null) return;
        _fixButton.onClick.RemoveAllListeners();
        _fixButton.onClick.AddListener(() => EngineAPIWrapper.Application.Reboot(true));
    }

    void FindElements(Transform screen)
    {
        (_background, _logo, _textGroup) = (screen.Find("BG"), screen.Find("Logo"), screen.Find("Text"));
        (_fixGroup, _tips) = (screen.Find("Fix"), screen.Find("Tips"));
        _text = Find<Text>(screen, "Text/Value");
        _progressor = Find<Image>(screen, "Text/Progressor");
        if (_progressor == null) _progressor = Find<Image>(screen, "Progress/Fill");
        _version = Find<Text>(screen, "Version");
        _fixButton = Find<Button>(screen, "Fix/Button");
        if (Find<Text>(screen, "Logo/Title") is { } title) title.text = string.Join(' ', Application.productName.ToUpperInvariant().ToCharArray());
        if (_tips == null) return;
        _tipsText = _tips.GetComponentInChildren<Text>(true);
        if (_tipsText != null) _tipsText.text = "";
    }

    static T? Find<T>(Transform screen, string path) where T : Component
    {
        Transform? place = screen.Find(path);
        return place != null ? place.GetComponent<T>() : null;
    }

    void ActiveElements(ElementMask mask, float progress, string? textOverride, Color? barColor)
    {
        _tipEnd = 0;
        Activate(_textGroup, ElementMask.Text);
        Activate(_progressor, ElementMask.ProgressBar);
        Activate(_version, ElementMask.Version);
        Activate(_background, ElementMask.Background);
        Activate(_logo, ElementMask.Logo);
        Activate(_tips, ElementMask.Tips);
        Activate(_fixGroup, ElementMask.FixAppButtom);
        if (_progressor != null)
        {
            _progressor.fillAmount = Math.Clamp(progress, 0, 1);
            if (barColor is { } color) _progressor.color = color;
        }
        Show(LoadingText.Translate(string.IsNullOrEmpty(textOverride) ? InstallingText : textOverride));

        void Activate(Component? element, ElementMask bit)
        {
            if (element != null) element.gameObject.SetActive((mask & bit) != 0);
        }
    }

    void Show(string raw)
    {
        _rawText = raw;
        if (_text != null) _text.text = raw.TrimEnd('\0');
    }

    public static string GetDefaultInstallingText(float? progress) => InstallingText;

    /// <summary>Shows a text of the launcher, translated.</summary>
    public static void SetText(string? text)
    {
        if (isOpened) s_ui!.Show(LoadingText.PadEnding(LoadingText.Translate(text)));
    }

    public static void SetRawText(string? text)
    {
        if (isOpened) s_ui!.Show(LoadingText.ReplaceTextWithEnding(s_ui._rawText, text));
    }

    public static string GetRawText() => isOpened ? s_ui!._rawText : "";

    public static string AppendRawText(string? text)
    {
        if (!isOpened) return "";
        string shown = LoadingText.TrimEnding(s_ui!._rawText);
        if (string.IsNullOrEmpty(text)) return shown;
        s_ui.Show(shown + LoadingText.PadEnding(text));
        return shown + text;
    }

    public static void SetVersion(string? appVersion, int resVersion, bool? debugAssetsVersion)
    {
        if (!isOpened || s_ui!._version == null) return;
        if (string.IsNullOrEmpty(appVersion)) appVersion = PatchSystem.GetAppVersion();
        string resources = resVersion < 0 ? "" : $"-{resVersion}{(debugAssetsVersion == true ? "*" : "")}";
        string tag = BehaviourEntry.RevisionTag;
        if (!UDebug.enabled) tag = tag[(tag.LastIndexOf('-') + 1)..];
        s_ui._version.text = $"Version: {appVersion}{resources} ({BuildbotInfo.sharedInstance?.buildNumber}|{tag})";
    }

    /// <summary>Shows a message alone; everything else is hidden.</summary>
    public static bool TryShowTipMessage(string message) => Utils.PRCall(ShowTip, message, false);

    static bool ShowTip(string message)
    {
        // In the middle of the game nobody would close the screen.
        bool isAlone = !isOpened || s_ui!._tipEnd > 0;
        if (!isOpened) Open(ElementMask.Tips, 0, null, null);
        if (!isOpened) return false;
        s_ui!.ActiveElements(ElementMask.Tips, GetProgress(), null, null);
        if (s_ui._tipsText != null) s_ui._tipsText.text = message;
        if (isAlone) s_ui._tipEnd = Now + TipSeconds;
        return true;
    }

    static double Now => Time.unscaledTimeAsDouble;

    public static float GetProgress() => isOpened && s_ui!._progressor != null ? Math.Clamp(s_ui._progressor.fillAmount, 0, 1) : 0;

    /// <summary>Moves the bar, but only forward.</summary>
    public static void SetProgress(float value, bool advanceCheck)
    {
        if (!isOpened || s_ui!._progressor == null) return;
        s_ui.DropPercentage();
        value = Math.Clamp(value, 0, 1);
        if (value <= s_ui._progressor.fillAmount) return;
        (s_ui._lastProgressUpdateTime, s_ui._lastProgressUpdateFrame) = (Now, Time.frameCount);
        s_ui._progressor.fillAmount = value;
    }

    /// <summary>Tells developers how long a report of progress was waited for, and how much it brought.</summary>
    public static void ReportProgressUpdateElapsedTimeMS(SimpleProgressUI ui, float preProgress, double preProgressUpdateTime, int preProgressUpdateFrame)
    {
        if (!UDebug.enabled || ui._progressor == null) return;
        int elapsed = (int)((ui._lastProgressUpdateTime - preProgressUpdateTime) * 1000), frames = ui._lastProgressUpdateFrame - preProgressUpdateFrame;
        int fill = ToPercent(ui._progressor.fillAmount), gain = ToPercent(ui._progressor.fillAmount - preProgress);
        using var color = UDebug.ChangeColor(
            elapsed switch { >= 2000 => ColorIndex.Red, >= 1500 => ColorIndex.Yellow, >= 1000 => ColorIndex.White, _ => ColorIndex.Grey });
        UDebug.Print(
            "[SimpleProgressUI] progress: {0}/{1}{2}%, deltaFrame = {3}, deltaTime = {4}/MS, fps = {5:0.00}", fill, gain >= 1 ? "+" : "", gain, frames, elapsed,
            frames * 1000f / Math.Max(elapsed, 1));
    }

    static int ToPercent(float part) => (int)(Math.Clamp(part, 0, 1) * 100);

    void ResetTimers()
    {
        _lastProgressUpdateTime = _lastFakeProgressAdvanceTime = Now;
        _lastProgressUpdateFrame = Time.frameCount;
    }

    void Tick()
    {
        if (_tipEnd > 0 && Now >= _tipEnd)
        {
            s_ui = null;
            EngineObject.Destroy(_root);
            return;
        }
        if (Now - _lastDotsTime >= DotsInterval)
        {
            _lastDotsTime = Now;
            MoveDots();
        }
        bool isWaiting = Time.frameCount - _lastProgressUpdateFrame >= FewestFrames && Now - _lastProgressUpdateTime >= CreepInterval;
        if (!isWaiting || Now - _lastFakeProgressAdvanceTime < CreepInterval) return;
        if (_progressor == null || !_progressor.isActiveAndEnabled || _progressor.fillAmount >= 1) return;
        _lastFakeProgressAdvanceTime = Now;
        _progressor.fillAmount = Creep(_progressor.fillAmount);
        DropPercentage();
    }

    void MoveDots()
    {
        int dots = (int)(Utils.GetSystemTicksMS() / 1000 % LoadingText.TailLength), shown = LoadingText.CountTail(_rawText);
        if (shown >= 0 && shown != dots) Show(LoadingText.WithDots(_rawText, dots));
    }

    /// <summary>The next fill of a bar that nobody moves: in ever smaller steps, and never to the end.</summary>
    internal static float Creep(float fill)
    {
        if (fill <= 0) return float.Epsilon;
        if (fill >= CreepLimit) return fill;
        float eased = fill < 0.5f ? 4 * fill * fill * fill : 1 - MathF.Pow(2 - 2 * fill, 3) / 2;
        return MathF.Min(fill + MathF.Max(MostStep * Math.Clamp(1 - eased, 0, 1), LeastStep), CreepLimit);
    }

    /// <summary>Replaces a text with a percentage, which would no longer be right.</summary>
    void DropPercentage()
    {
        if (_rawText.Contains('%')) SetRawText(LoadingText.Translate(InstallingText));
    }

    /// <summary>Hands the operations to <see cref="SimpleProgressUIBaseAPI"/>, which finds this method by name.</summary>
    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        exports.Set<Func<SimpleProgressUIBase?>>(nameof(API_get_sharedInstance), static () => sharedInstance);
        exports.Set<Func<bool>>(nameof(API_get_isOpened), static () => isOpened);
        exports.Set<Action>(nameof(API_Close), Close);
        exports.Set<Action>(nameof(API_Reset), Reset);
        exports.Set<Action<string?, int, bool?>>(nameof(API_SetVersion), SetVersion);
        exports.Set<Action<string?>>(nameof(API_SetText), SetText);
        exports.Set<Action<string?>>(nameof(API_SetRawText), SetRawText);
        exports.Set<Func<string?>>(nameof(API_GetRawText), GetRawText);
        exports.Set<Func<string?, string?>>(nameof(API_AppendRawText), AppendRawText);
        exports.Set<Func<float>>(nameof(API_GetProgress), GetProgress);
        exports.Set<Action<float, bool>>(nameof(API_SetProgress), SetProgress);
        exports.Set<Func<string, bool>>(nameof(API_TryShowTipMessage), TryShowTipMessage);
        exports.Set<Action<ElementMask, float, string?, Color?>>(nameof(API_Open), Open);
        exports.Set<Func<float?, string?>>(nameof(API_GetDefaultInstallingText), GetDefaultInstallingText);
    }
}
