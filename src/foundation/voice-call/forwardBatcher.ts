import type { Handle } from '../clock.ts';

export interface ForwardedEntry {
  entryId: string;
  /** Entries that were sent together have the same one; empty for an entry that was sent alone. */
  batchId: string;
  kind: 'text' | 'file';
  text: string;
}

export interface ForwardedTurn {
  entryId: string;
  text: string;
  atMs: number;
}

interface BatcherDeps {
  schedule(delayMs: number, run: () => void): Handle;
  now(): number;
  forward(turn: ForwardedTurn): void;
}

const FILES_WAIT_MS = 250;

/** Files reach the chat before the text that was sent with them. The call hears of all of it at once. */
export class TextForwardBatcher {
  readonly #deps: BatcherDeps;
  readonly #waiting = new Map<string, { entryId: string; lines: string[]; flush: Handle }>();

  constructor(deps: BatcherDeps) {
    this.#deps = deps;
  }

  add({ entryId, batchId, kind, text }: ForwardedEntry): void {
    const held = this.#waiting.get(batchId);
    if (held) {
      held.lines.push(text);
      if (kind === 'text') this.#flush(batchId);
    } else if (kind === 'text' || batchId === '') {
      this.#forward(entryId, [text]);
    } else {
      const flush = this.#deps.schedule(FILES_WAIT_MS, () => this.#flush(batchId));
      this.#waiting.set(batchId, { entryId, lines: [text], flush });
    }
  }

  dispose(): void {
    for (const { flush } of this.#waiting.values()) flush.dispose();
    this.#waiting.clear();
  }

  #flush(batchId: string): void {
    const held = this.#waiting.get(batchId);
    if (!held) return;
    this.#waiting.delete(batchId);
    held.flush.dispose();
    this.#forward(held.entryId, held.lines);
  }

  #forward(entryId: string, lines: readonly string[]): void {
    this.#deps.forward({ entryId, text: lines.join('\n'), atMs: this.#deps.now() });
  }
}
