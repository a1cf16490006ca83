import type { Clock } from '../../../../foundation/clock.ts';
import type { NudgeWire } from '../../../../foundation/voice-call/itemSeeding.ts';
import { SeededNudgeQueue } from '../../../../foundation/voice-call/nudgeQueue.ts';
import type { ClientSession } from '../../clientModule.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import type { CallTarget } from './callees.ts';
import { chooseVoiceHarness, createCallHarness, type HarnessDesktop } from './callHarness.ts';
import { CallOutbox } from './callOutbox.ts';
import type { VoiceCall } from './callState.ts';
import { newTalk } from './callTalk.ts';
import { createCallTelemetry } from './callTelemetry.ts';
import { createWrittenTurns } from './writtenTurns.ts';

export interface NewCallDeps {
  desktop: HarnessDesktop;
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
  session: ClientSession;
  experiments: { isGateOn(gate: string): boolean };
  floor: VoiceFloor;
  /** Keeps a conversation up to date, so that what is written there reaches the call. */
  followTranscript(agentId: string, sessionId: string): () => void;
}

const WIRE: NudgeWire = 'async-update';
const OVERHEARD_GATE = 'tamb_voice_call_overheard';

/** A call that is about to be dialled. `onFloorTaken`: somebody else speaks or listens now. */
export function newCall(
  deps: NewCallDeps,
  of: { target: CallTarget; accountSlot: string; onFloorTaken(call: VoiceCall): void },
): VoiceCall {
  const { desktop, reports, clock, session, experiments, floor } = deps;
  const { target, accountSlot } = of;
  const callId = `call-${crypto.randomUUID()}`;
  const dial = chooseVoiceHarness({
    target,
    environment: desktop.initialEnvironment,
    hasOverheard: experiments.isGateOn(OVERHEARD_GATE),
  });
  const telemetry = createCallTelemetry({ reports, clock, callId, accountSlot });
  const outbox = new CallOutbox(clock, WIRE, telemetry.delivery);
  const stopFollowing = deps.followTranscript(target.agentId, target.thread.sessionId);
  const release = floor.take('call', () => of.onFloorTaken(call));
  const call: VoiceCall = {
    callId,
    target,
    accountSlot,
    scope: session.accountScope(),
    harness: createCallHarness({ desktop, dial, target, callId, accountSlot }),
    outbox,
    telemetry,
    seeds: new SeededNudgeQueue(),
    written: createWrittenTurns({ clock, forward: (turn) => outbox.forwardWrittenTurn(turn) }),
    releaseFloor() {
      stopFollowing();
      release?.();
    },
    state: { phase: 'connecting', lineScope: new AbortController() },
    voice: target.voice,
    isMuted: false,
    hasMicrophone: true,
    conversationId: null,
    toolCalls: [],
    fault: null,
    offeredTransfers: new Map(),
    ...newTalk(),
  };
  return call;
}
