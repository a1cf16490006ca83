import { expect, test } from 'vitest';
import { layoutEventLanes } from './eventLanes.ts';
import { readBars, readDay, readLinks, readRows, readStacked, readVideo } from './fenceData.ts';

test.each([
  [
    readBars,
    'emphasis: 1\nA | 1 | £1 | new\nB \\| C | 2',
    {
      emphasis: 1,
      points: [
        { label: 'A', value: 1, display: '£1', meta: 'new' },
        { label: 'B | C', value: 2, display: '2' },
      ],
    },
  ],
  [readBars, 'A | 2,5', { emphasis: null, points: [{ label: 'A', value: 2.5, display: '2,5' }] }],
  [readBars, 'A | 2,500', null],
  [readBars, 'A | 950,50\nB | 1.250', null],
  [readBars, '', null],
  [readStacked, 'series: x | y\nA | 1 | 2', { series: ['x', 'y'], bars: [{ label: 'A', values: [1, 2] }] }],
  [readStacked, 'series: x | y\nA | 1', null],
  [readStacked, 'series: x | y\nA | 950,50 | 1.250', null],
  [readDay, 'start: 8\nend: 7\n8 | 9 | Up', null],
  [readVideo, 'href: https://a.example\nand more', null],
  [
    readLinks,
    'https://a.example | A | a.example | | brand oak',
    {
      isNumbered: false,
      links: [
        { href: 'https://a.example', title: 'A', site: 'a.example', lead: { kind: 'brand', brand: 'oak' } },
      ],
    },
  ],
  [
    readRows,
    'Board | £4 | Sent, yesterday, green | | now',
    [{ title: 'Board', lead: '£4', status: { label: 'Sent, yesterday', tone: 'green' }, meta: 'now' }],
  ],
])('%o reads %j', (read, source, data) => {
  expect(read(source)).toEqual(data);
});

test('events that overlap stand side by side, and the next has the whole width again', () => {
  const events = [
    { start: 11, end: 12 },
    { start: 8, end: 10 },
    { start: 9, end: 11 },
    { start: 10, end: 11 },
  ];
  expect(layoutEventLanes(events)).toEqual([
    { lane: 0, laneCount: 1 },
    { lane: 0, laneCount: 2 },
    { lane: 1, laneCount: 2 },
    { lane: 0, laneCount: 2 },
  ]);
});
