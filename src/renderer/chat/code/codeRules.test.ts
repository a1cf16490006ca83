import { expect, test } from 'vitest';
import { readFenceInfo } from './codeFence.ts';
import {
  type DecisionInputs,
  decideTokenization,
  mapTokenizationMode,
  requestedTokenization,
  type TokenizationMode,
} from './decideTokenization.ts';
import { computeIndentGuides } from './indentGuides.ts';
import { computeLineWindow } from './lineWindow.ts';
import { plainLines } from './tokenizers/plainTokenizer.ts';

test.each([
  ['12:40:src/main.py', 'py', ['src/main.py', 12, 40]],
  ['rb:12-40:src/main.py', 'rb', ['src/main.py', 12, 40]],
  ['12-40: src/main.py', 'py', ['src/main.py', 12, 40]],
  ['12:src/Dockerfile', 'dockerfile', ['src/Dockerfile', 12, 12]],
  ['py:src/main.py', 'py', ['src/main.py', undefined, undefined]],
  ['a:b:c', 'a', null],
  ['0:1:a.py', '0', null],
  ['JS title="a: b"', 'js', null],
])('reads the fence %s', (info, language, file) => {
  const { reference, ...read } = readFenceInfo(info);
  expect([read.language, reference && [reference.filePath, reference.startLine, reference.endLine]]).toEqual([
    language,
    file,
  ]);
});

const request = { code: 'a', language: 'ts' };
const noWorker = { kind: 'unsupported', reason: 'worker-unavailable' } as const;

test.each<[string, TokenizationMode | undefined, boolean, Partial<DecisionInputs>, string]>([
  ['no mode, no worker allowed', undefined, false, {}, 'inline'],
  ['warm', 'async', false, { tokenizerWarm: true }, 'inline'],
  ['warm, but meant for a worker', 'worker', false, { tokenizerWarm: true }, 'deferred'],
  [
    'warm since it was first seen',
    'async',
    false,
    { tokenizerWarm: true, coldRequest: { ...request } },
    'deferred',
  ],
  ['cold, with tokens', 'async', false, { cached: plainLines('a') }, 'cached'],
  ['cold and refused', 'async', false, { rejected: request }, 'inline'],
  ['refused by the worker', 'worker', true, { rejected: request }, 'worker'],
  ['without a worker', 'worker', true, { support: noWorker }, 'inline'],
])('decides how to tokenize: %s', (_, mode, workerAllowed, inputs, kind) => {
  const requested = requestedTokenization(mapTokenizationMode(mode, workerAllowed));
  const fresh = { rejected: undefined, coldRequest: undefined, cached: undefined, tokenizerWarm: false };
  expect(
    decideTokenization({ requested, request, support: { kind: 'supported' }, ...fresh, ...inputs }).kind,
  ).toBe(kind);
});

test('a blank line has the guides that run on both sides of it', () => {
  const guides = computeIndentGuides(plainLines('\r\n\t\t\ta\r \n\t  b\n        c\n'), 4);
  expect(guides).toEqual([[], [0, 1, 2], [0], [0], [0, 1], []]);
});

test.each([
  [0, { start: 0, end: 64 }],
  [-10_000, { start: 480, end: 560 }],
  [-19_900, { start: 976, end: 1000 }],
  [5000, { start: 0, end: 0 }],
  [-30_000, { start: 0, end: 0 }],
])('the line window of a block at %d px', (blockTopPx, lineWindow) => {
  const geometry = { lineCount: 1000, linePitchPx: 20, viewportTopPx: 0, viewportBottomPx: 800 };
  expect(computeLineWindow({ ...geometry, blockTopPx })).toEqual(lineWindow);
});
