import type { Statement } from './statements.ts';

export type Scanner = ReturnType<typeof createScanner>;

/** Reads a statement from left to right, skipping blanks between its parts. */
export function createScanner({ text, error }: Statement) {
  let position = 0;
  const rest = () => text.slice(position);

  function skip(length: number): void {
    position += length;
    while (/\s/.test(text.charAt(position))) position++;
  }

  /** The pattern must begin with `^`. */
  function take(pattern: RegExp): RegExpExecArray | null {
    const match = pattern.exec(rest());
    if (match) skip(match[0].length);
    return match;
  }

  const expecting = (what: string) => error(`Expecting ${what}`, position);

  function expect(pattern: RegExp, what: string): RegExpExecArray {
    const match = take(pattern);
    if (!match) throw expecting(what);
    return match;
  }

  return { rest, skip, take, expect, expecting, isDone: () => position >= text.length };
}
