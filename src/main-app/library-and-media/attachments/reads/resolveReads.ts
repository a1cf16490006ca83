import { createByteBudgetLru } from '../../../../foundation/byteBudgetLru.ts';
import { clamp } from '../../../../foundation/clamp.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { createTaskBoundaryPolicy } from '../../../../foundation/timing/taskBoundary.ts';
import {
  type OrvoBotAttachmentRead,
  OrvoBotAttachmentReadOutcome as Outcome,
} from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { isFetchable } from '../presignedUrls.ts';
import type { ReadTarget } from './storePaths.ts';

const STALE_MARGIN_MS = 60_000;
const SHORTEST_LIFE_MS = 30_000;
const LONGEST_LIFE_MS = 10 * 60_000;
const NOT_THERE_MS = 60_000;
/** Long enough for all files of a screen. The store exists from the first file on, which a Bot may send at any time. */
const NO_STORAGE_MS = 1000;
const KEPT_ENTRIES = 2000;

export interface StoreUrl {
  url: string;
  staleAt: number;
  sizeBytes: number;
  etag: string;
}

export interface ResolverDeps {
  resolveReads(request: { agentId: string; paths: string[] }): Promise<{ reads: OrvoBotAttachmentRead[] }>;
  clock: Clock;
  allowInsecureUrls: boolean;
  reportFailure(leg: string, error: unknown): void;
}

/** Turns paths into presigned addresses, for one account. All that are asked for in one task share a call. */
export interface ReadResolver {
  /** Null when the store has no address for it now. Fails when the backend can't be asked. */
  resolve(target: ReadTarget): Promise<StoreUrl | null>;
  wasInStore(key: string): boolean;
  /** The next read asks the backend again. */
  forget(key: string): void;
}

export function createReadResolver(deps: ResolverDeps): ReadResolver {
  const { clock, resolveReads } = deps;
  const boundary = createTaskBoundaryPolicy({ name: 'store-attachment-resolve', clock });
  const bounded = <Value>() => createByteBudgetLru<Value>(KEPT_ENTRIES, () => 1);
  const [urls, seen, missingUntil] = [bounded<StoreUrl>(), bounded<true>(), bounded<number>()];
  const inFlight = new Map<string, Promise<StoreUrl | null>>();
  /** By agent: the paths of the call that is about to go out, and its answer. */
  const batches = new Map<string, { paths: string[]; answer: Promise<Map<string, StoreUrl | null>> }>();
  let skipUntil = 0;

  const apply = (read: OrvoBotAttachmentRead, nowMs: number) => {
    const parsed = parseAttachmentRead(read, nowMs, deps);
    if (parsed.kind === 'store') {
      urls.set(read.path, parsed.url);
      seen.set(read.path, true);
      return parsed.url;
    }
    if (parsed.kind === 'no-storage') skipUntil = nowMs + NO_STORAGE_MS;
    else if (parsed.kind !== 'unknown') missingUntil.set(read.path, nowMs + NOT_THERE_MS);
    return null;
  };
  const flush = async (agentId: string, paths: string[]) => {
    await boundary.settled();
    batches.delete(agentId);
    const { reads } = await resolveReads({ agentId, paths });
    const nowMs = clock.now();
    return new Map(reads.map((read) => [read.path, apply(read, nowMs)]));
  };
  const ask = async ({ key, agentDir }: ReadTarget) => {
    const paths: string[] = [];
    const batch = batches.get(agentDir) ?? { paths, answer: flush(agentDir, paths) };
    batches.set(agentDir, batch);
    batch.paths.push(key);
    try {
      return (await batch.answer).get(key) ?? null;
    } finally {
      inFlight.delete(key);
    }
  };

  return {
    async resolve(target) {
      const [{ key }, nowMs] = [target, clock.now()];
      if (nowMs < (missingUntil.get(key) ?? 0)) return null;
      const cached = urls.get(key);
      if (cached && cached.staleAt > nowMs) return cached;
      if (nowMs < skipUntil) return null;
      const answer = inFlight.get(key) ?? ask(target);
      inFlight.set(key, answer);
      return answer;
    },
    wasInStore: (key) => seen.get(key) === true,
    forget(key) {
      urls.drop(key);
      missingUntil.drop(key);
      // A file that had an address, or has just been stored, proves that there is a store.
      skipUntil = 0;
    },
  };
}

type ParsedRead =
  { kind: 'store'; url: StoreUrl } | { kind: 'store-unusable' | 'not-in-store' | 'no-storage' | 'unknown' };

function parseAttachmentRead(read: OrvoBotAttachmentRead, nowMs: number, deps: ResolverDeps): ParsedRead {
  if (read.outcome === Outcome.NOT_IN_STORE) return { kind: 'not-in-store' };
  if (read.outcome === Outcome.NO_STORAGE) return { kind: 'no-storage' };
  if (read.outcome !== Outcome.STORE) return { kind: 'unknown' };
  const { url, etag } = read;
  const [sizeBytes, expiresAtMs] = [Number(read.sizeBytes), Number(read.expiresAtMs)];
  const areNumbersSound =
    Number.isSafeInteger(sizeBytes) && sizeBytes >= 0 && Number.isSafeInteger(expiresAtMs);
  if (!isFetchable(url, deps) || !areNumbersSound || etag === '') return { kind: 'store-unusable' };
  const lifeMs = clamp(expiresAtMs - nowMs - STALE_MARGIN_MS, SHORTEST_LIFE_MS, LONGEST_LIFE_MS);
  return { kind: 'store', url: { url, staleAt: nowMs + lifeMs, sizeBytes, etag } };
}
