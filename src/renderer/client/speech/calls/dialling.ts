import type { Clock } from '../../../../foundation/clock.ts';
import type { Cell } from '../../../../foundation/resources/cell.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { Callees } from './callees.ts';
import { courseOf, isOnTheLine, takeStep, type VoiceCall } from './callState.ts';
import { VoiceCallCloseRules } from './recoverableClose.ts';
import { type OpenedLine, openLine, type OpenLineOptions } from './line/openLine.ts';
import { playTone } from './line/playTone.ts';
import type { CallDevices } from './line/voiceLine.ts';
import { noteCallEvent } from './turns.ts';

export interface DiallingDeps {
  desktop: Pick<DesktopClient, 'mintVoiceCallCredential'>;
  clock: Clock;
  callees: Pick<Callees, 'transferTargets'>;
  devices: Cell<CallDevices | null>;
  readViewer(): { name: string | null };
  readInputDeviceId(): string | null;
}

/** Gets a call its lines, one at a time. Null means that the answer came too late: the line had been given up. */
export interface Dialling {
  connect(call: VoiceCall, of: { isAgentFirst: boolean }): Promise<OpenedLine | null>;
  /** Dials until there is another line for the same conversation, or no hope of one. */
  reconnect(call: VoiceCall, of: { isSilentPath: boolean }): Promise<OpenedLine | null>;
  /** Gives the line up, open or not. Whatever it still says is too late. */
  drop(call: VoiceCall): void;
}

const MAX_ATTEMPTS = 5;
const REDIAL_TIMEOUT_MS = 10_000;

export function createDialling(
  deps: DiallingDeps & {
    /** Views and record follow the call. */
    publish(call: VoiceCall): void;
    handlersOf(call: VoiceCall, lineSignal: AbortSignal): OpenLineOptions['handlers'];
  },
): Dialling {
  const { desktop, clock, callees, devices, publish } = deps;
  const waits = createRetryPolicy({
    name: 'voice-call-redial',
    initialDelayMs: 1_000,
    maxDelayMs: 8_000,
    maxAttempts: MAX_ATTEMPTS,
    clock,
  });
  const deadline = createDeadlinePolicy({
    name: 'voice-call-redial-deadline',
    timeoutMs: REDIAL_TIMEOUT_MS,
    clock,
  });

  const dial = (call: VoiceCall, signal: AbortSignal, isAgentFirst: boolean) => {
    const { target, harness } = call;
    const course = courseOf(call.state);
    return openLine({
      clock,
      mint: () => desktop.mintVoiceCallCredential({ accountSlot: call.accountSlot }),
      plan: () =>
        course?.plan ??
        harness.plan({
          userName: deps.readViewer().name,
          hasSpeedSetting: target.offersVoiceSettings,
          bots: callees.transferTargets(target.agentId).map(({ name }) => name),
        }),
      voice: call.voice,
      isAgentFirst,
      isMuted: call.isMuted,
      reconnect: course && { conversationId: call.conversationId },
      dropWhenPingsStop: VoiceCallCloseRules.watchesForSilence(course?.redials.ofSilentPath ?? 0),
      inputDeviceId: deps.readInputDeviceId(),
      signal,
      onAudioOpen(opened) {
        if (signal.aborted) return;
        call.hasMicrophone = opened.microphone !== null;
        devices.set(opened);
        publish(call);
      },
      handlers: deps.handlersOf(call, signal),
    });
  };

  const drop = (call: VoiceCall) => {
    if (isOnTheLine(call.state)) call.state.lineScope.abort();
    call.outbox.detach();
    devices.set(null);
  };

  /** Makes one attempt. Null when another may do better. */
  const redial = async (call: VoiceCall, signal: AbortSignal, attemptsBefore: number) => {
    try {
      if (attemptsBefore > 0) await waits.schedule(attemptsBefore, signal).elapsed;
      const opened = await deadline.run(() => dial(call, signal, true));
      const isFinal = opened.kind === 'opened' || opened.failure.kind === 'usage_limit';
      return isFinal && !signal.aborted ? opened : null;
    } catch {
      return null;
    }
  };

  return {
    drop,
    async connect(call, { isAgentFirst }) {
      if (call.state.phase !== 'connecting') return null;
      const { signal } = call.state.lineScope;
      const opened = await dial(call, signal, isAgentFirst);
      return signal.aborted ? null : opened;
    },
    async reconnect(call, { isSilentPath }) {
      if (call.state.phase === 'live') playTone('reconnecting');
      for (let isSilent = isSilentPath; ; isSilent = false) {
        drop(call);
        takeStep(call, { type: 'line-lost', isSilentPath: isSilent, atMs: clock.monotonicNow() });
        if (call.state.phase !== 'reconnecting') return null;
        noteCallEvent(call, 'agent-speech-stopped', clock.now());
        publish(call);
        const { lineScope, course } = call.state;
        const { sinceLastingLine } = course.redials;
        if (sinceLastingLine >= MAX_ATTEMPTS)
          return { kind: 'failed', failure: { kind: 'realtime_connection_failed' } };
        takeStep(call, { type: 'redialled' });
        const opened = await redial(call, lineScope.signal, sinceLastingLine);
        if (opened || lineScope.signal.aborted) return opened;
      }
    },
  };
}
