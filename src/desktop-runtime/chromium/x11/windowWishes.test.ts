import { expect, test, vi } from 'vitest';
import type { XProperties } from './properties.ts';
import { keepBare } from './windowWishes.ts';

const FRAMED = [2, 0, 1, 0, 0];

test.each([
  { isComing: true, standsFirst: false },
  { isComing: false, standsFirst: true },
])('a frame that the browser asks for is taken off again, and stands first: $standsFirst', async (row) => {
  vi.useFakeTimers();
  let hints: unknown = FRAMED;
  let tell = () => {};
  const properties = {
    read: async () => hints,
    write: async (_id: number, _name: string, _type: string, next: unknown) => void (hints = next),
    onChanged: (_id: number, _name: string, fn: () => void) => ((tell = fn), () => {}),
  };
  await keepBare(properties as unknown as XProperties, 7, row);
  expect(hints).not.toBe(FRAMED);
  hints = FRAMED;
  tell();
  await vi.advanceTimersByTimeAsync(100);
  expect(hints === FRAMED).toBe(row.standsFirst);
  await vi.advanceTimersByTimeAsync(400);
  expect(hints).not.toBe(FRAMED);
  vi.useRealTimers();
});
