import { expect, onTestFinished, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { refuseShiftedRows } from './shiftedRows.ts';

type Step = [
  'moves' | 'nudges' | 'comes' | 'wheel' | 'types' | 'presses' | 'taps',
  row: string,
  atMs: number,
];

test.each<[string, Step[], string[]]>([
  [
    'not where it has just come to a mouse that lies still, nor by pressing again, but from whoever goes on',
    [
      ['moves', 'ask', 0],
      ['comes', 'never', 1000],
      ['presses', 'never', 1300],
      ['presses', 'never', 2200],
      ['presses', 'ask', 3000],
    ],
    ['ask'],
  ],
  [
    'once somebody can have seen it',
    [
      ['moves', 'ask', 0],
      ['comes', 'never', 1000],
      ['presses', 'never', 1700],
    ],
    ['never'],
  ],
  [
    'where the mouse was moved to it',
    [
      ['moves', 'ask', 0],
      ['comes', 'never', 1000],
      ['moves', 'ask', 1100],
      ['presses', 'ask', 1200],
    ],
    ['ask'],
  ],
  [
    'where the wheel has brought it',
    [
      ['moves', 'ask', 0],
      ['wheel', 'ask', 900],
      ['comes', 'never', 1000],
      ['presses', 'never', 1300],
    ],
    ['never'],
  ],
  [
    'not where a late answer to what was typed brings it',
    [
      ['types', 'page', 0],
      ['moves', 'ask', 300],
      ['comes', 'never', 700],
      ['presses', 'never', 900],
    ],
    [],
  ],
  [
    'where what is typed brings it',
    [
      ['moves', 'ask', 0],
      ['types', 'page', 300],
      // By the hand that goes from the keys to the mouse.
      ['nudges', 'ask', 600],
      ['comes', 'never', 700],
      ['presses', 'never', 900],
    ],
    ['never'],
  ],
  [
    'from a finger that has scrolled the list under the mouse',
    [
      ['moves', 'ask', 0],
      ['comes', 'never', 1000],
      ['taps', 'ask', 1300],
    ],
    ['ask'],
  ],
  [
    'as the first of a menu that opens under the mouse',
    [
      ['moves', 'page', 0],
      ['comes', 'never', 1000],
      ['presses', 'never', 1100],
    ],
    ['never'],
  ],
])('a row of an open list takes a press: %s', async (_, steps, taken) => {
  onTestFinished(refuseShiftedRows());
  const pressed: string[] = [];
  const row = (name: string) => (
    <div key={name} id={name} role="option" aria-selected={false} onClick={() => pressed.push(name)} />
  );
  await mount(
    <>
      <div id="page" />
      {['ask', 'never'].map(row)}
    </>,
  );
  let screenY = 0;
  const press = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'];
  const types = {
    moves: ['pointerover', 'pointermove'],
    nudges: ['pointermove'],
    comes: ['pointerover'],
    wheel: ['wheel'],
    types: ['keydown'],
    presses: press,
    taps: press,
  };
  for (const [step, name, atMs] of steps) {
    screenY += { moves: 20, nudges: 1 }[step as string] ?? 0;
    for (const type of types[step]) {
      const Kind = type.startsWith('pointer') ? PointerEvent : MouseEvent;
      const pointerType = step === 'taps' ? 'touch' : 'mouse';
      const gesture = { bubbles: true, cancelable: true, pointerType, detail: 1, screenY };
      const event = new Kind(type, gesture);
      Object.defineProperty(event, 'timeStamp', { value: atMs });
      document.getElementById(name)!.dispatchEvent(event);
    }
  }
  expect(pressed).toEqual(taken);
});
