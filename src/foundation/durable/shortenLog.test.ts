import {
  appendFileSync,
  closeSync,
  mkdtempSync,
  openSync,
  readFileSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { shortenLog } from './shortenLog.ts';

test('a log that is too long keeps its newest whole lines, and open writers can go on', () => {
  const folder = mkdtempSync(join(tmpdir(), 'log-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'a.log');
  const lines = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => `line ${from + index}\n`).join('');
  writeFileSync(path, lines(0, 100_000));
  const writer = openSync(path, 'a');
  onTestFinished(() => closeSync(writer));
  shortenLog(path);
  expect(readFileSync(path, 'utf8')).toBe(lines(0, 100_000));

  appendFileSync(path, lines(100_000, 300_000));
  shortenLog(path);
  writeSync(writer, lines(300_000, 300_001));
  const kept = readFileSync(path, 'utf8');
  const first = Number(/^line (\d+)\n/.exec(kept)?.[1]);
  expect(kept.length).toBeGreaterThan(1_000_000);
  expect(kept.length).toBeLessThan(1_100_000);
  expect(kept).toBe(lines(first, 300_001));
});
