/** The part of the browser's DevTools protocol that this runtime speaks. */

interface Command<Params, Result = unknown> {
  params: Params;
  result: Result;
}

export interface HeaderEntry {
  name: string;
  value: string;
}

export interface TargetInfo {
  targetId: string;
  type: string;
  url: string;
  openerId?: string;
  browserContextId?: string;
}

export interface BrowserBounds {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

export interface RemoteValue {
  type: string;
  value?: unknown;
  objectId?: string;
  description?: string;
}

interface Evaluated {
  result: RemoteValue;
  exceptionDetails?: { text: string; exception?: RemoteValue };
}

export interface TracedFrame {
  url: string;
  processId: number;
}

export interface PausedRequest {
  requestId: string;
  frameId: string;
  resourceType: string;
  /** Set when an earlier answer redirected the request here. */
  redirectedRequestId?: string;
  request: {
    url: string;
    /** Begins with the "#", which the address lacks. */
    urlFragment?: string;
    method: string;
    headers: Record<string, string>;
    hasPostData?: boolean;
  };
  /** Present only when the answer to the request has been paused too. */
  responseErrorReason?: string;
  responseStatusCode?: number;
  responseHeaders?: HeaderEntry[];
}

export interface Commands {
  'Browser.close': Command<undefined>;
  'Browser.getVersion': Command<undefined, { product: string }>;
  'Browser.getWindowBounds': Command<{ windowId: number }, { bounds: Required<BrowserBounds> }>;
  'Browser.getWindowForTarget': Command<
    { targetId?: string },
    { windowId: number; bounds: Required<BrowserBounds> }
  >;
  'Browser.setDownloadBehavior': Command<{ behavior: 'deny'; browserContextId?: string }>;
  'Browser.setPermission': Command<{
    permission: { name: string };
    setting: 'granted' | 'denied' | 'prompt';
    origin: string;
  }>;
  'Browser.setWindowBounds': Command<{ windowId: number; bounds: BrowserBounds }>;
  'DOM.getFileInfo': Command<{ objectId: string }, { path: string }>;
  'Emulation.clearDeviceMetricsOverride': Command<undefined>;
  'Emulation.setDefaultBackgroundColorOverride': Command<{
    color?: { r: number; g: number; b: number; a: number };
  }>;
  'Emulation.setDeviceMetricsOverride': Command<{
    width: number;
    height: number;
    deviceScaleFactor: number;
    scale: number;
    mobile: boolean;
    dontSetVisibleSize: boolean;
  }>;
  'Emulation.setEmulatedMedia': Command<{ features: HeaderEntry[] }>;
  'Emulation.setTimezoneOverride': Command<{ timezoneId: string }>;
  'Emulation.setUserAgentOverride': Command<{ userAgent: string }>;
  'Fetch.continueRequest': Command<{
    requestId: string;
    url?: string;
    headers?: HeaderEntry[];
    interceptResponse?: boolean;
  }>;
  'Fetch.enable': Command<{ patterns: { urlPattern: string; resourceType?: string }[] }>;
  'Fetch.failRequest': Command<{ requestId: string; errorReason: 'Aborted' | 'AccessDenied' | 'Failed' }>;
  'Fetch.fulfillRequest': Command<{
    requestId: string;
    responseCode: number;
    responseHeaders?: HeaderEntry[];
    body?: string;
  }>;
  'Fetch.getResponseBody': Command<{ requestId: string }, { body: string; base64Encoded: boolean }>;
  'Input.dispatchKeyEvent': Command<{ type: 'rawKeyDown'; commands: string[] }>;
  'Input.dispatchMouseEvent': Command<{ type: 'mouseMoved'; x: number; y: number }>;
  'Network.clearBrowserCache': Command<undefined>;
  'Page.addScriptToEvaluateOnNewDocument': Command<{
    source: string;
    worldName?: string;
    runImmediately?: boolean;
  }>;
  'Page.bringToFront': Command<undefined>;
  'Page.captureScreenshot': Command<
    { format: 'png'; clip?: { x: number; y: number; width: number; height: number; scale: number } },
    { data: string }
  >;
  'Page.createIsolatedWorld': Command<{ frameId: string; worldName: string }, { executionContextId: number }>;
  'Page.crash': Command<undefined>;
  'Page.enable': Command<undefined>;
  'Page.getFrameTree': Command<undefined>;
  'Page.handleJavaScriptDialog': Command<{ accept: boolean }>;
  'Page.navigate': Command<{ url: string }, { loaderId?: string; errorText?: string }>;
  'Page.reload': Command<undefined>;
  'Runtime.addBinding': Command<{ name: string; executionContextName?: string }>;
  'Runtime.callFunctionOn': Command<
    {
      functionDeclaration: string;
      executionContextId?: number;
      objectId?: string;
      arguments?: { value: unknown }[];
      returnByValue?: boolean;
      awaitPromise?: boolean;
    },
    Evaluated
  >;
  'Runtime.enable': Command<undefined>;
  'Runtime.evaluate': Command<
    {
      expression: string;
      contextId?: number;
      awaitPromise?: boolean;
      returnByValue?: boolean;
      userGesture?: boolean;
    },
    Evaluated
  >;
  'Runtime.releaseObject': Command<{ objectId: string }>;
  'Runtime.runIfWaitingForDebugger': Command<undefined>;
  'Runtime.setMaxCallStackSizeToCapture': Command<{ size: number }>;
  'Storage.clearCookies': Command<undefined>;
  'Storage.clearDataForStorageKey': Command<{ storageKey: string; storageTypes: 'all' }>;
  'Storage.getStorageKeyForFrame': Command<{ frameId: string }, { storageKey: string }>;
  'SystemInfo.getInfo': Command<
    undefined,
    { gpu: { devices: unknown[]; featureStatus?: Record<string, string> } }
  >;
  'SystemInfo.getProcessInfo': Command<
    undefined,
    /** The time is in seconds. */
    { processInfo: { type: string; id: number; cpuTime: number }[] }
  >;
  'Target.attachToTarget': Command<{ targetId: string; flatten: true }>;
  'Target.closeTarget': Command<{ targetId: string }>;
  'Target.createBrowserContext': Command<{ disposeOnDetach: boolean }, { browserContextId: string }>;
  'Target.createTarget': Command<
    {
      url: string;
      newWindow?: boolean;
      left?: number;
      top?: number;
      width?: number;
      height?: number;
      browserContextId?: string;
      /** Without a window or a tab. Only in the background. */
      hidden?: boolean;
      background?: boolean;
    },
    { targetId: string }
  >;
  'Target.disposeBrowserContext': Command<{ browserContextId: string }>;
  'Target.setAutoAttach': Command<{
    autoAttach: boolean;
    waitForDebuggerOnStart: boolean;
    flatten: true;
    filter?: { type: string; exclude?: boolean }[];
  }>;
  'Target.setDiscoverTargets': Command<{ discover: boolean; filter?: { type: string; exclude?: boolean }[] }>;
  'Tracing.end': Command<undefined>;
  'Tracing.start': Command<{
    transferMode: 'ReportEvents';
    traceConfig: { includedCategories: string[]; excludedCategories: string[] };
  }>;
}

export interface Events {
  'Fetch.requestPaused': PausedRequest;
  'Inspector.detached': { reason: string };
  'Inspector.targetCrashed': unknown;
  'Page.frameAttached': { frameId: string; parentFrameId: string };
  'Page.frameClearedScheduledNavigation': { frameId: string };
  'Page.frameDetached': { frameId: string; reason: 'remove' | 'swap' };
  'Page.frameNavigated': {
    frame: { id: string; url: string; urlFragment?: string; unreachableUrl?: string };
  };
  'Page.frameScheduledNavigation': { frameId: string };
  'Page.frameStartedNavigating': {
    frameId: string;
    url: string;
    loaderId: string;
    navigationType: string;
  };
  'Page.frameStoppedLoading': { frameId: string };
  'Page.javascriptDialogOpening': { type: 'alert' | 'confirm' | 'prompt' | 'beforeunload' };
  'Page.loadEventFired': unknown;
  'Page.navigatedWithinDocument': { frameId: string; url: string };
  'Page.windowOpen': { url: string; userGesture: boolean };
  'Runtime.bindingCalled': { name: string; payload: string; executionContextId: number };
  'Runtime.executionContextCreated': {
    context: { id: number; name: string; auxData: { frameId: string; isDefault: boolean } };
  };
  'Runtime.executionContextDestroyed': { executionContextId: number };
  'Runtime.executionContextsCleared': unknown;
  'Target.attachedToTarget': { sessionId: string; targetInfo: TargetInfo; waitingForDebugger: boolean };
  'Target.detachedFromTarget': { sessionId: string };
  'Target.targetCrashed': { targetId: string; status: string; errorCode: number };
  'Tracing.dataCollected': { value: { name: string; args: { data?: { frames?: TracedFrame[] } } }[] };
  'Tracing.tracingComplete': unknown;
}
