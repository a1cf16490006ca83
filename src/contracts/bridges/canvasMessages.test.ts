import { expect, test } from 'vitest';
import { isWithinJsonBudget, readCanvasFrameMessage } from './canvasMessages.ts';

const frame = (name: string, fields: object) => ({ type: `tamb-canvas-frame-${name}`, ...fields });
const nested = (depth: number): unknown => (depth === 0 ? 1 : [nested(depth - 1)]);
const comment = crypto.randomUUID();
const rect = { x: 1, y: 2, width: 3, height: 4 };
const picked = { stack: [{ label: 'Beds' }], tag: 'div', text: 'Peas', rect };

const accepted: [object, object][] = [
  [
    frame('run-routine', { automationId: 'water', context: ' \u202Eall beds ', sources: ['rain'] }),
    { automationId: 'water', context: 'all beds', sources: ['rain'] },
  ],
  [
    frame('run-connector-tool', { connector: 'garden', tool: 'water.now', arguments: null }),
    { connector: 'garden', tool: 'water.now', arguments: {}, instruction: '' },
  ],
  [
    { type: 'mivren-canvas-design-rects', rects: [{ id: comment, rect: null }] },
    { rects: [{ id: comment, rect: null }] },
  ],
  [
    frame('design-selection', { selection: { ...picked, text: 'x'.repeat(300), more: 1 } }),
    { selection: { ...picked, text: 'x'.repeat(200) } },
  ],
  [
    frame('runtimes-request', {
      runtimes: ['three', 'd3'],
      pins: [{ name: 'd3', sha256: 'a'.repeat(64) }],
      shareId: 's',
    }),
    { runtimes: ['d3', 'three'], pins: [{ name: 'd3', sha256: 'a'.repeat(64) }] },
  ],
];
test.each(accepted)('the frame message %j is accepted', (message, expected) =>
  expect(readCanvasFrameMessage(message)).toMatchObject(expected),
);

const refused: [string, unknown][] = [
  ['an unknown type', { type: 'constructor' }],
  ['a context of nothing but marks', frame('run-routine', { automationId: 'a', context: '\u200E ' })],
  ['a source twice', frame('run-routine', { automationId: 'a', context: 'b', sources: ['c', 'c'] })],
  ['a tool with a path', frame('run-connector-tool', { connector: 'a', tool: '../b' })],
  [
    'arguments nested too deeply',
    frame('run-connector-tool', { connector: 'a', tool: 'b', arguments: { c: nested(40) } }),
  ],
  [
    'more places than comments',
    { type: 'mivren-canvas-design-rects', rects: Array(65).fill({ id: comment, rect }) },
  ],
  [
    'a text that claims an element',
    frame('design-selection', { selection: { ...picked, kind: 'text', path: [1] } }),
  ],
  [
    'a modifier that is no boolean',
    { type: 'mivren-canvas-frame-host-shortcut', key: 'c', code: 'KeyC', metaKey: 'true' },
  ],
  [
    'a build without a digest',
    frame('runtimes-request', { runtimes: ['d3'], pins: [{ name: 'd3', sha256: '0' }] }),
  ],
];
test.each(refused)('a canvas message with %s is dropped', (_, message) =>
  expect(readCanvasFrameMessage(message)).toBeNull(),
);

test('the JSON budget limits size and depth', () => {
  expect(isWithinJsonBudget({ text: 'x'.repeat(100) }, 120)).toBe(true);
  expect(isWithinJsonBudget({ text: 'x'.repeat(120) }, 120)).toBe(false);
  expect([31, 32].map((depth) => isWithinJsonBudget(nested(depth), 1000))).toEqual([true, true]);
  expect(isWithinJsonBudget(nested(33), 1000)).toBe(false);
});
