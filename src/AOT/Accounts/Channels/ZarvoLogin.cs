using System;
using System.Collections;
using Engine;
using Morvek.Base;
using static Morvek.SDK.DistChannelSDKAPI;

namespace Morvek.SDK;

/// <summary>
/// Leads a player through the three steps of the Zarvo SDK: set-up, launcher, login. The SDK may ask to repeat any of them, each up to three times.
/// </summary>
sealed class ZarvoLogin(
    Type sdk, bool withSetup, bool quitAtHere, Action<ZarvoSDK_API.CallbackData, ZarvoSDK_API.ProgressCommand>? progressReporter,
    Func<WaitForSeconds?>? onBeforeQuit)
{
    enum Step { Setup, Launch, Wait, After, Cancel, Failed }

    int _setupsLeft = 3, _launchesLeft = 3, _loginsLeft = 3;
    bool _isAnswered, _isLoggedIn, _reboot, _reSetup, _reLogin, _reLaunch, _isListening;
    ZarvoSDK_API.CallbackData? _answer;

    internal IEnumerator Run()
    {
        var step = Step.Setup;
        try
        {
            while (true)
            {
                switch (step)
                {
                    case Step.Setup:
                        Reset();
                        (_reLaunch, _answer) = (false, null);
                        Listen(true);
                        step = !withSetup || Call("Setup") ? Step.Launch : Step.Failed;
                        break;
                    case Step.Launch when !Call("ToLauncher"):
                        step = Step.Failed;
                        break;
                    case Step.Launch:
                        yield return new WaitForEndOfFrame();
                        LogWaiting();
                        step = Step.Wait;
                        break;
                    case Step.Wait:
                        while (!_isAnswered) yield return new WaitForSeconds(0.1f);
                        Report();
                        if (_reboot && quitAtHere) yield return BeforeQuit();
                        step = Choose();
                        if (step != Step.Wait) break;
                        yield return new WaitForSeconds(1);
                        Reset();
                        Utils.RflxStaticCall(sdk, "ToLogin", ["*"]);
                        Log("goto RETRY_LOGIN...");
                        yield return new WaitForEndOfFrame();
                        LogWaiting();
                        break;
                    case Step.After when _isLoggedIn:
                        Log("login success.");
                        yield break;
                    case Step.After:
                        if (_reLaunch && _launchesLeft <= 0 && quitAtHere) yield return BeforeQuit();
                        step = --_launchesLeft >= 0 ? Step.Launch : Step.Cancel;
                        if (step == Step.Launch) Reset();
                        Log(step == Step.Launch ? "goto RETRY_LAUNCH..." : "goto CANCEL...");
                        break;
                    case Step.Failed:
                        Listen(false);
                        UDebug.Ensure(false, memberName: nameof(ZarvoSDK_API.StartLogin));
                        ULogFile.Shared.instance.GLogError(ZarvoSDK_API.LogName, "Setup failed.");
                        if (quitAtHere)
                        {
                            yield return BeforeQuit();
                            yield break;
                        }
                        step = Step.Cancel;
                        break;
                    case Step.Cancel:
                        Listen(false);
                        ULogFile.Shared.instance.GLogError(ZarvoSDK_API.LogName, "Setup cancelled.");
                        yield return new WaitForSeconds(1);
                        yield break;
                }
            }
        }
        finally
        {
            Listen(false);
        }
    }

    /// <summary>The step after an answer; <see cref="Step.Wait"/> stands for one more login.</summary>
    Step Choose()
    {
        if (_reboot) return quitAtHere ? Step.After : Step.Cancel;
        if (_reSetup)
        {
            if (_setupsLeft-- <= 0) return Step.Cancel;
            withSetup = true;
            Listen(false);
            return Step.Setup;
        }
        if (!_reLogin) return Step.After;
        if (--_loginsLeft >= 0) return Step.Wait;
        Log("goto CANCEL...");
        return Step.Cancel;
    }

    /// <summary>Tells the watcher of the answer, who may change the next steps.</summary>
    void Report()
    {
        if (progressReporter == null || _answer is not { } answer) return;
        var command = new ZarvoSDK_API.ProgressCommand
        {
            retryCount_ToSetup = _setupsLeft, retryCount_ToLauncher = _launchesLeft, retryCount_ToLogin = _loginsLeft,
            reSetup = _reSetup ? true : null, reLaunch = _reLaunch ? true : null, reLogin = _reLogin ? true : null, reboot = _reboot ? true : null,
        };
        Utils.PCall(progressReporter, answer, command);
        (_reSetup, _reLaunch, _reLogin, _reboot) =
            (command.reSetup ?? _reSetup, command.reLaunch ?? _reLaunch, command.reLogin ?? _reLogin, command.reboot ?? _reboot);
    }

    void OnAnswer(ZarvoSDK_API.CallbackData answer)
    {
        _answer = answer;
        if (answer.initAction == ZarvoSDK_API.InitActionCode.LoginSuccess || answer.launchAction == ZarvoSDK_API.LaunchActionCode.Success)
        {
            if (!UDebug.Ensure(!string.IsNullOrEmpty(answer.openId) && !string.IsNullOrEmpty(answer.access_token), memberName: nameof(ZarvoSDK_API.StartLogin)))
                return;
            _isLoggedIn = ZarvoSDK_API.SaveLoginResult(answer.code, answer.openId, answer.access_token, answer.from);
        }
        else if (answer.initAction != ZarvoSDK_API.InitActionCode.Invalid)
        {
            ZarvoSDK_API.ResetLoginResult();
            _reboot = true;
        }
        else if (answer.launchAction is ZarvoSDK_API.LaunchActionCode.LoginRequired or ZarvoSDK_API.LaunchActionCode.ReLoginRequired)
        {
            _reLogin = true;
            ZarvoSDK_API.ResetLoginResult();
        }
        else if (answer.launchAction == ZarvoSDK_API.LaunchActionCode.ReInitRequired) _reboot = true;
        else if (answer.launchAction == ZarvoSDK_API.LaunchActionCode.NetworkError) _reLaunch = true;
        else return;
        _isAnswered = true;
    }

    void Reset() => (_isAnswered, _isLoggedIn, _reboot, _reSetup, _reLogin) = (false, false, false, false, false);

    void Listen(bool isOn)
    {
        if (isOn == _isListening) return;
        _isListening = isOn;
        if (isOn) ZarvoSDK_API.callback += OnAnswer;
        else ZarvoSDK_API.callback -= OnAnswer;
    }

    bool Call(string operation) => Utils.RflxStaticCall(sdk, operation) is true;
    WaitForSeconds BeforeQuit() => onBeforeQuit?.Invoke() ?? new WaitForSeconds(1);
    void LogWaiting() => Log($"Waiting[{_launchesLeft}/{_loginsLeft}] for result...");
    static void Log(string text) => ULogFile.Shared.instance.GLog(ZarvoSDK_API.LogName, text);
}
