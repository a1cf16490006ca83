import { realClock } from '../../../../../foundation/clock.ts';
import { lazy } from '../../../../../foundation/lazy.ts';
import { createListeners } from '../../../../../foundation/ports/listeners.ts';
import { captureError } from '../../../../platform/errorReports.ts';
import { linesByNumber, plainLines, splitLines } from '../plainTokenizer.ts';
import type {
  IncrementalTokenizer,
  LanguageStatus,
  TokenizedCode,
  Tokenizer,
  WorkerSupport,
} from '../tokenizer.ts';
import type { Engine } from './engine/engine.ts';
import { hasGrammar, loadGrammars } from './grammars.ts';
import { resolveLanguage } from './languageAliases.ts';
import { type Lexer, lexNextSlice, type SliceLexing } from './sliceLexer.ts';
import { TokenLruCache } from './tokenCache.ts';
import { createLexingWorker } from './worker/lexingWorker.ts';
import { openWorkerSession } from './worker/workerSession.ts';

const cache = new TokenLruCache(300);
const keyOf = (code: string, name: string) => `${resolveLanguage(name)}\0${code}`;
const lexed = createListeners<[key: string]>();

function keep(code: string, name: string, tokens: TokenizedCode): string {
  const key = keyOf(code, name);
  cache.set(key, tokens, code.length);
  lexed.tell(key);
  return key;
}

const worker = createLexingWorker(
  () => new Worker(new URL('./worker/worker.ts', import.meta.url), { type: 'module' }),
  realClock,
);

// The page loads an engine of its own only once something needs tokens synchronously.
const pageEngine = lazy(async () => (await import('./engine/engine.ts')).createEngine());
const engineByLanguage = new Map<string, Engine>();
const loaded = createListeners<[]>();

function languageStatus(name: string): LanguageStatus {
  const language = resolveLanguage(name);
  if (!hasGrammar(language)) return 'no-grammar';
  return engineByLanguage.has(language) ? 'ready' : 'unloaded';
}

async function loadLanguage(name: string): Promise<boolean> {
  if (languageStatus(name) !== 'unloaded') return true;
  const language = resolveLanguage(name);
  try {
    const [engine, grammars] = await Promise.all([pageEngine(), loadGrammars(language)]);
    if (engineByLanguage.has(language)) return true;
    engine.addGrammars(grammars);
    engineByLanguage.set(language, engine);
  } catch (error) {
    captureError(error, { area: 'code-highlight', level: 'warning' });
    return false;
  }
  loaded.tell();
  return true;
}

function startLexing(code: string, name: string): SliceLexing {
  const language = resolveLanguage(name);
  const lexer: Lexer = engineByLanguage.get(language)?.lexerFor(language) ?? {
    lex: (slice) => [...plainLines(slice)],
  };
  return { sourceLines: splitLines(code), lines: [], lexer };
}

function lexThrough(lexing: SliceLexing, lineCount: number): TokenizedCode {
  while (lexing.lines.length < Math.min(lineCount, lexing.sourceLines.length)) lexNextSlice(lexing);
  return lexing.lines;
}

function tokenizeSync(code: string, name: string): TokenizedCode {
  const known = cache.get(keyOf(code, name));
  if (known || languageStatus(name) !== 'ready') return known ?? plainLines(code);
  const tokens = lexThrough(startLexing(code, name), Infinity);
  keep(code, name, tokens);
  return tokens;
}

function createIncrementalTokenizer(): IncrementalTokenizer {
  let last: { code: string; name: string; status: LanguageStatus; lexing: SliceLexing } | undefined;
  function lexingOf(name: string, code: string): SliceLexing {
    const status = languageStatus(name);
    if (last?.code !== code || last.name !== name || last.status !== status)
      last = { code, name, status, lexing: startLexing(code, name) };
    return last.lexing;
  }
  return {
    tokenizeLines(name, code, lineNumbers) {
      const furthest = lineNumbers.reduce((most, number) => Math.max(most, number), 0);
      return linesByNumber(lexThrough(lexingOf(name, code), furthest), lineNumbers);
    },
    tokenizedLineCount: (name, code) => lexingOf(name, code).lines.length,
  };
}

function supportFor(name: string): WorkerSupport {
  if (!hasGrammar(resolveLanguage(name))) return { kind: 'unsupported', reason: 'no-grammar' };
  if (typeof Worker === 'undefined' || !worker.isAvailable())
    return { kind: 'unsupported', reason: 'worker-unavailable' };
  return { kind: 'supported' };
}

export const highlightsCodeTokenizer: Tokenizer = {
  languageStatus,
  loadLanguage,
  onDidLoadLanguage: loaded.add,
  tokenizeSync,
  createIncrementalTokenizer,
  cachedTokens: (code, name) => cache.get(keyOf(code, name)),
  worker: {
    supportFor,
    open(name, listener) {
      let kept: { code: string; key: string } | undefined;
      return openWorkerSession({
        ...listener,
        createLexer: () => worker.lexerFor(resolveLanguage(name)),
        onLexed(code, tokens) {
          // The stages of a growing code would push everything else out of the cache.
          if (kept && code.startsWith(kept.code)) cache.delete(kept.key);
          kept = { code, key: keep(code, name, tokens) };
        },
      });
    },
  },
};

/** Undefined until the code has been lexed. */
export function highlightsColorsAny(code: string, name: string): boolean | undefined {
  if (languageStatus(name) === 'no-grammar') return false;
  return cache.peek(keyOf(code, name))?.some((line) => line.some((token) => token.color !== undefined));
}

export function onHighlightsLexed(code: string, name: string, listener: () => void): () => void {
  const awaited = keyOf(code, name);
  return lexed.add((key) => key === awaited && listener());
}
