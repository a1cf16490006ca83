import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTextsReadByBots } from './textsReadByBots.ts';

function start() {
  const clock = createManualClock();
  const running = createCell<ReadonlyMap<string, number>>(new Map());
  const bots = createTextsReadByBots({ clock, runningSince: { snapshots: running } });
  return { clock, bots, work: (...ids: string[]) => running.set(new Map(ids.map((id) => [id, 0]))) };
}

test.each([
  ['rewords what was just typed', 'One.\n\nThe moth is awake at night.\n\nTwo.\n', 'typed'],
  ['takes out what was just typed', 'One.\n\n\n\nTwo.\n', 'typed'],
  ['writes in the same place', 'One.\n\nMore to come.\n\nTwo.\n', 'read'],
  ['changes another line, too', 'Uno.\n\nThe moth is awake at night.\n\nTwo.\n', 'read'],
])('while another Bot works on, one that %s had read “$2”', (_, theirs, found) => {
  const texts: Record<string, string> = {
    read: 'One.\n\nTwo.\n',
    typed: 'One.\n\nSee how the moth flies around when it is dark.\n\nTwo.\n',
  };
  const { bots, work } = start();
  bots.noteStood('plan', texts.read!, false);
  work('other');
  bots.noteStood('plan', texts.typed!, true);
  work('other', 'asked');
  expect(bots.findRead('plan', texts.typed!, theirs)).toBe(texts[found]);
});

test('words deleted once no Bot is at work stay deleted, and another window looks after its own words', async () => {
  const { clock, bots, work } = start();
  bots.noteStood('plan', 'Four posters.\n', false);
  work('bot');
  bots.noteStood('plan', 'Four posters. Theirs.\n', false);
  expect(bots.findRead('plan', 'Four posters. Theirs.\n', 'Five posters.\n')).toBe('Four posters. Theirs.\n');
  const typed = 'Four posters. Theirs. They hang.\n';
  bots.noteStood('plan', typed, true);
  work();
  await clock.advance(10_000);
  expect(bots.findRead('plan', typed, 'Five posters.\n')).toBe(typed);
});
