import { expect, test } from 'vitest';
import { solidColor } from '../../../foundation/frames/solidColor.ts';
import { reduceVisualizationLoad, type VisualizationLoad, type VisualizationLoadEvent } from './loadState.ts';
import { parseVisualizationFrameMessage, type VisualizationError } from './readMessage.ts';

const exception: VisualizationError = { kind: 'exception', message: 'broken' };
const logged: VisualizationError = { kind: 'console', message: 'hm' };
const seen: VisualizationLoadEvent = { kind: 'on-screen', isOnScreen: true };
const elapsed: VisualizationLoadEvent = { kind: 'elapsed' };
const height = (contentHeightPx: number): VisualizationLoadEvent => ({ kind: 'height', contentHeightPx });
const failed = (error: VisualizationError): VisualizationLoadEvent => ({ kind: 'error', error });

const cases: [string, VisualizationLoadEvent[], object][] = [
  [
    'it draws, grows and rests',
    [seen, height(10), height(20), elapsed, height(30)],
    { outcome: { kind: 'rendered', contentHeightPx: 20 } },
  ],
  ['it is never seen', [elapsed, elapsed], { kind: 'loading' }],
  [
    'it is seen, and draws nothing',
    [seen, elapsed],
    { outcome: { kind: 'failed', reason: 'start-timeout' } },
  ],
  [
    'it throws and draws nothing',
    [failed(exception), height(0)],
    { outcome: { reason: 'script-error', error: exception } },
  ],
  ['it only complains', [failed(logged), height(0)], { kind: 'settling' }],
  ['it throws, but draws', [failed(exception), height(5), elapsed], { outcome: { kind: 'rendered' } }],
];

test.each(cases)('the state of a visualization’s load when %s', (_, events, expected) => {
  const start: VisualizationLoad = { kind: 'loading', isOnScreen: false, errors: [] };
  expect(events.reduce(reduceVisualizationLoad, start)).toMatchObject(expected);
});

test('of many errors, the first nine and the latest serious one are kept', () => {
  const start: VisualizationLoad = { kind: 'loading', isOnScreen: true, errors: [] };
  const events = [...Array<VisualizationError>(11).fill(logged), exception, logged].map(failed);
  expect(events.reduce(reduceVisualizationLoad, start).errors).toEqual([...Array(9).fill(logged), exception]);
});

test.each([
  [{ type: 'tamb-viz-frame-height', contentHeightPx: -1 }, null],
  [
    { type: 'tamb-viz-frame-wheel', deltaY: '5' },
    { kind: 'wheel', deltaMode: 0, deltaX: 0, deltaY: 0 },
  ],
  [{ type: 'tamb-viz-frame-error', error: { kind: 'warning', message: 'a' } }, null],
  [
    { type: 'tamb-viz-frame-error', error: { kind: 'console', message: 'a', stack: '' } },
    { kind: 'error', error: { kind: 'console', message: 'a' } },
  ],
  [{ type: 'tamb-canvas-frame-open-link', url: 'https://a.example' }, null],
])('%j from a frame is read as %j', (message, expected) => {
  expect(parseVisualizationFrameMessage(message)).toEqual(expected);
});

test.each([
  ['rgba(255, 255, 255, 0.5)', 'rgb(0, 0, 0)', 'rgb(128, 128, 128)'],
  ['color(srgb 1 0 0 / 0.5)', 'rgb(0 0 0)', 'rgb(128, 0, 0)'],
  ['var(--unknown)', 'rgb(0, 0, 0)', null],
])('%s drawn on %s gives the solid colour %s', (color, ground, solid) => {
  expect(solidColor(color, ground)).toBe(solid);
});
