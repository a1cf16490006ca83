import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import type { WidgetDraft } from '../../client/answers/answerKinds.ts';
import { WidgetForm } from './WidgetForm.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';

const options = ['mon', 'wed'].map((value) => ({ value, label: value }));
const widget = { prompt: 'When?', options, allowCustom: true, multiSelect: false };
const interactions = rowInteractions();

async function mountQuestion(begun: WidgetDraft) {
  const answer = vi.fn(async () => null);
  function Question() {
    const [draft, setDraft] = useState(begun);
    const state = { phase: 'open', canAnswer: true, shown: { about: widget }, answer } as const;
    return <WidgetForm widget={widget} answer={state} draft={draft} onDraft={setDraft} />;
  }
  const { container } = await mount(
    <TranscriptInteractionsProvider interactions={interactions}>
      <Question />
    </TranscriptInteractionsProvider>,
  );
  return { answer, container };
}

test('an answer that was interrupted by the app’s end isn’t shown as given or sent by itself', async () => {
  const { answer, container } = await mountQuestion({ selected: ['wed'], ownWords: '' });
  expect(container.querySelector('[data-selected]')).toBeNull();
  await act(async () => container.querySelector('form')!.requestSubmit());
  expect(answer).not.toHaveBeenCalled();
});

test('an option that is clicked after an answer was typed isn’t sent until Submit is pressed', async () => {
  const { answer, container } = await mountQuestion({ selected: [], ownWords: 'Any evening' });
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
