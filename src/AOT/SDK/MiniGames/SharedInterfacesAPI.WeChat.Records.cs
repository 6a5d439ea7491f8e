/*
 * Holds the plain data that passes between the game and the WeChat services, and the abstract
 * button that those services hand back. The records have public fields and no checks, so whoever
 * fills or reads one must allow for null, zero and the first value of an enum. Some are settings
 * that the game fills before a call, some are what its callbacks receive, and some describe the
 * launch, the window or a return to the game. GameClubButton is the one type with behaviour, and a
 * concrete subclass must supply it.
 */
using System;
using System.Collections.Generic;

namespace Morvek.SDK;

partial class SharedInterfacesAPI
{
    // The fields have the names that the platform gives them.
    partial class WeChatAPI
    {
        /// <summary>
        /// A style that sets no alignment holds left, the value zero, so an unset field cannot be
        /// told from a chosen left.
        /// </summary>
        public enum GameClubButtonTextAlign { left, center, right }
        public enum GameClubButtonType { text, image }
        public enum GameClubButtonIcon { green, white, dark, light }

        /// <summary>A button of the app over the game, which leads to the game's club.</summary>
        public abstract class GameClubButton
        {
            /// <summary>
            /// Typed as object, so the class needs no reference to the type of what is kept here; a
            /// reader must cast it and allow for null.
            /// </summary>
            public object? _WXGameClubButton;

            public abstract void Show();
            public abstract void Hide();
            public abstract void Destroy();
            public abstract void OffTap();
            public abstract void OnTap(Action action);
        }

        public class GameClubButtonStyle
        {
            public int left, top, width, height;
            public string? backgroundColor, borderColor;
            public int borderWidth, borderRadius;
            public string? color;
            public GameClubButtonTextAlign textAlign;
            public int fontSize, lineHeight;
        }

        public class CreateGameClubButtonParam
        {
            public GameClubButtonType type;
            public string? text, image;
            public GameClubButtonStyle? style;
            public string? styleRaw;
            public GameClubButtonIcon icon;
            /// <summary>
            /// Nullable, so that null can mean not set, apart from a plain false.
            /// </summary>
            public bool? hasRedDot;
            public string? openlink;
        }

        public class GetGameClubDataOption
        {
            /// <summary>
            /// Pairs of a number and a string, told apart by position alone, since the tuple names
            /// neither part.
            /// </summary>
            public (double, string)[]? dataTypeList;
            public Action<GeneralCallbackResult>? complete, fail;
            public Action<GetGameClubDataSuccessCallbackResult>? success;
        }

        public class GetGameClubDataSuccessCallbackResult
        {
            public string? cloudID, encryptedData, iv, signature, errMsg;
        }

        public class GeneralCallbackResult
        {
            public string? errMsg;
        }

        public class ShareAppMessageOption
        {
            public string? imageUrl, imageUrlId, path, query, title;
            public bool? toCurrentGroup;
        }

        public class ShareAppMessageParam
        {
            public string? title, imageUrl, query, imageUrlId;
            /// <summary>
            /// Starts as false and has no unset state, while the same field of
            /// ShareAppMessageOption is nullable and starts as null.
            /// </summary>
            public bool toCurrentGroup;
            public string? path;
        }

        public class ResultReferrerInfo
        {
            public string? appId;
            public Dictionary<string, string>? extraData;
        }

        public class OnShowListenerResult
        {
            public Dictionary<string, string>? query;
            public ResultReferrerInfo? referrerInfo;
            public double scene;
            public double? chatType;
            public string? shareTicket;
        }

        public class GameLiveInfo
        {
            public string? streamerOpenId, feedId;
        }

        public class EnterOptionsGameReferrerInfo
        {
            public string? appId;
            public Dictionary<string, string>? extraData;
            public GameLiveInfo? gameLiveInfo;
        }

        public class EnterOptionsGame
        {
            public string? apiCategory;
            public Dictionary<string, string>? query;
            public EnterOptionsGameReferrerInfo? referrerInfo;
            public double scene;
            /// <summary>
            /// Null can show that no chat type was given, while scene is a plain double and reads 0
            /// when nobody has set it.
            /// </summary>
            public double? chatType;
            public string? shareTicket;
        }

        public class LaunchOptionsGame
        {
            public Dictionary<string, string>? query;
            public EnterOptionsGameReferrerInfo? referrerInfo;
            public double scene;
            public double? chatType;
            public string? shareTicket;
        }

        public class SafeArea
        {
            public double bottom, height, left, right, top, width;
        }

        public class WindowInfo
        {
            public double pixelRatio;
            public SafeArea? safeArea;
            public double screenHeight, screenTop, screenWidth, statusBarHeight, windowHeight, windowWidth;
        }
    }
}
