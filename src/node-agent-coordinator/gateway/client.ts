import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { TraceRoot } from '../../contracts/coordinator/control.ts';
import type { GatewayPauseArgs } from '../../contracts/coordinator/gatewayPause.ts';
import type { GatewayEvent } from '../../contracts/coordinator/gatewayWire.ts';
import type { HostControl } from '../hostControl.ts';
import { createConnectionResolver, type ResolveConnection } from './connection.ts';
import { createAgentCreator } from './createAgent.ts';
import { createAgentDeleter } from './deleteAgents.ts';
import { GatewayDnsDiagnostics } from './dnsDiagnostics.ts';
import { createEventDispatcher } from './eventBlocks.ts';
import { createEventLoop } from './eventLoop.ts';
import { createGatewayPause } from './pause.ts';
import { connectionPathOf, createPersonCalls, isPersonCall, noticingSlowWakes } from './personCall.ts';
import { createGatewayRequests } from './request.ts';
import { createPromptSender } from './sendPrompt.ts';
import type { GatewayTiming } from './timing.ts';
import { createTraceWindow } from './traceWindow.ts';

export interface GatewayClientDeps {
  host: HostControl;
  log(line: string): void;
  onEvent(event: GatewayEvent): void;
  /** A new event stream is open; its first event hasn't come yet. */
  onStreamConnected(): void;
  onStreamLost(): void;
  /** The stream is still closed, and now for another reason. */
  onStreamOutlook?: () => void;
  onWaking?: () => void;
  timing: GatewayTiming;
  /** For developers. */
  isInducedOffline?: () => boolean;
  sendsPlainly?: () => boolean;
  resolveTraceRoot?: () => Promise<TraceRoot | undefined>;
}

/** Speaks to the gateway in the user's box. */
export interface TambGatewayClient {
  /** Fails with one of the classes of `failures.ts`, or with the reason of the signal. */
  call(method: string, args: unknown, options?: CallOptions): Promise<unknown>;
  resolveConnection: ResolveConnection;
  /** Keeps the event stream open until the client is closed. */
  runEventLoop(): Promise<void>;
  isStreamLive(): boolean;
  isBoxAsleep(): boolean;
  /** Whether the host's latest answer, to any caller, was that the box can't be found now. */
  isWayUnknown(): boolean;
  forceReconnect(cause?: string): Promise<void>;
  noteNetworkReturn(): Promise<{ reconnecting: boolean }>;
  /** The box was put to sleep; an event stream that still looks open leads nowhere. */
  noteBoxAsleep(): void;
  setPaused(args: GatewayPauseArgs): { paused: boolean };
  traceWindowRoot(): string | undefined;
  close(): void;
}

export function createTambGatewayClient(deps: GatewayClientDeps): TambGatewayClient {
  const { host, log, timing, isInducedOffline, sendsPlainly = () => false } = deps;
  const { onStreamOutlook = () => {}, onWaking = () => {} } = deps;
  const lifetime = new AbortController();
  const pause = createGatewayPause(isInducedOffline);
  let isWayUnknown = false;
  const noteWay = (isKnown: boolean) => {
    if (isWayUnknown === !isKnown) return;
    isWayUnknown = !isKnown;
    if (!events.isLive()) onStreamOutlook();
  };
  const resolve = noticingSlowWakes(createConnectionResolver({ host, pause, noteWay }), {
    clock: timing.clock,
    onWaking,
  });
  const traceWindowRoot = createTraceWindow({ clock: timing.clock, resolveRoot: deps.resolveTraceRoot });
  const dns = new GatewayDnsDiagnostics({
    clock: timing.clock,
    onDiagnostic: (diagnosis) => host.report({ kind: 'dns-diagnosis', ...diagnosis }),
  });
  const events = createEventLoop({
    resolve,
    timing,
    pause,
    dispatchBlock: createEventDispatcher({ subscriber: deps.onEvent, log }),
    report: host.report,
    onConnected: deps.onStreamConnected,
    onLost: deps.onStreamLost,
    onSleepChanged: onStreamOutlook,
  });
  const requests = createGatewayRequests({
    resolve,
    timing,
    report: host.report,
    traceWindowRoot,
    lifetime: lifetime.signal,
    reportCall(call, baseUrl) {
      host.report(call);
      dns.observe(call, baseUrl);
      if (call.outcome === 'ok') events.noteAnswered();
    },
  });
  const dispatchPersonCall = createPersonCalls({
    host,
    pause,
    resolve,
    timing,
    lifetime: lifetime.signal,
    onWaking,
  });
  const noteRetry = (method: string) => log(`gateway transport retry method=${method}`);
  const sendPrompt = createPromptSender({
    resolve,
    requests,
    timing,
    report: host.report,
    isClosed: () => lifetime.signal.aborted,
    sendsPlainly,
    noteRetry,
  });
  const createAgentWithRetry = createAgentCreator({ resolve, requests, timing, noteRetry });
  const deleteAgents = createAgentDeleter({ resolve, requests, noteRetry });

  return {
    call(method, args, { signal, demand } = {}) {
      const path = connectionPathOf(method, demand);
      const byPerson = isPersonCall(method, demand);
      const dispatch = () => {
        if (isUnknownRecord(args)) {
          const request = { args, path, isPersonCall: byPerson, signal };
          if (method === 'sendPrompt') return sendPrompt(request);
          if (method === 'createAgent') return createAgentWithRetry(request);
        }
        const request = { method, args, path, signal };
        return method === 'deleteAgents' ? deleteAgents(request) : requests.send(request);
      };
      return byPerson ? dispatchPersonCall(path, dispatch) : dispatch();
    },
    resolveConnection: resolve,
    runEventLoop: events.run,
    isStreamLive: events.isLive,
    isBoxAsleep: events.isBoxAsleep,
    isWayUnknown: () => isWayUnknown,
    forceReconnect: events.forceReconnect,
    noteNetworkReturn: events.noteNetworkReturn,
    noteBoxAsleep() {
      if (events.isLive()) void events.forceReconnect('present-park');
    },
    setPaused(args) {
      const before = pause.cause();
      const reply = pause.set(args);
      if (pause.cause() !== before && !lifetime.signal.aborted) void events.forceReconnect();
      return reply;
    },
    traceWindowRoot,
    close() {
      events.close();
      lifetime.abort();
    },
  };
}
