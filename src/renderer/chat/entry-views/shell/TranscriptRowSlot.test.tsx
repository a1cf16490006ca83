// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { Client } from '../../../client/client.ts';
import { EMPTY_ROSTER } from '../../../client/roster/rosterSnapshot.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { createNavigationApp } from '../../../platform/navigation/createNavigationApp.ts';
import { NavigationProvider } from '../../../platform/navigation/views/NavigationProvider.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { createRowModel } from '../../rows/rowModel.ts';
import { NOON, prompt, reply, sent } from '../../rows/testing/sampleEntries.ts';
import type { TranscriptRow } from '../../rows/transcriptRow.ts';
import { TranscriptInteractionsProvider } from '../pieces/TranscriptInteractions.tsx';
import { TranscriptRowSlot } from './TranscriptRowSlot.tsx';
import { rowInteractions } from '../testing/rowInteractions.ts';

const reportClientFailure = vi.fn();
const client = {
  reports: { reportClientFailure },
  roster: { snapshots: createCell(EMPTY_ROSTER) },
  experiments: { snapshots: createCell(null) },
  reactionSends: { pending: createCell(new Map()) },
  voiceMemos: { snapshots: createCell({ strip: null, waveforms: new Map() }) },
} as unknown as Client;
const { runtime } = createNavigationApp([]);
const interactions = rowInteractions({ isEntryInScope: () => false });

const rowOf = (entry: TranscriptEntry): TranscriptRow => ({ kind: 'entry', entry });

const conversation = (rows: TranscriptRow[]) => (
  <TambClientProvider client={client}>
    <NavigationProvider runtime={runtime}>
      <TranscriptInteractionsProvider interactions={interactions}>
        {rows.map((_, index) => (
          <TranscriptRowSlot key={index} rows={rows} index={index} />
        ))}
      </TranscriptInteractionsProvider>
    </NavigationProvider>
  </TambClientProvider>
);

test('a streamed word doesn’t redraw the row before it', async () => {
  // Only a row's own view asks for the time.
  const readTime = vi.fn(() => 0);
  const before = rowOf(Object.defineProperty(prompt('Question'), 'timestampMs', { get: readTime }));
  const { container, render } = await mount(
    conversation([before, rowOf(reply('a', { streaming: true }, 'One'))]),
  );
  expect(readTime).toHaveBeenCalled();
  readTime.mockClear();
  await render(conversation([before, rowOf(reply('a', { streaming: true }, 'One two'))]));
  expect(container.textContent).toContain('One two');
  expect(readTime).not.toHaveBeenCalled();
});

test('what woke a coding run is shown once above its answer, also where a table splits the answer', async () => {
  const answer = reply(
    'a',
    { cloudAgentWake: { source: 'github' } },
    'Fixed:\n\n| a |\n| - |\n| 1 |\n\nDone.',
  );
  const { rows } = createRowModel().fold([answer], { translate: texts.get(), today: new Date(NOON) });
  const { container } = await mount(conversation([...rows]));
  expect(container.textContent).toMatch(/Fixed:.*Done/s);
  expect(container.querySelectorAll('[data-cloud-agent-wake-row]')).toHaveLength(1);
});

test('a row that can’t be drawn or isn’t known leaves its neighbours standing', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const broken = Object.assign(reply('b'), { author: { id: 'x', name: { not: 'a text' } } });
  const unknown = sent('c', { type: 'hologram', title: 'A teapot' });
  const { container } = await mount(
    conversation([prompt('Before'), unknown, broken, prompt('After')].map(rowOf)),
  );
  log.mockRestore();
  expect(container.querySelectorAll('[role="alert"]')).toHaveLength(1);
  expect(container.textContent).toMatch(/Before.*A teapot.*Update Orvo Bot.*After/s);
  const report = { kind: 'unclaimed_card_key', entryKind: 'send-message', occurrence: 1 };
  expect(reportClientFailure.mock.calls).toEqual([[report]]);
});

test('pressing a row whose buttons still move holds it in place for the next press', async () => {
  const holdEntry = vi.fn();
  const entry = reply('a');
  const { container } = await mount(
    <TambClientProvider client={client}>
      <NavigationProvider runtime={runtime}>
        <TranscriptInteractionsProvider interactions={{ ...interactions, holdEntry }}>
          <TranscriptRowSlot rows={[rowOf(entry)]} index={0} />
        </TranscriptInteractionsProvider>
      </NavigationProvider>
    </TambClientProvider>,
  );
  const row = container.querySelector('.tamb-row')!;
  const press = (on = row) => on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  press();
  expect(holdEntry).not.toHaveBeenCalled();
  row.firstElementChild!.toggleAttribute('data-settling');
  const button = row.appendChild(document.createElement('button'));
  // What it shows may come at the end of the chat, which then follows.
  button.toggleAttribute('data-only-shows', true);
  press(button);
  expect(holdEntry).not.toHaveBeenCalled();
  button.removeAttribute('data-only-shows');
  press(button);
  expect(holdEntry.mock.calls).toEqual([['a', 'always']]);
});
