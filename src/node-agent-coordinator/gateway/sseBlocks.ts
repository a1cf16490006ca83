/**
 * Cuts the bytes of an event stream into blocks, wherever the chunks were cut. Only text that waits for its next chunk
 * is joined, once, when its block ends.
 */
export class SseBlockSplitter {
  readonly #onBlock: (block: string) => void;
  readonly #decoder = new TextDecoder();
  #kept: string[] = [];
  #endsWithLineFeed = false;

  constructor(onBlock: (block: string) => void) {
    this.#onBlock = onBlock;
  }

  push(bytes: Uint8Array): void {
    const text = this.#decoder.decode(bytes, { stream: true });
    if (text === '') return;
    let from = 0;
    if (this.#endsWithLineFeed && text.startsWith('\n')) {
      this.#onBlock(this.#take('').slice(0, -1));
      from = 1;
    }
    for (let end = text.indexOf('\n\n', from); end >= 0; end = text.indexOf('\n\n', from)) {
      this.#onBlock(this.#take(text.slice(from, end)));
      from = end + 2;
    }
    if (from < text.length) this.#kept.push(text.slice(from));
    this.#endsWithLineFeed = this.#kept.length > 0 && text.endsWith('\n');
  }

  #take(end: string): string {
    if (this.#kept.length === 0) return end;
    const block = this.#kept.join('') + end;
    this.#kept = [];
    return block;
  }
}
