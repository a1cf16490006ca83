import { errorMessage } from '../../foundation/errors/errorText.ts';
import type { OrvoBotTranscriptEntry as EntryRow } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { AgentState } from './agentState.ts';
import { isDisabledRefusal } from './backendFailures.ts';
import type { TranscriptBackend } from './transcriptBackend.ts';

const RELIST_PARALLELISM = 4;

export type ResolveRowBodies = (
  of: Pick<AgentState, 'agentId' | 'sessionId' | 'generation'>,
  rows: readonly EntryRow[],
  signal: AbortSignal,
) => Promise<Map<bigint, Uint8Array>>;

/** Finds the bodies of rows, wherever the backend keeps them. Rows whose body can't be had now are left out. */
export function createRowBodies(deps: {
  backend: Pick<TranscriptBackend, 'list' | 'readBlobs'>;
  log(line: string): void;
}): ResolveRowBodies {
  const { backend, log } = deps;

  /** Lists each row alone. Rows that no longer exist are missing from the result. */
  const relist = async (
    { agentId, sessionId, generation }: Parameters<ResolveRowBodies>[0],
    seqs: readonly bigint[],
    signal: AbortSignal,
  ): Promise<EntryRow[]> => {
    const found: EntryRow[] = [];
    const failures: unknown[] = [];
    const queue = [...seqs];
    const work = async () => {
      for (let seq = queue.shift(); seq !== undefined && !signal.aborted; seq = queue.shift())
        try {
          const page = { agentId, sessionId, beforeSeq: seq + 1n, limit: 1 };
          const { entries } = await backend.list({ ...page, ...(generation && { generation }) }, signal);
          found.push(...entries.filter((row) => row.seq === seq));
        } catch (error) {
          failures.push(error);
        }
    };
    await Promise.all(Array.from({ length: Math.min(RELIST_PARALLELISM, seqs.length) }, work));
    const refusal = failures.find(isDisabledRefusal) ?? (signal.aborted ? failures[0] : undefined);
    if (refusal) throw refusal;
    if (failures.length > 0)
      log(
        `server transcript omitted-body re-list for ${agentId}: ${failures.length} of ${seqs.length} failed: ` +
          errorMessage(failures[0]),
      );
    return found;
  };

  return async (of, rows, signal) => {
    const omitted = rows.filter((row) => !row.body && !row.blobHash && row.bodyOmitted);
    const relisted =
      omitted.length > 0
        ? await relist(
            of,
            omitted.map((row) => row.seq),
            signal,
          )
        : [];
    const bodies = new Map<bigint, Uint8Array>();
    const hashes = new Map<bigint, string>();
    for (const { seq, body, blobHash, bodyOmitted } of [...rows, ...relisted])
      if (body) bodies.set(seq, body);
      else if (blobHash) hashes.set(seq, blobHash);
      // Nothing more will come for such a row, so nobody may wait for it.
      else if (!bodyOmitted) bodies.set(seq, new Uint8Array());
    if (hashes.size > 0) {
      const blobs = await backend.readBlobs([...new Set(hashes.values())], signal);
      for (const [seq, hash] of hashes) {
        const blob = blobs.get(hash);
        if (blob) bodies.set(seq, blob);
      }
    }
    return bodies;
  };
}
