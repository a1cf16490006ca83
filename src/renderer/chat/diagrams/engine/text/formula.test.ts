import { expect, test } from 'vitest';
import { formulaPartsOf } from './formula.ts';
import { EMPHASIS, LOWERED, RAISED } from './runs.ts';

const marks = new Map([
  [RAISED, '^'],
  [LOWERED, '_'],
]);
const written = (source: string) =>
  formulaPartsOf(source)
    .map(({ text, style }) => `${marks.get(style & ~EMPHASIS) ?? ''}${text}`)
    .join('|')
    .replaceAll('\u2009', ' ');

test.each([
  ['E = mc^2', 'E| = |mc|^2'],
  ['x_{i+1} \\leq \\alpha', 'x|_i|_+1| ≤ |α'],
  ['\\frac{a + b}{2}', '(|a| + |b|)∕2'],
  ['\\sqrt x', '√|x'],
  ['-\\sin\\theta', '−sin|θ'],
  ['\\text{if } n', 'if |n'],
  ['\\hat y \\in \\mathbb{R}', 'y| ∈ R'],
  ['{x', 'x'],
  ['\\frac{1', '1∕'],
])('the formula %s is set as %s', (source, line) => expect(written(source)).toBe(line));
