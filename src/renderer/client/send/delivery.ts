import type { Clock } from '../../../foundation/clock.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import { captureError } from '../../platform/errorReports.ts';
import { logicalNonceOf, nextNonceOf } from '../transcript/nonces.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { wasNeverSent } from '../transport/failures.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { SendRecord } from './sendRecord.ts';

/** Why a prompt is still here: there is no way out yet, it goes out again, or that has failed too often. */
export type Postponement = 'queued' | 'pending' | 'undelivered';

export interface DeliveryDeps {
  source: CoordinatorSource;
  clock: Clock;
  accountSlot(): string | null;
  /** What is to go out, oldest first. */
  pending(): readonly SendRecord[];
  /** The prompt goes on under another nonce. */
  replace(record: SendRecord): Promise<void>;
  noteAccepted(record: SendRecord, isInTranscript: boolean): void;
  notePostponed(record: SendRecord, why: Postponement): void;
  noteRefused(record: SendRecord, error: ClientError): void;
}

/** Brings prompts to their Bots: for each Bot one after the other, and none twice. */
export interface Delivery {
  deliverAll(): void;
  deliver(agentId: string): void;
  /** An earlier page may have sent it. */
  noteRestored(record: SendRecord): void;
  noteEchoed(record: SendRecord): void;
  reset(): void;
  dispose(): void;
}

/** What this page knows of a prompt beside its record. */
interface Progress {
  /** It has left the page. From then on the box is asked before it goes out again. */
  mayHaveArrived: boolean;
  isAccepted: boolean;
  failures: number;
}

type Step = 'go-on' | Postponement;

/** From then on the user is told. */
const QUIET_FAILURES = 4;

