import type { Clock } from '../../../foundation/clock.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

/** A user who presses again this soon after a press that failed wants the same run. */
const SAME_WISH_MS = 120_000;

/**
 * Runs the user's skills. A run is a prompt to its Bot, and the box takes each prompt once, by its nonce. So when an
 * answer is lost, the box is asked what became of the nonce, and the next press sends it again.
 */
export function createSkillRuns({ source, clock }: { source: ModuleDeps['source']; clock: Clock }) {
  const unanswered = new Map<string, { clientNonce: string; firstSentAtMs: number }>();

  return async function runNow(id: string, workflowId: string): Promise<void> {
    const key = `${id}/${workflowId}`;
    const nowMs = clock.now();
    const last = unanswered.get(key);
    const sent =
      last && nowMs - last.firstSentAtMs < SAME_WISH_MS
        ? last
        : { clientNonce: crypto.randomUUID(), firstSentAtMs: nowMs };
    unanswered.set(key, sent);
    await withLostWriteCheck(
      source
        .runAgentWorkflowNow({ id, workflowId, clientNonce: sent.clientNonce })
        .then(() => ({ isTaken: true })),
      async () => {
        const status = await source.promptAcceptanceStatus({ agentId: id, ...sent });
        const isRejected = status.outcome === 'found' && status.record?.status === 'rejected';
        // The box would reject this nonce for ever.
        if (isRejected) unanswered.delete(key);
        return { isTaken: status.outcome === 'found' && !isRejected };
      },
      ({ isTaken }) => isTaken,
    );
    unanswered.delete(key);
  };
}
