/**
 * Calls that are the computer's own, or name their account themselves: they are served whoever is signed in, and outlive a
 * change of accounts. Any other call is for the account that its page shows, ends with it, and never acts for the next.
 */
export const accountIndependentMethods: ReadonlySet<string> = new Set(
  [
    // Who is signed in, and what pages ask before they know that
    'getMivrenAuthStatus loginMivren getMivrenLoginFlight cancelMivrenLoginFlight reopenMivrenLoginLink',
    'copyMivrenLoginLink logoutMivren listMivrenAccounts addMivrenAccount switchMivrenAccount removeMivrenAccount',
    'getMivrenAvatar getTambMachines getTambAccess getTambAccessFresh getOrvoBotTermsRecord getExperimentsSnapshot',
    'getTimeZone getClockLead getOnboardingSeen setOnboardingSeen',

    // Facts about the computer itself, which pages keep
    'getMachineId readComputerUsePermissions getMessagesAppIcon',

    // Windows, and the Bot on the desktop
    'getWindowState isWindowShown minimizeWindow focusWindow toggleMaximizeWindow closeWindow resizeWindowWidth',
    'pasteIntoPage openChatPopout setTitleBarOverlayTone openExternal markDeepLinksReady setUnreadFilterMenuChecked',
    'setViewingAgent setComposingAgent setComputerViewOpen',
    'followDesktopMount mountOnDesktop shareMountableBots shareMountedTalk settleSubmittedPrompt',

    // Settings and updates
    'getThemeState setThemePreference getLanguageState setLanguagePreference relaunchDesktop',
    'getBotColorInChatEnabled setBotColorInChatEnabled getHardwareAcceleration setHardwareAccelerationEnabled',
    'getSpellCheckEnabled setSpellCheckEnabled hasSpellingDictionary',
    'getDesktopNotificationPreferences setDesktopNotificationPreferences openDesktopNotificationSettings',
    'getDesktopNotificationPermission requestDesktopNotificationPermission',
    'getUpdateStatus checkForUpdates setUpdateTrack setAutoUpdateWhenIdle quitAndInstallUpdate',
    'getPendingRestartToUpdate confirmRestartToUpdate objectToRestart',
    'applyFeatureFlagOverride applyExperimentOverride refreshFeatureFlags startRpcTraceWindow',

    // What pages keep, under keys that name the account
    'readClientPersistence readManyClientPersistence writeClientPersistence removeClientPersistence',
    'listClientPersistenceKeys noteReadyToClose hasMigratedClientPersistence migrateClientPersistence',

    // Files of drafts and messages, and frames
    'stageAttachmentBytes extendStagedAttachment stageAttachmentPath discardStagedAttachment',
    'preuploadStagedAttachment releaseStagedAttachmentPreupload precaptionStagedAttachment',
    'commitStagedAttachments cancelAttachmentCommit cancelOrvoBotAgentFileUpload cancelOrvoBotCardPhotoRead',
    'resolveAttachmentMedia readAttachmentText readAttachmentBytes downloadAttachment pickAvatarFile',
    'saveCallRecording saveCallTranscript saveDiagramPng openCloudAgent getLinkMetadata',
    'stageHtmlPreview stageMcpAppDocument stageVisualizationDocument',

    // Speech
    'transcribeAudio synthesizeSpeech startDictation pushDictationAudio stopDictation cancelDictation',
    'mintVoiceCallCredential noteVoiceCall voiceCallHarnessSession voiceCallHarnessTool',
    'noteSentryConversation',
  ].flatMap((names) => names.split(' ')),
);

export const isAccountIndependent = (method: string) =>
  accountIndependentMethods.has(method) || method.startsWith('report');
