import { wordGap } from '../../../../foundation/plain-text/wordGap.ts';

/** A plain text field. */
export interface TextTarget {
  /** Calls `beginFrom` with what the field holds. */
  begin(beginFrom: (text: string) => void): void;
  /** Replaces all that the field holds. */
  write(text: string): void;
}

/** Writes dictated text after what a plain field holds. Each text replaces the one before. */
export class DictationTextTarget {
  readonly #field: TextTarget;
  #base: string | null = null;

  constructor(field: TextTarget) {
    this.#field = field;
  }

  beginSession(): void {
    this.#field.begin((text) => this.beginFrom(text));
  }

  beginFrom(base: string): void {
    this.#base = base;
  }

  /** False when no session has begun, or when the final text has been written already. */
  commit(text: string, isFinal: boolean): boolean {
    if (this.#base === null) return false;
    this.#field.write(this.#base + wordGap(this.#base, text) + text);
    if (isFinal) this.#base = null;
    return true;
  }

  /** Drops what isn't final. */
  revert(): void {
    if (this.#base !== null) this.#field.write(this.#base);
    this.#base = null;
  }

  reset(): void {
    this.#base = null;
  }
}
