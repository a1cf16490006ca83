import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { PageEvents } from '../../../../contracts/coordinator/pageEvents.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import type { Cell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { TextForwardBatcher } from '../../../../foundation/voice-call/forwardBatcher.ts';
import { handoffSeedFrames } from '../../../../foundation/voice-call/handoffSeeds.ts';
import type { NudgeWire } from '../../../../foundation/voice-call/itemSeeding.ts';
import { SeededNudgeQueue } from '../../../../foundation/voice-call/nudgeQueue.ts';
import { VoiceCallTranscriptPlacement } from '../../../../foundation/voice-call/transcriptPlacement.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import type { ClientSession } from '../../clientModule.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import type { CallFailure, CloseRecord } from './callFailure.ts';
import { type Callees, type CallTarget } from './callees.ts';
import { chooseVoiceHarness, createCallHarness, type HarnessDesktop } from './callHarness.ts';
import type { CallJournal } from './callJournal.ts';
import { CallOutbox } from './callOutbox.ts';
import { VoiceCallPhases } from './callPhases.ts';
import { type CallSnapshot, recordOf, snapshotOf, type VoiceCall } from './callState.ts';
import { createCallTelemetry } from './callTelemetry.ts';
import { VoiceCallCloseRules } from './closeRules.ts';
import { openLine } from './line/openLine.ts';
import { playTone } from './line/playTone.ts';
import type { CallDevices, VoiceLine } from './line/voiceLine.ts';
import type { SpeechAsk } from './line/responseScheduler.ts';
import { openTaskOf, takeNews } from './news.ts';
import { handleVoiceCallToolCall, type ToolDeps } from './toolCalls.ts';
import { noteCallEvent, placeTranscriptTurn } from './turns.ts';
import { forwardedOf, VoiceCallTurnText } from './writtenTurns.ts';

/** What a Bot tells the one to whom it puts the caller through. */
export interface CallHandoff {
  fromAgentName: string;
  summary: string;
  /** What that Bot is still at work on. */
  openTask: string | null;
}

export interface VoiceCallStoreDeps {
  desktop: HarnessDesktop & Pick<DesktopClient, 'mintVoiceCallCredential' | 'noteVoiceCall'>;
  source: Pick<CoordinatorSource, 'setVoiceCallPresence'>;
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
  session: ClientSession;
  experiments: { isGateOn(gate: string): boolean };
  callees: Callees;
  journal: CallJournal;
  floor: VoiceFloor;
  snapshots: Cell<CallSnapshot | null>;
  devices: Cell<CallDevices | null>;
  /** Keeps a conversation up to date, so that what is written there reaches the call. */
  followTranscript(agentId: string, sessionId: string): () => void;
  readViewer(): { authId: string | null; name: string | null };
  readInputDeviceId(): string | null;
  /** The caller is with another Bot now. */
  moved(fromAgentId: string, toAgentId: string): void;
}

export interface VoiceCallStore {
  startVoiceCall(target: CallTarget, handoff?: CallHandoff): Promise<void>;
  endVoiceCall(via?: 'button' | 'window_closed'): Promise<void>;
  setMuted(isMuted: boolean): void;
  /** Puts a call away that has failed. */
  dismiss(): void;
  onVoiceCallNudge(news: PageEvents['voice-call-nudge']): void;
  forwardWrittenEntry(agentId: string, sessionId: string, entry: TranscriptEntry): void;
  /** The user has given the Bot another voice. */
  noteVoiceChanged(): void;
  /** The account leaves, and with it the call. */
  leave(): void;
}

/** The task's result comes into the chat of whoever works on it, and never to the next Bot's call. */
const briefOf = ({ fromAgentName: from, summary, openTask }: CallHandoff): string =>
  [
    `${from} has put them through to you. ${summary}`,
    openTask !== null &&
      `${from} is still at work on this: “${openTask}”. The result will stand in the chat with ${from}.`,
  ]
    .filter(Boolean)
    .join(' ');

