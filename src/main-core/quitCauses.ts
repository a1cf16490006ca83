import type { Stop } from '../foundation/ports/listeners.ts';
import type { AppWindow } from '../desktop-runtime/contract/windows.ts';
import { brandedEnumOf, brandLiteralEnum, type TelemetryText } from '../foundation/log/telemetryValues.ts';
import type { DesktopReportBuffer } from './desktopReports.ts';

const quitCauses = [
  'last_window_closed',
  'os_session_end',
  'quit_command',
  'crash_loop_dialog',
  'settings_relaunch',
  'stale_archive_relaunch',
  'update_restart',
  'unrequested',
] as const;
export type QuitCause = (typeof quitCauses)[number];

/** Later ones say more, since every way to close a window also ends in the window manager's own request. */
const closeRequests = ['none_observed', 'wm_close', 'sc_close', 'renderer_close_window'] as const;
type CloseRequest = (typeof closeRequests)[number];

/** The worst one tells the most about why the user's work was cut off. */
const sessionEndReasons = ['critical', 'logoff', 'close-app', 'shutdown'] as const;

/** A session end that was announced longer ago than this didn't happen. */
const SHUTDOWN_WINDOW_MS = 30_000;

const WM_CLOSE = 0x0010;
const WM_SYSCOMMAND = 0x0112;
const SC_CLOSE = 0xf060;

/** What only Windows tells an application. */
export interface NativeWindowMessages {
  onMessage(message: number, fn: (firstParameter: number) => void): Stop;
  onSessionEnd(fn: (reasons: readonly string[]) => void): Stop;
}

export interface QuitCauseOptions {
  nowMs(): number;
  uptimeMs?(): number;
  quit(): void;
  relaunch(): void;
  report: DesktopReportBuffer['reportDesktopQuit'];
  /** Called when the session ends, which leaves no time for an ordinary quit. */
  persist(): void;
}

export interface QuitCauseTracker {
  /** Quits, for this reason unless an earlier one is on record. */
  quitFor(cause: QuitCause): void;
  relaunchFor(cause: QuitCause): void;
  watchWindow(window: AppWindow, native?: NativeWindowMessages): void;
  noteRendererCloseWindow(window: AppWindow): void;
  noteOsShutdown(): void;
  reportQuit(options: { restartingForUpdate: boolean }): void;
}

type TrackerState =
  | { kind: 'open'; requested?: QuitCause; osShutdownAtMs?: number; lastClosedRequest: CloseRequest }
  | { kind: 'reported' };

interface Classified {
  cause: QuitCause;
  closeRequest?: CloseRequest;
}

/** Knows why the app quits, and says so once. */
export function classifyQuitCause(options: QuitCauseOptions): QuitCauseTracker {
  const { nowMs, uptimeMs = () => process.uptime() * 1000, quit, relaunch, report, persist } = options;
  const requests = new WeakMap<AppWindow, CloseRequest>();
  let state: TrackerState = { kind: 'open', lastClosedRequest: 'none_observed' };

  const note = (change: Partial<Extract<TrackerState, { kind: 'open' }>>) => {
    if (state.kind === 'open') state = { ...state, ...change };
  };
  const request = (cause: QuitCause) => {
    if (state.kind === 'open') note({ requested: state.requested ?? cause });
  };
  const requestOf = (window: AppWindow) => requests.get(window) ?? 'none_observed';
  const noteClose = (window: AppWindow, seen: CloseRequest) => {
    if (closeRequests.indexOf(seen) > closeRequests.indexOf(requestOf(window))) requests.set(window, seen);
  };
  const send = ({ cause, closeRequest }: Classified, sessionEndReason?: TelemetryText) => {
    state = { kind: 'reported' };
    report('info', {
      cause: brandedCause(cause),
      close_request: closeRequest && brandedRequest(closeRequest),
      session_end_reason: sessionEndReason,
      uptime_ms: Math.round(uptimeMs()),
    });
  };
  const endSession = (reasons: readonly string[]) => {
    if (state.kind === 'reported') return;
    send({ cause: 'os_session_end' }, brandedReason(sessionEndReasons.find((one) => reasons.includes(one))));
    persist();
  };

  return {
    quitFor(cause) {
      request(cause);
      quit();
    },
    relaunchFor(cause) {
      request(cause);
      relaunch();
      quit();
    },
    watchWindow(window, native) {
      native?.onMessage(WM_SYSCOMMAND, (command) => {
        if ((command & 0xfff0) === SC_CLOSE) noteClose(window, 'sc_close');
      });
      native?.onMessage(WM_CLOSE, () => noteClose(window, 'wm_close'));
      native?.onSessionEnd(endSession);
      window.on('closed', () => note({ lastClosedRequest: requestOf(window) }));
    },
    noteRendererCloseWindow: (window) => noteClose(window, 'renderer_close_window'),
    noteOsShutdown: () => note({ osShutdownAtMs: nowMs() }),
    reportQuit({ restartingForUpdate }) {
      if (state.kind === 'open')
        send(restartingForUpdate ? { cause: 'update_restart' } : causeOf(state, nowMs()));
    },
  };
}

function causeOf(state: Extract<TrackerState, { kind: 'open' }>, nowMs: number): Classified {
  const { requested, osShutdownAtMs, lastClosedRequest } = state;
  if (requested && requested !== 'last_window_closed') return { cause: requested };
  if (osShutdownAtMs !== undefined && nowMs - osShutdownAtMs <= SHUTDOWN_WINDOW_MS)
    return { cause: 'os_session_end' };
  return requested ? { cause: requested, closeRequest: lastClosedRequest } : { cause: 'unrequested' };
}

const brandedCause = brandedEnumOf(quitCauses, 'unrequested');
const brandedRequest = brandedEnumOf(closeRequests, 'none_observed');
const brandedReason = (reason: string | undefined) =>
  reason ? brandedEnumOf(sessionEndReasons, 'unknown')(reason) : brandLiteralEnum('unknown');
