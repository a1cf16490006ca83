import type { LanguageRegistration } from 'shiki/core';
import type { CodeLine } from '../../tokenizer.ts';

export type WorkerRequest =
  | {
      kind: 'lex';
      session: number;
      language: string;
      grammars: LanguageRegistration[];
      slice: string;
      reachesEnd: boolean;
    }
  | { kind: 'close'; session: number };

/** The answer to a `lex`; null when the engine failed. */
export type WorkerReply = CodeLine[] | null;

/** The part of a worker that the page uses. */
export interface WorkerPort {
  postMessage(request: WorkerRequest): void;
  addEventListener(type: 'message', listener: (event: { data: WorkerReply }) => void): void;
  addEventListener(type: 'error', listener: () => void): void;
  terminate(): void;
}