const MAX_ATTEMPTS = 5;
const REDIAL_TIMEOUT_MS = 10_000;
/** A line that lasted so long was a good one: its end doesn't count with those before. */
const LASTING_LINE_MS = 10_000;
const NEWS_GATHER_MS = 250;
const RECORD_PAUSE_MS = 1_000;
/** Otherwise both would wait for the other. */
const GO_ON: SpeechAsk = {
  deliversNudgeId: null,
  instructions: 'The line broke while you spoke. Go on where they lost you.',
  isAResult: false,
};
const WIRE: NudgeWire = 'async-update';
const RESUMPTION_GATE = 'tamb_voice_resumption';
const OVERHEARD_GATE = 'tamb_voice_call_overheard';

/**
 * The one call of a window.
 *
 *     connecting → live ⇄ reconnecting → ending → (gone)
 *          └──────────┴────────┴──────────┴────→ failed, until it is put away
 *
 * A line that breaks is dialled anew into the same conversation. Each step of a line carries the generation in which it
 * was begun, and does nothing once that has moved on.
 */
export function createVoiceCallStore(deps: VoiceCallStoreDeps): VoiceCallStore {
  const { desktop, source, reports, clock, session, experiments, callees, journal, floor } = deps;
  const redials = createRetryPolicy({
    name: 'voice-call-redial',
    initialDelayMs: 1_000,
    maxDelayMs: 8_000,
    maxAttempts: MAX_ATTEMPTS,
    clock,
  });
  const redialDeadline = createDeadlinePolicy({
    name: 'voice-call-redial-deadline',
    timeoutMs: REDIAL_TIMEOUT_MS,
    clock,
  });
  let current: VoiceCall | null = null;

  const canHangUp = (call: VoiceCall) => call === current && VoiceCallPhases.canHangUp(call.phase);
  const watchOf = (call: VoiceCall) => {
    const { generation } = call;
    return () => call === current && call.generation === generation && canHangUp(call);
  };

  const recordPause = createDelayPolicy({
    name: 'voice-call-record-pause',
    delayMs: RECORD_PAUSE_MS,
    clock,
  });
  let isRecordDue = false;
  const keepRecord = (call: VoiceCall) => {
    if (isRecordDue) return;
    isRecordDue = true;
    recordPause.arm(() => {
      isRecordDue = false;
      if (canHangUp(call)) call.journal?.put(recordOf(call));
    });
  };
  const publish = (call: VoiceCall) => {
    if (call !== current) return;
    deps.snapshots.set(snapshotOf(call));
    if (call.journal) keepRecord(call);
  };

  const flushSeeds = createDebouncePolicy({
    name: 'voice-call-news',
    delayMs: NEWS_GATHER_MS,
    clock,
  }).wrap((call: VoiceCall) => {
    // Until there is a line, more may come to be told with it.
    if (!canHangUp(call) || !call.line) return;
    for (const { nudgeId, seed } of call.seeds.drainBatches(clock.now())) call.outbox.tell(nudgeId, seed);
  });

  const toolDeps: ToolDeps = {
    now: clock.now,
    publish,
    isUnderway: canHangUp,
    flushSeeds,
    transferTargets: (call) => callees.transferTargets(call.agentId),
    async putThrough(call, { target, summary }) {
      const callee = callees.callee(target.agentId);
      if (!callee) throw new Error('The Bot can’t be called any more.');
      const opening = start(callee, {
        fromAgentName: call.agentName,
        summary,
        openTask: openTaskOf(call),
      });
      deps.moved(call.agentId, callee.agentId);
      await opening;
    },
    hangUp: (call) => end(call, { ending: 'hung-up', via: 'agent' }),
  };

  const handlersOf = (call: VoiceCall) => {
    const isCurrent = watchOf(call);
    const whileCurrent =
      <Args extends unknown[]>(run: (...args: Args) => void) =>
      (...args: Args) => {
        if (isCurrent()) run(...args);
      };
    return {
      onCallEvent: whileCurrent((event) => {
        if (event === 'caller-speech-stopped') call.telemetry.userSpoke();
        noteCallEvent(call, event);
        publish(call);
      }),
      onTranscriptTurn: whileCurrent((speaker, text, itemId) => {
        placeTranscriptTurn(call, { speaker, text, itemId, nowMs: clock.now() });
        publish(call);
      }),
      onToolCall: whileCurrent((tool) =>
        reportOutcome('voice-call', handleVoiceCallToolCall(call, tool, toolDeps)),
      ),
      onConversationCreated: whileCurrent((conversationId) => {
        if (call.conversationId !== null && call.conversationId !== conversationId)
          call.outbox.beginAnew(call.toolCalls.map(({ callId }) => callId));
        call.conversationId = conversationId;
        publish(call);
      }),
      onAskSettled: (ask) => call.outbox.noteSpoken(ask),
      onSignOfLife: () => call.outbox.noteSignOfLife(),
      onAudioReceived: call.telemetry.heard,
      onClosed: whileCurrent((record) => onVoiceCallClosed(call, record)),
    } satisfies Parameters<typeof openLine>[0]['handlers'];
  };

  const dial = (call: VoiceCall, of: { isAgentFirst: boolean; isRedial: boolean }) => {
    const isCurrent = watchOf(call);
    const { target, harness } = call;
    const dialling = new AbortController();
    call.dialling = dialling;
    return openLine({
      clock,
      mint: () => desktop.mintVoiceCallCredential({ accountSlot: call.accountSlot }),
      async plan() {
        call.plan ??= await harness.plan({
          userName: deps.readViewer().name,
          hasSpeedSetting: target.offersVoiceSettings,
          bots: callees.transferTargets(call.agentId).map(({ name }) => name),
        });
        return call.plan;
      },
      voice: call.voice,
      isAgentFirst: of.isAgentFirst,
      isMuted: call.isMuted,
      reconnect: of.isRedial ? { conversationId: call.conversationId } : null,
      dropWhenPingsStop: VoiceCallCloseRules.watchesForSilence(call.silentPathRedials),
      inputDeviceId: deps.readInputDeviceId(),
      signal: dialling.signal,
      onAudioOpen(devices) {
        if (!isCurrent()) return;
        call.devices = devices;
        call.hasMicrophone = devices.microphone !== null;
        deps.devices.set(devices);
        publish(call);
      },
      handlers: handlersOf(call),
    });
  };

  /** The call goes on with this line. */
  const adopt = (call: VoiceCall, line: VoiceLine) => {
    const { callId, agentId, target } = call;
    const isFirst = call.connectedAtMs === null;
    call.line = line;
    call.dialling = null;
    line.setMuted(call.isMuted);
    call.phase = 'live';
    call.activity = 'quiet';
    call.liveSinceMs = clock.monotonicNow();
    call.connectedAtMs ??= clock.now();
    reportOutcome('voice-call', desktop.noteVoiceCall({ callId, isLive: true }));
    if (isFirst) {
      call.telemetry.connected();
      call.journal = journal.open(call.accountSlot, callId);
      call.journal.put(recordOf(call));
      const { sessionId } = target.thread;
      reportOutcome('voice-call', source.setVoiceCallPresence({ agentId, sessionId, callId, isLive: true }));
    }
    publish(call);
    call.outbox.attach(line);
    flushSeeds(call);
  };

  /** Gives the line up. Whatever it still says is too late. */
  const dropLine = (call: VoiceCall) => {
    call.generation++;
    call.wait?.dispose();
    call.wait = null;
    call.dialling?.abort();
    call.outbox.detach();
    const { line } = call;
    call.line = null;
    call.devices = null;
    deps.devices.set(null);
    line?.close();
  };

  const reconnect = (call: VoiceCall) => {
    if (!canHangUp(call)) return;
    dropLine(call);
    if (call.phase !== 'reconnecting') playTone('reconnecting');
    call.phase = 'reconnecting';
    call.activity = 'quiet';
    publish(call);
    if (call.attempts >= MAX_ATTEMPTS)
      return void end(call, { ending: 'failed', failure: { kind: 'realtime_connection_failed' } });
    const wait = call.attempts === 0 ? null : redials.schedule(call.attempts, call.scope);
    call.attempts++;
    call.redials++;
    call.wait = wait;
    const isCurrent = watchOf(call);
    reportOutcome(
      'voice-call',
      Promise.resolve(wait?.elapsed).then(
        () => (isCurrent() ? redial(call) : undefined),
        () => {},
      ),
    );
  };

  const redial = async (call: VoiceCall) => {
    const isCurrent = watchOf(call);
    const opened = await redialDeadline
      .run(() => dial(call, { isAgentFirst: true, isRedial: true }))
      .catch(() => null);
    if (!isCurrent()) return;
    if (opened?.kind === 'opened') return adopt(call, opened.line);
    if (opened?.failure.kind === 'usage_limit')
      return end(call, { ending: 'failed', failure: opened.failure });
    reconnect(call);
  };

  const onVoiceCallClosed = (call: VoiceCall, record: CloseRecord) => {
    if (experiments.isGateOn(RESUMPTION_GATE) && VoiceCallCloseRules.closeIsRecoverable(record, call.phase)) {
      if (VoiceCallCloseRules.isSilentPathDrop(record)) call.silentPathRedials++;
      if (clock.monotonicNow() - call.liveSinceMs > LASTING_LINE_MS) call.attempts = 0;
      if (record.brokeAnswer) call.outbox.deliver({ frames: [], ask: { ...GO_ON } });
      return reconnect(call);
    }
    const hasBegun = call.phase !== 'connecting';
    const failure = record.failure ?? (hasBegun ? null : ({ kind: 'realtime_connection_failed' } as const));
    void end(call, { ending: failure ? 'failed' : 'disconnected', failure });
  };

  const giveBack = (call: VoiceCall) => {
    call.written.dispose();
    call.releaseFloor();
  };
  const settle = (call: VoiceCall, failure: CallFailure | null) => {
    if (call !== current) return;
    if (failure) {
      Object.assign(call, { phase: 'failed', failure });
      return deps.snapshots.set(snapshotOf(call));
    }
    current = null;
    deps.snapshots.set(null);
  };

  const end = async (
    call: VoiceCall,
    of: {
      ending: 'hung-up' | 'disconnected' | 'failed';
      failure?: CallFailure | null;
      via?: 'button' | 'agent' | 'window_closed';
    },
  ) => {
    if (!canHangUp(call)) return;
    const { callId } = call;
    const { ending, failure = null, via } = of;
    const { journal: line, scope } = call;
    call.phase = 'ending';
    call.hasBrokenOff = ending === 'disconnected';
    deps.snapshots.set(snapshotOf(call));
    dropLine(call);
    giveBack(call);
    call.telemetry.finish({
      outcome: ending === 'hung-up' ? 'hung_up' : ending,
      failure,
      via,
      turnCount: call.turns.length,
      toolCount: call.toolCalls.length,
      reconnectCount: call.redials,
    });
    const record = recordOf(call, { endedAtMs: clock.now(), ending });
    settle(call, failure);
    reportOutcome('voice-call', desktop.noteVoiceCall({ callId, isLive: false }));
    if (!line) return;
    const outcome = await line.end(record);
    if (outcome.kind !== 'refused' || scope.aborted) return;
    captureError(outcome.error, { area: 'voice-call' });
    if (current !== null) return;
    current = call;
    settle(call, { kind: 'unknown_failure', detail: errorMessage(outcome.error) });
  };

  const start = async (target: CallTarget, handoff?: CallHandoff) => {
    const accountSlot = session.accountSlot.get();
    if (accountSlot === null) return;
    if (current && canHangUp(current)) {
      if (current.agentId === target.agentId) return;
      void end(current, { ending: 'hung-up' });
    }
    const call = newCall(target, accountSlot);
    current = call;
    if (handoff) {
      const frames = handoffSeedFrames({ brief: briefOf(handoff), openAsk: '', atMs: clock.now() });
      call.outbox.deliver({ frames, ask: null });
    }
    publish(call);
    const isCurrent = watchOf(call);
    const opened = await dial(call, { isAgentFirst: handoff !== undefined, isRedial: false });
    if (!isCurrent()) return;
    if (opened.kind === 'opened') return adopt(call, opened.line);
    await end(call, { ending: 'failed', failure: opened.failure });
  };

  const newCall = (target: CallTarget, accountSlot: string): VoiceCall => {
    const callId = `call-${crypto.randomUUID()}`;
    const dialOf = chooseVoiceHarness({
      target,
      environment: desktop.initialEnvironment,
      hasOverheard: experiments.isGateOn(OVERHEARD_GATE),
    });
    const outbox = new CallOutbox(clock, WIRE);
    const stopFollowing = deps.followTranscript(target.agentId, target.thread.sessionId);
    const release = floor.take('call', () => void end(call, { ending: 'hung-up' }));
    const call: VoiceCall = {
      callId,
      agentId: target.agentId,
      agentName: target.agentName,
      phase: 'connecting',
      connectedAtMs: null,
      isMuted: false,
      hasMicrophone: true,
      activity: 'quiet',
      fault: null,
      failure: null,
      hasBrokenOff: false,
      turns: [],
      conversationId: null,
      target,
      accountSlot,
      scope: session.accountScope(),
      startedAtMs: clock.now(),
      harness: createCallHarness({ desktop, dial: dialOf, target, callId }),
      outbox,
      telemetry: createCallTelemetry({ reports, clock, callId, accountSlot }),
      releaseFloor() {
        stopFollowing();
        release?.();
      },
      voice: target.voice,
      devices: null,
      callerItems: VoiceCallTranscriptPlacement.NO_ITEMS,
      timesCallerSpoke: 0,
      toolCalls: [],
      nudges: [],
      plan: null,
      line: null,
      journal: null,
      generation: 0,
      attempts: 0,
      redials: 0,
      silentPathRedials: 0,
      liveSinceMs: 0,
      wait: null,
      dialling: null,
      spokeThisResponse: false,
      owesReceipt: false,
      owesNews: false,
      newsIgnoreTurnId: null,
      offeredTransfers: new Map(),
      seeds: new SeededNudgeQueue(),
      written: new TextForwardBatcher({
        schedule: clock.schedule,
        now: clock.now,
        forward: (turn) => outbox.forwardWrittenTurn(turn),
      }),
      forwardedEntryIds: new Set(),
      writtenTexts: [],
    };
    return call;
  };

  return {
    startVoiceCall: start,
    async endVoiceCall(via = 'button') {
      if (current) await end(current, { ending: 'hung-up', via });
    },
    setMuted(isMuted) {
      if (!current || !canHangUp(current)) return;
      current.isMuted = isMuted;
      current.line?.setMuted(isMuted);
      publish(current);
    },
    dismiss() {
      if (current?.phase === 'failed') settle(current, null);
    },
    onVoiceCallNudge({ agentId, callId, ...news }) {
      const call = current;
      if (!call || !canHangUp(call) || call.agentId !== agentId || call.callId !== callId) return;
      takeNews(call, news, clock.now());
      publish(call);
      flushSeeds(call);
    },
    forwardWrittenEntry(agentId, sessionId, entry) {
      const call = current;
      if (!call || !canHangUp(call)) return;
      const { thread } = call.target;
      if (agentId !== call.agentId || sessionId !== thread.sessionId) return;
      const viewer = { authId: deps.readViewer().authId, isOwner: thread.kind === 'owner' };
      const text = VoiceCallTurnText.textOf(entry, viewer);
      if (text === null || call.forwardedEntryIds.has(entry.id)) return;
      call.forwardedEntryIds.add(entry.id);
      call.writtenTexts.push(text);
      call.written.add(forwardedOf(entry, text));
    },
    noteVoiceChanged() {
      const target = current && canHangUp(current) ? callees.callee(current.agentId) : null;
      if (!current || !target || structuralEquals(target.voice, current.voice)) return;
      current.voice = target.voice;
      current.line?.configure(target.voice);
    },
    leave() {
      const call = current;
      if (!call) return;
      const wasUnderway = canHangUp(call);
      dropLine(call);
      if (wasUnderway) {
        giveBack(call);
        const { length: turnCount } = call.turns;
        call.telemetry.finish({
          outcome: 'reset',
          failure: null,
          turnCount,
          toolCount: call.toolCalls.length,
          reconnectCount: call.redials,
        });
        reportOutcome('voice-call', desktop.noteVoiceCall({ callId: call.callId, isLive: false }));
        call.journal?.leave(recordOf(call, { endedAtMs: clock.now(), ending: 'disconnected' }));
      }
      settle(call, null);
    },
  };
}
