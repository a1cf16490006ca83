import { createContext, type ReactNode, useCallback, useContext, useMemo, useSyncExternalStore } from 'react';
import { highlightsModule } from './highlightsModule.ts';
import { plainLines, plainTokenizer } from './plainTokenizer.ts';
import type { TokenizedCode, Tokenizer } from './tokenizer.ts';

const TokenizerContext = createContext<Tokenizer>(plainTokenizer);

export function CodeTokenizerProvider({
  tokenizer,
  children,
}: {
  tokenizer: Tokenizer;
  children: ReactNode;
}) {
  return <TokenizerContext value={tokenizer}>{children}</TokenizerContext>;
}

export const useCodeTokenizer = (): Tokenizer => useContext(TokenizerContext);

/** Provides the plain tokenizer until the highlighter has loaded. */
export function CodeHighlighterProvider({ children }: { children: ReactNode }) {
  const tokenizer = highlightsModule.useModule()?.highlightsCodeTokenizer ?? plainTokenizer;
  return <CodeTokenizerProvider tokenizer={tokenizer}>{children}</CodeTokenizerProvider>;
}

/** Loads the language's grammar, and gives plain lines until it is there. */
export function useSyncTokenize(
  tokenizer: Tokenizer,
  language: string,
  enabled = true,
): (code: string) => TokenizedCode {
  const subscribe = useCallback(
    (onChange: () => void) => {
      if (!enabled) return () => {};
      const stop = tokenizer.onDidLoadLanguage(onChange);
      void tokenizer.loadLanguage(language);
      return stop;
    },
    [tokenizer, language, enabled],
  );
  const isReady = useSyncExternalStore(
    subscribe,
    () => enabled && tokenizer.languageStatus(language) !== 'unloaded',
  );
  return useMemo(
    () => (isReady ? (code) => tokenizer.tokenizeSync(code, language) : plainLines),
    [isReady, tokenizer, language],
  );
}
