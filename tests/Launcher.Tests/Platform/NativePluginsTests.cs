/*
 * Drives requests through NativePluginsCentral on a headless host, where time passes only when a
 * test calls Step. A test creates or posts a request, steps some frames or hands an answer to
 * FinishRequest, and then reads what the callbacks wrote to _heard. The host field stands before
 * the central one, so the host exists by the time sharedInstance is read. Dispose destroys the
 * central object, which keeps pending requests of one test out of the next. The last two theories
 * need no request: they pin how values are turned into JSON and back.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Modules.NativePlugins;

namespace Morvek.Tests.Platform;

public sealed class NativePluginsTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly NativePluginsCentral _central = NativePluginsCentral.sharedInstance!;
    readonly List<string> _heard = [];

    public void Dispose() => NativePluginsCentral.Destroy();

    sealed class Module : NativeModuleBase
    {
        /// <summary>
        /// Static, so it outlives the component and the test; whoever counts answers has to set it
        /// to 0 first.
        /// </summary>
        internal static int Answers;

        protected override void OnNativeCallResponse(NativeCallRequest req) => Answers++;
    }

    [Fact]
    public void A_call_without_native_code_comes_back_at_the_end_of_the_frame()
    {
        // With no native side the call still succeeds: TryGetRVal returns True for a name nobody
        // set and leaves the text empty, hence "me True ''". The context object comes back with
        // the request.
        _central.AsyncCall("me", request => _heard.Add($"{request.contextObject} {request.TryGetRVal("x", out string? text)} '{text}'"), null, 0, null, 0);
        Assert.Empty(_heard);
        _host.Step(0.01);
        _host.Step(0.01);
        Assert.Equal(["me True ''"], _heard);
    }

    [Fact]
    public void A_stand_in_answers_for_the_phones_code()
    {
        // Builds by hand what AsyncCallMethod builds from a type and a method name. The arguments
        // have to be made into JSON before the request is posted.
        NativeCallRequest call = _central.CreateRequest();
        (call.className, call.methodName) = (typeof(NativePluginsCentral).FullName!, nameof(NativePluginsCentral._FakeRemoteNativeFunction));
        call.onFinish = call => _heard.Add($"{call.rvalCount}");
        call.MakeCallArgsJSON();
        _central.PostRequest(call, 0);
        NativeCallRequest.RequestID late = _central._NativeCallSimulate(null, null, null);
        _host.Step(0.01);
        _host.Step(0.01);
        Assert.Equal(["2"], _heard);
        // Fifty steps of 0.1 make about 5 seconds, after which the simulated call must no longer
        // be pending.
        for (int i = 0; i < 50; i++) _host.Step(0.1);
        Assert.False(_central.IsPending(late));
    }

    [Fact]
    public void An_answer_reaches_the_caller_and_the_module_once()
    {
        using var log = new LogNotes();
        var place = new GameObject("module");
        place.transform.SetParent(_central.transform);
        Module module = place.AddComponent<Module>();
        Module.Answers = 0;
        NativeCallRequest request = _central.CreateRequest();
        int id = request.id;
        // The type name is what leads the answer to the module, besides the request's own
        // callback.
        request.module = module.typeName;
        request.onFinish = answer => _heard.Add($"{answer.done} {answer.rvalRaw.errorCode} {answer.rvalRaw.stringValue} {answer.hasRval}");
        // The same answer is delivered twice, and only the first may count, because the id is used
        // up by it. Its fields have the wrong kinds on purpose: "done": 2 is read as False, and
        // the string in "rval" leaves hasRval False.
        for (int i = 0; i < 2; i++)
            NativePluginsCentral.FinishRequest($$"""{"id": {{id}}, "done": 2, "errorCode": 5, "stringValue": "text", "rval": "wrong"}""");
        Assert.Equal(["False 5 text False"], _heard);
        foreach (string noAnswer in (string[])["", "[5]", "half {", """{"done": true}"""]) NativePluginsCentral.FinishRequest(noAnswer);
        // Sums up all six FinishRequest calls: one answer to the module, one complaint about the
        // "rval" that is a string, and three calls reported as invalid. None of them may throw.
        Assert.Equal((1, 1, 3), (Module.Answers, log.Count("must be a object or array"), log.Count("Invalid call: ")));
        EngineObject.Destroy(module.gameObject);
    }

    [Fact]
    public void A_method_is_called_by_its_class_and_a_pooled_call_knows_no_earlier_error()
    {
        _central.AsyncCallMethod(
            typeof(NativePluginsCentral), nameof(NativePluginsCentral._FakeRemoteNativeFunction), null, call => _heard.Add($"{call.rvalCount}"), null, 0, null, 0);
        _host.Step(0.01);
        _host.Step(0.01);
        Assert.Equal(["2"], _heard);
        // Finishes a request with error 5, then takes a new one. If the finished object is handed
        // out again, its error code must be back at 0.
        NativePluginsCentral.FinishRequest($$"""{"id": {{_central.CreateRequest().id}}, "errorCode": 5}""");
        Assert.Equal(0, _central.CreateRequest().rvalRaw.errorCode);
    }

    [Fact]
    public void A_request_expires_and_one_that_was_cancelled_is_forgotten()
    {
        _host.Step(0.01);
        NativeCallRequest late = _central.CreateRequest(), cancelled = _central.CreateRequest();
        (late.timeoutSec, late.onTimeout) = (2, _ => _central.CreateRequest().debugName = "made in a callback");
        cancelled.onTimeout = _ => _heard.Add("cancelled");
        var lateId = (NativeCallRequest.RequestID)late.id;
        Assert.True(_central.Cancel((NativeCallRequest.RequestID)cancelled.id));
        // 19 steps reach 1.9 seconds, just short of the 2 second limit; the 15 steps after that go
        // well past it.
        for (int i = 0; i < 19; i++) _host.Step(0.1);
        Assert.True(_central.IsPending(lateId));
        for (int i = 0; i < 15; i++) _host.Step(0.1);
        Assert.False(_central.IsPending(lateId));
        // Ids are given out in sequence: late has n, cancelled n + 1, and the request made in the
        // callback n + 2.
        Assert.True(_central.IsPending(lateId + 2));
        Assert.Empty(_heard);
    }

    [Fact]
    public void Arguments_have_either_places_or_names()
    {
        NativeCallRequest listed = _central.CreateRequest(), named = _central.CreateRequest();
        // PushArg returns the new number of arguments, so 1 and then 2. The first argument decides
        // the form: after a push, SetArg is refused with false.
        Assert.Equal((1, 2, false), (listed.PushArg("a"), listed.PushArg(7), listed.SetArg("b", 1)));
        Assert.True(listed.TryGetArg(1, out int second));
        // Index 1 is the second argument, 7. In the named form a name can be set once, so the
        // second "b" gives false, and PushArg gives -1.
        Assert.Equal((7, true, false, -1), (second, named.SetArg("b", 1), named.SetArg("b", 2), named.PushArg(3)));
    }

    /// <summary>
    /// A string that holds JSON is parsed, not quoted, which is why the blank in it disappears. The
    /// enum has no JSON form: the result is null and one log line names its type.
    /// </summary>
    [Theory]
    [InlineData(7, "7")]
    [InlineData(true, "true")]
    [InlineData("""{"a": 1}""", """{"a":1}""")]
    [InlineData(DayOfWeek.Friday, null)]
    public void What_JSON_cannot_say_is_told_and_not_made_up<T>(T value, string? json)
    {
        using var log = new LogNotes();
        Assert.Equal(json, JSONHelper.BaseValueToJSONObject(value)?.ToString());
        Assert.Equal(json == null ? 1 : 0, log.Count($"Could not convert type '{typeof(T).Name}'"));
    }

    /// <summary>
    /// 9007199254740993 is 2^53 + 1, which a double would round to ...992, and 1735000001 has too
    /// many digits for a float. Both survive only if whole numbers stay integers.
    /// </summary>
    [Theory]
    [InlineData("1735000001", SValue.DataType.Int32)]
    [InlineData("9007199254740993", SValue.DataType.Int64)]
    [InlineData("0.5", SValue.DataType.Single)]
    public void Numbers_in_JSON_keep_all_their_digits(string json, SValue.DataType type)
    {
        SValue value = JSONHelper.SValueFromJSON(JsonNode.Parse(json));
        Assert.Equal((type, json), (value.Type, value.ToString(withPrefix: false)));
    }
}
