import type { TokenizedCode } from '../tokenizer.ts';

const MOST_CHARACTERS = 524_288;

/** Drops the least recently used entries first, but never the one just written. */
export class TokenLruCache {
  readonly #entries = new Map<string, { tokens: TokenizedCode; characters: number }>();
  readonly #mostEntries: number;
  #characters = 0;

  constructor(mostEntries: number) {
    this.#mostEntries = mostEntries;
  }

  peek(key: string): TokenizedCode | undefined {
    return this.#entries.get(key)?.tokens;
  }

  get(key: string): TokenizedCode | undefined {
    const entry = this.#entries.get(key);
    if (entry && this.#entries.delete(key)) this.#entries.set(key, entry);
    return entry?.tokens;
  }

  set(key: string, tokens: TokenizedCode, characters: number): void {
    this.delete(key);
    this.#entries.set(key, { tokens, characters });
    this.#characters += characters;
    for (const oldest of this.#entries.keys()) {
      const fits = this.#entries.size <= this.#mostEntries && this.#characters <= MOST_CHARACTERS;
      if (fits || oldest === key) break;
      this.delete(oldest);
    }
  }

  delete(key: string): void {
    this.#characters -= this.#entries.get(key)?.characters ?? 0;
    this.#entries.delete(key);
  }
}
