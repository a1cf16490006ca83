import { type FileJson, WrittenNumber } from './flatten.ts';

const asWritten = (_: string, value: unknown, { source }: { source?: string } = {}) =>
  typeof value === 'number' && source !== undefined && String(value) !== source
    ? new WrittenNumber(source)
    : value;

/** Keeps long and unusual numbers as they are written. */
export function parseJson(text: string): FileJson {
  try {
    return JSON.parse(text, asWritten);
  } catch (error) {
    // Very deep nesting is too much for the reviver, but not for the parser itself.
    if (error instanceof RangeError) return JSON.parse(text);
    throw error;
  }
}
