import type { Clock } from '../../../../../foundation/clock.ts';
import { errorMessage } from '../../../../../foundation/errors/errorText.ts';
import { onAbort } from '../../../../../foundation/timing/abort.ts';
import { lineCloseCodes } from '../../../../../foundation/voice-call/realtimeWire.ts';
import type {
  VoiceCallMintOutcome,
  VoiceCallSessionPlan,
} from '../../../../../foundation/voice-call/sessionPlan.ts';
import type { CallFailure, CloseCause, CloseRecord } from '../callFailure.ts';
import { VoiceLine, type LineArguments, type LineHandlers } from './voiceLine.ts';

export type OpenedLine =
  | { kind: 'opened'; line: VoiceLine; plan: VoiceCallSessionPlan }
  | { kind: 'failed'; failure: CallFailure; cause?: CloseCause | undefined };

export interface OpenLineOptions extends Omit<LineArguments, 'credential' | 'plan' | 'handlers' | 'clock'> {
  clock: Clock;
  mint(): Promise<VoiceCallMintOutcome>;
  /** For a new call, asks the harness. For a call's next line, gives the plan that the call has. */
  plan(): Promise<VoiceCallSessionPlan> | VoiceCallSessionPlan;
  /** Closes the line, or gives up whatever it still waits for. */
  signal: AbortSignal;
  /** `onClosed` is only called for a line that has opened. */
  handlers: Omit<LineHandlers, 'onLive'>;
}

function mintFailure(
  minted: Extract<VoiceCallMintOutcome, { ok: false }>,
  of: { stage: 'start' | 'call'; readAtMs: number },
): CallFailure {
  const { detail } = minted;
  if (minted.offline) return { kind: 'offline' };
  if (minted.usageRefusal) return { kind: 'usage_limit', detail, refusal: minted.usageRefusal, ...of };
  if (minted.fault === 'not_configured') return { kind: 'realtime_not_configured' };
  return minted.fault === 'rejected' ? { kind: 'realtime_rejected' } : { kind: 'unknown_failure', detail };
}

const closeFailure = ({ failure, closeCode }: CloseRecord): CallFailure =>
  failure ?? {
    kind: closeCode === lineCloseCodes.refused ? 'realtime_rejected' : 'realtime_connection_failed',
  };

/** Gets a credential and the plan, and opens a line. Never throws. */
export async function openLine(options: OpenLineOptions): Promise<OpenedLine> {
  const { mint, plan, signal, handlers, clock, reconnect } = options;
  try {
    const planning = Promise.resolve(plan());
    // Usually both fail for the same reason, and only the credential's answer names it.
    planning.catch(() => {});
    const minted = await mint();
    if (!minted.ok) {
      const of = { stage: reconnect ? ('call' as const) : ('start' as const), readAtMs: clock.now() };
      return { kind: 'failed', failure: mintFailure(minted, of) };
    }
    const planned = await planning;
    if (signal.aborted) return { kind: 'failed', failure: { kind: 'realtime_connection_failed' } };
    const opening = Promise.withResolvers<CloseRecord | null>();
    let isLive = false;
    const line = new VoiceLine({
      ...options,
      credential: minted.credential,
      plan: planned,
      handlers: {
        ...handlers,
        onLive() {
          isLive = true;
          opening.resolve(null);
        },
        onClosed: (record) => (isLive ? handlers.onClosed(record) : opening.resolve(record)),
      },
    });
    onAbort(signal, () => line.close());
    const record = await opening.promise;
    return record
      ? { kind: 'failed', failure: closeFailure(record), cause: record.cause }
      : { kind: 'opened', line, plan: planned };
  } catch (error) {
    if (!navigator.onLine) return { kind: 'failed', failure: { kind: 'offline' } };
    return { kind: 'failed', failure: { kind: 'unknown_failure', detail: errorMessage(error) } };
  }
}
