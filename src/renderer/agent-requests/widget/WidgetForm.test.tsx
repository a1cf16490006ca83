import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { WidgetForm } from './WidgetForm.tsx';

const options = ['mon', 'wed'].map((value) => ({ value, label: value }));
const widget = { prompt: 'When?', options, allowCustom: true, multiSelect: false };
const interactions = {
  agentId: 'bot',
  isReadOnly: false,
  resolveEntry: () => undefined,
  isEntryInScope: () => true,
  scrollToEntry() {},
  revealEntry() {},
};

test('an option that is clicked after an answer was typed waits for its own sending', async () => {
  const answer = vi.fn(async () => null);
  function Question() {
    const [draft, setDraft] = useState({ selected: [] as readonly string[], ownWords: 'Any evening' });
    const state = { phase: 'open', canAnswer: true, shown: { about: widget }, answer } as const;
    return <WidgetForm widget={widget} answer={state} draft={draft} onDraft={setDraft} />;
  }
  const { container } = await mount(
    <TranscriptInteractionsProvider interactions={interactions}>
      <Question />
    </TranscriptInteractionsProvider>,
  );
  const field = container.querySelector('input')!;
  const press = (label: string) =>
    act(async () =>
      [...container.querySelectorAll('button')]
        .find(({ textContent }) => textContent?.includes(label))!
        .click(),
    );
  await press('wed');
  expect([answer.mock.calls, field.value]).toEqual([[], 'Any evening']);
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await press('Submit');
  expect(answer.mock.calls).toEqual([
    [{ kind: 'answered', value: 'Any evening' }],
    [{ kind: 'answered', value: 'wed' }],
  ]);
});
