import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'react';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { scheduleTask } from '../../platform/timing/scheduleTask.ts';
import {
  decideTokenization,
  isSameRequest,
  type Scheduler,
  type Tokenization,
  type TokenizationRequest,
} from './decideTokenization.ts';
import { createShownLines } from './shownLines.ts';
import type {
  TokenizedCode,
  Tokenizer,
  WorkerSessionListener,
  WorkerSupport,
} from './tokenizers/tokenizer.ts';
import { useCodeTokenizer, useSyncTokenize } from './tokenizers/tokenizerContext.tsx';

const NO_WORKER: WorkerSupport = { kind: 'unsupported', reason: 'worker-unavailable' };
/** Longer code that was meant for a worker stays plain rather than stall the page. */
const MOST_STAND_IN_CHARACTERS = 10_000;

/** The lines to draw now: coloured as far as the requested way of tokenizing has come. Lines end in LF. */
export function useCodeLines(code: string, language: string, requested: Tokenization): TokenizedCode {
  const tokenizer = useCodeTokenizer();
  const request = useMemo(() => ({ code, language }), [code, language]);
  // Lines take no colours from another language.
  const { shown } = useMemo(() => ({ language, shown: createShownLines() }), [language]);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [rejected, setRejected] = useState<TokenizationRequest>();
  const [coldRequest, setColdRequest] = useState<TokenizationRequest>();
  const [applied, setApplied] = useState<TokenizationRequest & { tokens: TokenizedCode }>();

  const known = useMemo(() => tokenizer.cachedTokens?.(code, language), [tokenizer, code, language]);
  const cached = isSameRequest(request, applied) ? applied?.tokens : known;
  const support = tokenizer.worker?.supportFor(language) ?? NO_WORKER;
  const tokenizerWarm = tokenizer.languageStatus(language) !== 'unloaded';
  const decision = decideTokenization({
    requested,
    support,
    request,
    rejected,
    coldRequest,
    tokenizerWarm,
    cached,
  });
  if (decision.kind === 'deferred' && !tokenizerWarm && !isSameRequest(request, coldRequest))
    setColdRequest(request);

  const isInline =
    decision.kind === 'inline' && (requested.kind !== 'worker' || code.length <= MOST_STAND_IN_CHARACTERS);
  const tokenize = useSyncTokenize(tokenizer, language, isInline);
  const inline = useMemo(() => (isInline ? tokenize(code) : undefined), [isInline, tokenize, code]);

  useWorkerSession(decision.kind === 'worker' && support.kind === 'supported' ? tokenizer : null, request, {
    debounceMs: decision.kind === 'worker' ? decision.debounceMs : 0,
    isKnown: cached !== undefined,
    onLines: (from, lines) => shown.colour(from, lines) && redraw(),
    onRefusal: () => setRejected(request),
  });
  useDeferredTokens(decision.kind === 'deferred' ? tokenizer : null, request, requested, (tokens) =>
    tokens ? setApplied({ ...request, tokens }) : setRejected(request),
  );

  return shown.follow(code, inline ?? cached);
}

function useWorkerSession(
  tokenizer: Tokenizer | null,
  { code, language }: TokenizationRequest,
  { debounceMs, isKnown, ...listener }: WorkerSessionListener & { debounceMs: number; isKnown: boolean },
): void {
  const onLines = useEffectEvent(listener.onLines);
  const onRefusal = useEffectEvent(listener.onRefusal);
  const update = useRef<(code: string) => void>(null);

  // Before paint, so that the colours can be back for the frame that shows the text.
  useLayoutEffect(() => {
    const session = tokenizer?.worker?.open(language, {
      onLines: (from, lines) => onLines(from, lines),
      onRefusal: () => onRefusal(),
    });
    if (!session) return undefined;
    const debounced = createDebouncePolicy({ name: 'tamb.code-highlight.request', delayMs: debounceMs }).wrap(
      session.update,
    );
    update.current = debounceMs > 0 ? debounced : session.update;
    return () => {
      update.current = null;
      debounced.dispose();
      session.close();
    };
  }, [tokenizer, language, debounceMs]);
  useLayoutEffect(() => {
    if (!isKnown) update.current?.(code);
  }, [tokenizer, language, debounceMs, code, isKnown]);
}

const whenIdle: Scheduler = (task) => scheduleTask('warm-up', task);

/** `onSettled` gets null when the grammar could not be loaded. */
function useDeferredTokens(
  tokenizer: Tokenizer | null,
  { code, language }: TokenizationRequest,
  requested: Tokenization,
  onSettled: (tokens: TokenizedCode | null) => void,
): void {
  const { scheduleWarmup = whenIdle, scheduleApply = whenIdle } =
    requested.kind === 'inline-when-warm' ? requested : {};
  const settle = useEffectEvent(onSettled);
  useEffect(() => {
    if (!tokenizer) return undefined;
    let isCurrent = true;
    let cancelApply: (() => void) | undefined;
    const applyWhenWarm = () => {
      if (tokenizer.languageStatus(language) === 'unloaded') return;
      cancelApply ??= scheduleApply(() => settle(tokenizer.tokenizeSync(code, language)));
    };
    const stopListening = tokenizer.onDidLoadLanguage(applyWhenWarm);
    const cancelWarmup = scheduleWarmup?.(
      () => void tokenizer.loadLanguage(language).then((isLoaded) => !isLoaded && isCurrent && settle(null)),
    );
    applyWhenWarm();
    return () => {
      isCurrent = false;
      stopListening();
      cancelWarmup?.();
      cancelApply?.();
    };
  }, [tokenizer, code, language, scheduleWarmup, scheduleApply]);
}
