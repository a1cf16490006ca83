import type { TokenizedCode, WorkerSupport } from './tokenizers/tokenizer.ts';

export type TokenizationMode = 'sync' | 'async' | 'worker';

/** Runs the task later; the returned function cancels it. */
export type Scheduler = (task: () => void) => () => void;

interface WorkerTokenization {
  kind: 'worker';
  debounceMs: number;
  /** Without it, code that the worker refuses is tokenized inline. */
  onRefusal?: 'plain';
}

export type Tokenization =
  | { kind: 'inline' }
  | { kind: 'inline-when-warm'; scheduleWarmup?: Scheduler | null; scheduleApply?: Scheduler }
  | WorkerTokenization;

export interface TokenizationSettings {
  tokenization?: Tokenization;
  /** This and the next option count only where `tokenization` is absent. */
  sync?: boolean;
  asyncDebounceMs?: number;
}

export interface HostSchedulers {
  scheduleWarmup?: Scheduler | undefined;
  scheduleApply?: Scheduler | undefined;
}

/** A session gathers updates while the worker is busy. Any further wait would show new words uncoloured. */
const ASYNC_DEBOUNCE_MS = 0;

export function mapTokenizationMode(
  mode: TokenizationMode | undefined,
  workerAllowed: boolean,
  { scheduleWarmup, scheduleApply }: HostSchedulers = {},
): TokenizationSettings {
  const debounceMs = workerAllowed ? ASYNC_DEBOUNCE_MS : 0;
  if (mode === undefined) return { sync: !workerAllowed, asyncDebounceMs: debounceMs };
  if (mode === 'sync') return { tokenization: { kind: 'inline' } };
  if (workerAllowed) return { tokenization: { kind: 'worker', debounceMs, onRefusal: 'plain' } };
  const warmup = mode === 'worker' ? null : scheduleWarmup;
  return {
    tokenization: {
      kind: 'inline-when-warm',
      ...(warmup !== undefined && { scheduleWarmup: warmup }),
      ...(scheduleApply && { scheduleApply }),
    },
  };
}

export const requestedTokenization = ({
  tokenization,
  sync,
  asyncDebounceMs = 0,
}: TokenizationSettings): Tokenization =>
  tokenization ??
  (sync ? { kind: 'inline' } : { kind: 'worker', debounceMs: asyncDebounceMs, onRefusal: 'plain' });

export interface TokenizationRequest {
  code: string;
  language: string;
}

export const isSameRequest = (one: TokenizationRequest, other: TokenizationRequest | undefined): boolean =>
  one.language === other?.language && one.code === other.code;

export interface DecisionInputs {
  requested: Tokenization;
  support: WorkerSupport;
  request: TokenizationRequest;
  rejected: TokenizationRequest | undefined;
  /** The request that was first seen while the tokenizer was cold. */
  coldRequest: TokenizationRequest | undefined;
  tokenizerWarm: boolean;
  cached: TokenizedCode | undefined;
}

export type TokenizationDecision =
  { kind: 'inline' } | { kind: 'deferred' } | { kind: 'cached'; tokens: TokenizedCode } | WorkerTokenization;

export function decideTokenization(inputs: DecisionInputs): TokenizationDecision {
  const { requested, support, request, cached } = inputs;
  if (requested.kind === 'inline') return requested;
  const isRejected = isSameRequest(request, inputs.rejected);
  const isUnsupported = support.kind === 'unsupported';

  if (requested.kind === 'worker') {
    if (isUnsupported && support.reason === 'worker-unavailable') return { kind: 'inline' };
    return requested.onRefusal !== 'plain' && (isUnsupported || isRejected) ? { kind: 'inline' } : requested;
  }
  if (cached) return { kind: 'cached', tokens: cached };
  if (isRejected) return { kind: 'inline' };
  // Otherwise every waiting block would be tokenized in the one render that the grammar's arrival causes.
  if (isSameRequest(request, inputs.coldRequest)) return { kind: 'deferred' };
  const isInline = isUnsupported || (inputs.tokenizerWarm && requested.scheduleWarmup !== null);
  return { kind: isInline ? 'inline' : 'deferred' };
}
