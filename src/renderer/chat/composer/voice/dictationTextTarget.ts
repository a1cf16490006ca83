import { wordGap } from '../../../../foundation/plain-text/wordGap.ts';

/** A plain text field. */
export interface TextTarget {
  /** Hands over what the field holds. */
  begin(beginFrom: (text: string) => void): void;
  /** Replaces all that the field holds. */
  write(text: string): void;
}

/** Writes what is dictated behind what a plain field holds. Each text stands in the place of the one before. */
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

  /** False when nobody has begun, or the final text has come already. */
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
