import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { PageEvents } from '../../../../contracts/coordinator/pageEvents.ts';
import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import { parentOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import type { Cell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import { handoffSeedFrames } from '../../../../foundation/voice-call/handoffSeeds.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import type { CallFailure, CloseCause, CloseRecord } from './callFailure.ts';
import { type Callees, type CallTarget } from './callees.ts';
import type { CallJournal } from './callJournal.ts';
import { type CallSnapshot, snapshotOf } from './callSnapshot.ts';
import { courseOf, isOnTheLine, lineOf, recordOf, takeStep, type VoiceCall } from './callState.ts';
import type { CallOutcome } from './callTelemetry.ts';
import { VoiceCallCloseRules } from './recoverableClose.ts';
import { createDialling, type DiallingDeps } from './dialling.ts';
import type { OpenedLine, OpenLineOptions } from './line/openLine.ts';
import type { SpeechAsk } from './line/responseScheduler.ts';
import { newCall, type NewCallDeps } from './newCall.ts';
import { openTaskOf, takeNews } from './news.ts';
import { handleVoiceCallToolCall, type ToolDeps } from './toolCalls.ts';
import { briefOf, type CallHandoff } from './transfer.ts';
import { noteCallEvent, placeTranscriptTurn } from './turns.ts';

export interface VoiceCallStoreDeps extends NewCallDeps, DiallingDeps {
  desktop: NewCallDeps['desktop'] & DiallingDeps['desktop'] & Pick<DesktopClient, 'noteVoiceCall'>;
  source: Pick<CoordinatorSource, 'setVoiceCallPresence'>;
  callees: Callees;
  journal: CallJournal;
  snapshots: Cell<CallSnapshot | null>;
  readViewer(): { authId: string | null; name: string | null };
  /** The caller is with another Bot now. */
  moved(fromAgentId: string, toAgentId: string): void;
}

export interface VoiceCallStore {
  startVoiceCall(target: CallTarget, handoff?: CallHandoff): Promise<void>;
  endVoiceCall(via?: 'button' | 'window_closed'): Promise<void>;
  setMuted(isMuted: boolean): void;
  /** Puts away a call that has failed. */
  dismiss(): void;
  onVoiceCallNudge(news: PageEvents['voice-call-nudge']): void;
  forwardWrittenEntry(agentId: string, sessionId: string, entry: TranscriptEntry): void;
  /** The user has given the Bot another voice. */
  noteVoiceChanged(): void;
  /** Ends the call when the page leaves its account. */
  leave(): void;
}

interface Ending {
  outcome: CallOutcome;
  failure?: CallFailure | null;
  cause?: CloseCause | undefined;
  via?: 'button' | 'agent' | 'window_closed';
}

const endingInRecord: Record<CallOutcome, NonNullable<VoiceCallRecord['ending']>> = {
  hung_up: 'hung-up',
  failed: 'failed',
  disconnected: 'disconnected',
  reset: 'disconnected',
};

/** What became of the record of a call, as reports call it. */
const SETTLEMENTS = { landed: 'delivered', kept: 'unreachable', refused: 'refused' } as const;

const NEWS_GATHER_MS = 250;
const RECORD_PAUSE_MS = 1_000;
/** Otherwise caller and model would wait for each other. */
const GO_ON: SpeechAsk = {
  deliversNudgeId: null,
  instructions: 'The line broke while you spoke. Go on where they lost you.',
  isAResult: false,
};
const RESUMPTION_GATE = 'tamb_voice_resumption';

/** The one call of a window, from its start to its end. `callState.ts` has its phases, and `dialling.ts` gets its lines. */
export function createVoiceCallStore(deps: VoiceCallStoreDeps): VoiceCallStore {
  const { desktop, source, clock, session, experiments, callees, journal } = deps;
  /** A failed call stays here until it is dismissed. */
  let current: VoiceCall | null = null;
  const ongoing = () => (current && isOnTheLine(current.state) ? current : null);

  const recordPause = createDelayPolicy({
    name: 'voice-call-record-pause',
    delayMs: RECORD_PAUSE_MS,
    clock,
  });
  const recordsDue = new Set<VoiceCall>();
  const keepRecord = (call: VoiceCall) => {
    if (recordsDue.has(call)) return;
    recordsDue.add(call);
    recordPause.arm(() => {
      recordsDue.delete(call);
      const course = isOnTheLine(call.state) && courseOf(call.state);
      if (course) course.journal.put(recordOf(call, course));
    });
  };
  const publish = (call: VoiceCall) => {
    if (call !== current) return;
    deps.snapshots.set(snapshotOf(call));
    if (courseOf(call.state)) keepRecord(call);
  };

  const flushSeeds = createDebouncePolicy({
    name: 'voice-call-news',
    delayMs: NEWS_GATHER_MS,
    clock,
  }).wrap((call: VoiceCall) => {
    // Without a line, the news waits, and more may join it.
    if (!lineOf(call)) return;
    for (const { nudgeId, seed } of call.seeds.drainBatches(clock.now())) call.outbox.tell(nudgeId, seed);
  });

  const toolDeps: ToolDeps = {
    now: clock.now,
    publish,
    isUnderway: ({ state }) => isOnTheLine(state),
    flushSeeds,
    transferTargets: ({ target }) => callees.transferTargets(target.agentId),
    async putThrough(call, { target, summary }) {
      const callee = callees.callee(target.agentId);
      if (!callee) throw new Error('The Bot can’t be called any more.');
      const { agentId, agentName } = call.target;
      const opening = start(callee, { fromAgentName: agentName, summary, openTask: openTaskOf(call) });
      deps.moved(agentId, callee.agentId);
      await opening;
    },
    hangUp: (call) => end(call, { outcome: 'hung_up', via: 'agent' }),
  };

  const handlersOf = (call: VoiceCall, lineSignal: AbortSignal): OpenLineOptions['handlers'] => {
    const whileCurrent =
      <Args extends unknown[]>(run: (...args: Args) => void) =>
      (...args: Args) => {
        if (!lineSignal.aborted) run(...args);
      };
    return {
      onCallEvent: whileCurrent((event) => {
        if (event === 'caller-speech-stopped') call.telemetry.userSpoke();
        noteCallEvent(call, event, clock.now());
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
      onReached: call.telemetry.reached,
      onClosed: whileCurrent((record) => onVoiceCallClosed(call, record)),
    };
  };
  const dialling = createDialling({ ...deps, publish, handlersOf });

  /** The call goes on with this line, or ends for want of one. */
  const goOn = async (call: VoiceCall, opened: OpenedLine | null) => {
    if (!opened || !isOnTheLine(call.state)) return;
    if (opened.kind === 'failed') {
      const { failure, cause } = opened;
      return end(call, { outcome: 'failed', failure, cause });
    }
    const { line, plan } = opened;
    const { callId, target, accountSlot } = call;
    const before = courseOf(call.state);
    const course = before ?? {
      connectedAtMs: clock.now(),
      plan,
      journal: journal.open(accountSlot, callId),
      redials: { ofCall: 0, sinceLastingLine: 0, ofSilentPath: 0 },
    };
    line.setMuted(call.isMuted);
    takeStep(call, { type: 'line-opened', line, course, atMs: clock.monotonicNow() });
    reportOutcome('voice-call', desktop.noteVoiceCall({ callId, isLive: true }));
    if (!before) {
      call.telemetry.connected(call.conversationId);
      course.journal.put(recordOf(call, course));
      const { agentId, thread } = target;
      const presence = { agentId, sessionId: thread.sessionId, callId, isLive: true };
      reportOutcome('voice-call', source.setVoiceCallPresence(presence));
    }
    publish(call);
    call.outbox.attach(line);
    flushSeeds(call);
  };

  const onVoiceCallClosed = (call: VoiceCall, record: CloseRecord) => {
    const { phase } = call.state;
    if (experiments.isGateOn(RESUMPTION_GATE) && VoiceCallCloseRules.closeIsRecoverable(record, phase)) {
      if (record.brokeAnswer) call.outbox.deliver({ frames: [], ask: { ...GO_ON } });
      const isSilentPath = VoiceCallCloseRules.isSilentPathDrop(record);
      const redialled = dialling.reconnect(call, { isSilentPath }).then((opened) => goOn(call, opened));
      return reportOutcome('voice-call', redialled);
    }
    const hasBegun = phase !== 'connecting';
    const failure = record.failure ?? (hasBegun ? null : ({ kind: 'realtime_connection_failed' } as const));
    void end(call, { outcome: failure ? 'failed' : 'disconnected', failure });
  };

  /** Releases everything that the call held, and gives what is left to store of it. */
  const close = (call: VoiceCall, { outcome, failure = null, cause, via }: Ending) => {
    const course = courseOf(call.state);
    dialling.drop(call);
    takeStep(call, { type: 'ended', hasBrokenOff: outcome === 'disconnected' });
    deps.snapshots.set(snapshotOf(call));
    call.written.dispose();
    call.outbox.close();
    call.releaseFloor();
    call.telemetry.finish({
      outcome,
      failure,
      cause,
      via,
      turnCount: call.turns.length,
      toolCount: call.toolCalls.length,
      reconnectCount: course?.redials.ofCall ?? 0,
    });
    reportOutcome('voice-call', desktop.noteVoiceCall({ callId: call.callId, isLive: false }));
    if (!course) return null;
    const ended = { endedAtMs: clock.now(), ending: endingInRecord[outcome] };
    return { journal: course.journal, record: recordOf(call, course, ended) };
  };
  const settle = (call: VoiceCall, failure: CallFailure | null) => {
    if (call !== current) return;
    if (failure) takeStep(call, { type: 'failed', failure });
    else current = null;
    deps.snapshots.set(current && snapshotOf(current));
  };

  const end = async (call: VoiceCall, ending: Ending) => {
    if (!isOnTheLine(call.state)) return;
    const left = close(call, ending);
    settle(call, ending.failure ?? null);
    const stored = await left?.journal.end(left.record);
    if (!stored || call.scope.aborted) return;
    call.telemetry.delivery('ending', SETTLEMENTS[stored.kind]);
    if (stored.kind !== 'refused') return;
    captureError(stored.error, { area: 'voice-call' });
    if (current !== null) return;
    current = call;
    settle(call, { kind: 'unknown_failure', detail: errorMessage(stored.error) });
  };

  const start = async (target: CallTarget, handoff?: CallHandoff) => {
    const accountSlot = session.accountSlot.get();
    if (accountSlot === null) return;
    const before = ongoing();
    if (before?.target.agentId === target.agentId) return;
    if (before) void end(before, { outcome: 'hung_up' });
    const onFloorTaken = (taken: VoiceCall) => void end(taken, { outcome: 'hung_up' });
    const call = newCall(deps, { target, accountSlot, onFloorTaken });
    current = call;
    if (handoff) {
      const frames = handoffSeedFrames({ brief: briefOf(handoff), openAsk: '', atMs: clock.now() });
      call.outbox.deliver({ frames, ask: null });
    }
    publish(call);
    await goOn(call, await dialling.connect(call, { isAgentFirst: handoff !== undefined }));
  };

  return {
    startVoiceCall: start,
    async endVoiceCall(via = 'button') {
      if (current) await end(current, { outcome: 'hung_up', via });
    },
    setMuted(isMuted) {
      const call = ongoing();
      if (!call) return;
      call.isMuted = isMuted;
      lineOf(call)?.setMuted(isMuted);
      publish(call);
    },
    dismiss() {
      if (current?.state.phase === 'failed') settle(current, null);
    },
    onVoiceCallNudge({ agentId, callId, ...news }) {
      const call = ongoing();
      if (call?.target.agentId !== agentId || call.callId !== callId) return;
      takeNews(call, news, clock.now());
      publish(call);
      flushSeeds(call);
    },
    forwardWrittenEntry(agentId, sessionId, entry) {
      const call = ongoing();
      if (!call) return;
      const { agentId: calledId, thread } = call.target;
      // The Bot hears what is written in a thread as well: it belongs to the same conversation.
      if (agentId !== calledId || parentOfSession(sessionId) !== thread.sessionId) return;
      call.written.take(entry, { authId: deps.readViewer().authId, isOwner: thread.kind === 'owner' });
    },
    noteVoiceChanged() {
      const call = ongoing();
      const target = call && callees.callee(call.target.agentId);
      if (!target || structuralEquals(target.voice, call.voice)) return;
      call.voice = target.voice;
      lineOf(call)?.configure(target.voice);
    },
    leave() {
      const call = current;
      if (!call) return;
      if (isOnTheLine(call.state)) {
        const left = close(call, { outcome: 'reset' });
        left?.journal.leave(left.record);
      }
      settle(call, null);
    },
  };
}