export function createDelivery(deps: DeliveryDeps): Delivery {
  const { source, clock } = deps;
  const policy = createRetryPolicy({
    name: 'send-journal-retry',
    mode: 'until-signal',
    initialDelayMs: 1_000,
    maxDelayMs: 30_000,
    jitter: 'equal',
    clock,
  });
  const waits = new Map<string, RetryWait>();
  let progress = new Map<string, Progress>();
  /** The Bots that somebody is busy with. A new account begins with a new set, so nobody late ends its work. */
  let busy = new Set<string>();
  let isConnected = false;

  const progressOf = ({ nonce }: SendRecord): Progress => {
    const logical = logicalNonceOf(nonce);
    const known = progress.get(logical) ?? { mayHaveArrived: false, isAccepted: false, failures: 0 };
    progress.set(logical, known);
    return known;
  };

  const accept = (record: SendRecord, known: Progress, isInTranscript: boolean) => {
    known.isAccepted = true;
    deps.noteAccepted(record, isInTranscript);
  };
  const postpone = (record: SendRecord, known: Progress): Step => {
    const { agentId } = record.input;
    known.failures++;
    const wait = policy.schedule(known.failures);
    waits.set(agentId, wait);
    wait.elapsed.then(
      () => deliver(agentId),
      () => {},
    );
    return known.failures > QUIET_FAILURES ? 'undelivered' : 'pending';
  };

  /** Whether the box has the prompt from an earlier attempt. */
  const ask = async ({ nonce, input, createdAtMs }: SendRecord) => {
    const { agentId, sessionId } = input;
    const accountSlot = deps.accountSlot();
    const send = { accountSlot, clientNonce: nonce, agentId, firstSentAtMs: createdAtMs };
    try {
      return await source.promptAcceptanceStatus({ ...send, ...(sessionId && { sessionId }) });
    } catch (error) {
      // Who can't tell one send from another hasn't kept this one.
      if (error instanceof ClientError && error.failure.code === failureCodes.unavailable)
        return { outcome: 'not-found' } as const;
      throw error;
    }
  };
  const send = async ({ nonce, input, createdAtMs }: SendRecord) => {
    const { agentId, prompt, sessionId } = input;
    const expectedAccountSlot = deps.accountSlot();
    await source.sendPrompt(
      {
        agentId,
        prompt,
        clientNonce: nonce,
        directAddressedAcceptance: true,
        source: 'chat',
        composedAtMs: createdAtMs,
        ...(sessionId && { sessionId }),
      },
      expectedAccountSlot === null ? {} : { expectedAccountSlot },
    );
  };

  const attempt = async (record: SendRecord): Promise<Step> => {
    const known = progressOf(record);
    const own = progress;
    const isOver = () => own !== progress || known.isAccepted;
    const hadLeft = known.mayHaveArrived;
    try {
      if (hadLeft) {
        const answer = await ask(record);
        if (isOver()) return 'go-on';
        if (answer.outcome === 'unknown-durability') return postpone(record, known);
        if (answer.outcome === 'found' && answer.record.status === 'rejected') {
          // Under this nonce it would be refused for ever.
          known.mayHaveArrived = false;
          await deps.replace({ ...record, nonce: nextNonceOf(record.nonce) });
          return 'go-on';
        }
        if (answer.outcome === 'found') {
          accept(record, known, answer.record.echoEntryId !== null);
          return 'go-on';
        }
      }
      known.mayHaveArrived = true;
      await send(record);
      if (!isOver()) accept(record, known, false);
      return 'go-on';
    } catch (error) {
      if (isOver()) return 'go-on';
      if (!(error instanceof ClientError)) throw error;
      return afterFailure(record, { known, hadLeft, error });
    }
  };
  const afterFailure = (
    record: SendRecord,
    { known, hadLeft, error }: { known: Progress; hadLeft: boolean; error: ClientError },
  ): Step => {
    if (wasNeverSent(error)) {
      known.mayHaveArrived = hadLeft;
      return 'go-on';
    }
    switch (error.failure.code) {
      case failureCodes.transport:
      case failureCodes.malformedReply:
      case failureCodes.writeFailed:
        return postpone(record, known);
      case failureCodes.accountChanged:
        // This page will follow in a moment, and the prompt stays with its account.
        return 'queued';
      default:
        known.mayHaveArrived = false;
        deps.noteRefused(record, error);
        return 'go-on';
    }
  };

  const deliverInOrder = async (agentId: string, own: Set<string>) => {
    const queue = () =>
      deps.pending().filter((record) => record.input.agentId === agentId && !progressOf(record).isAccepted);
    try {
      for (;;) {
        const [record] = queue();
        if (!record) return;
        const step = isConnected ? await attempt(record) : 'queued';
        if (own !== busy) return;
        if (step === 'go-on') continue;
        // The others wait behind it: what was written first arrives first.
        for (const waiting of queue()) deps.notePostponed(waiting, waiting === record ? step : 'queued');
        return;
      }
    } finally {
      own.delete(agentId);
    }
  };
  function deliver(agentId: string) {
    if (busy.has(agentId)) return;
    waits.get(agentId)?.dispose();
    waits.delete(agentId);
    busy.add(agentId);
    deliverInOrder(agentId, busy).catch((error: unknown) => captureError(error, { area: 'send-journal' }));
  }
  const deliverAll = () => {
    for (const agentId of new Set(deps.pending().map(({ input }) => input.agentId))) deliver(agentId);
  };

  const transport = source.subscribeTransportState((state) => {
    isConnected = state === 'connected';
    if (isConnected) deliverAll();
  });
  const reset = () => {
    for (const wait of waits.values()) wait.dispose();
    waits.clear();
    progress = new Map();
    busy = new Set();
  };

  return {
    deliverAll,
    deliver,
    noteRestored(record) {
      progressOf(record).mayHaveArrived = true;
    },
    noteEchoed(record) {
      progressOf(record).isAccepted = true;
      progress.delete(logicalNonceOf(record.nonce));
    },
    reset,
    dispose() {
      transport.dispose();
      reset();
    },
  };
}
