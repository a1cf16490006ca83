import type { Root } from 'hast';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';

export interface ParseRequest {
  id: number;
  text: string;
}

/** Chunks come in the order of the document. Any reply but a chunk ends the parse. */
export type ParseReply = { kind: 'chunk'; chunk: Root } | { kind: 'done' | 'failed' };

export type MarkdownParse = { kind: 'parsing' | 'parsed'; chunks: readonly Root[] } | { kind: 'failed' };

export interface MarkdownParseEntry {
  id: number;
  text: string;
  parse: CellView<MarkdownParse>;
  /** Keeps the parse going until the returned function is called. */
  retain(): () => void;
}

/** The part of a worker that the cache uses. */
export interface ParsePort {
  onmessage: ((event: MessageEvent<ParseReply>) => void) | null;
  onerror: ((event: ErrorEvent) => void) | null;
  postMessage(request: ParseRequest): void;
  terminate(): void;
}

/** Views of one text share its parse. The cache keeps what is shown, and the newest. */
export function createMarkdownParseCache(startWorker: () => ParsePort) {
  const entries = new Map<string, { isViewed(): boolean; close(): void; entry: MarkdownParseEntry }>();
  let nextId = 0;

  function createEntry(text: string) {
    const id = nextId++;
    const parse = createCell<MarkdownParse>({ kind: 'parsing', chunks: [] }, { name: 'file-markdown' });
    let worker: ParsePort | null = null;
    let holds = 0;

    function stop() {
      if (!worker) return;
      // Whatever it still sends is ignored.
      worker.onmessage = worker.onerror = null;
      worker.terminate();
      worker = null;
    }
    function fail(error: unknown) {
      captureError(error, { area: 'file-markdown-worker', level: 'warning' });
      stop();
      parse.set({ kind: 'failed' });
    }
    function start() {
      const chunks: Root[] = [];
      try {
        worker = startWorker();
        worker.onmessage = ({ data }) => {
          if (data.kind === 'chunk') {
            chunks.push(data.chunk);
            return parse.set({ kind: 'parsing', chunks: [...chunks] });
          }
          stop();
          parse.set(data.kind === 'done' ? { kind: 'parsed', chunks } : { kind: 'failed' });
        };
        worker.onerror = (event) => fail(event.error ?? new Error(event.message));
        worker.postMessage({ id, text });
      } catch (error) {
        fail(error);
      }
    }

    const held = {
      isViewed: () => holds > 0,
      close() {
        stop();
        if (entries.get(text) === held) entries.delete(text);
      },
      entry: {
        id,
        text,
        parse,
        retain() {
          holds++;
          if (!entries.has(text)) entries.set(text, held);
          if (!worker && parse.get().kind === 'parsing') start();
          return () => {
            if (--holds === 0) held.close();
          };
        },
      },
    };
    entries.set(text, held);
    start();
    return held.entry;
  }

  return {
    parse(text: string): MarkdownParseEntry {
      const known = entries.get(text);
      if (known) return known.entry;
      for (const held of [...entries.values()]) if (!held.isViewed()) held.close();
      return createEntry(text);
    },
  };
}
