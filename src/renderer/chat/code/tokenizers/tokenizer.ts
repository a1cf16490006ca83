export interface CodeToken {
  content: string;
  /** Where it starts in its line, from 0. */
  col: number;
  color?: string;
  /** Bits, as `fontStyleToCss` reads them. */
  fontStyle?: number;
  className?: string;
}

/** Never empty: a line without text is one empty token. */
export type CodeLine = readonly CodeToken[];
export type TokenizedCode = readonly CodeLine[];

export type LanguageStatus = 'unloaded' | 'no-grammar' | 'ready';

export interface IncrementalTokenizer {
  /** Line numbers count from 1. */
  tokenizeLines(language: string, code: string, lineNumbers: readonly number[]): Map<number, CodeLine>;
  tokenizedLineCount(language: string, code: string): number;
}

export type WorkerSupport =
  { kind: 'supported' } | { kind: 'unsupported'; reason: 'worker-unavailable' | 'no-grammar' };

export interface WorkerSessionListener {
  /** `from` is the index of the first of these lines. They may belong to code that has since been replaced. */
  onLines(from: number, lines: TokenizedCode): void;
  /** The session has ended without colouring its code. */
  onRefusal(): void;
}

/** Follows the code of one block. Code that only grew costs what was added. */
export interface WorkerSession {
  /** Lines end in LF. */
  update(code: string): void;
  close(): void;
}

export interface Tokenizer {
  languageStatus(language: string): LanguageStatus;
  /** False when the grammar could not be loaded. */
  loadLanguage(language: string): Promise<boolean>;
  onDidLoadLanguage(listener: () => void): () => void;
  tokenizeSync(code: string, language: string): TokenizedCode;
  createIncrementalTokenizer(): IncrementalTokenizer;
  plainTokens?: (code: string) => TokenizedCode;
  cachedTokens?(code: string, language: string): TokenizedCode | undefined;
  worker?: {
    supportFor(language: string): WorkerSupport;
    open(language: string, listener: WorkerSessionListener): WorkerSession;
  };
}
