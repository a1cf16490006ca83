import { act, type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { SkillSheet } from './sheetParts.tsx';
import { SkillEditor } from './SkillEditor.tsx';

function Sheet() {
  const [isSaved, setSaved] = useState(false);
  if (isSaved) return null;
  return (
    <SkillSheet onClose={() => {}}>
      <SkillEditor skill={null} save={async () => {}} onSaved={() => setSaved(true)} onCancel={() => {}} />
    </SkillSheet>
  );
}

async function openEditor() {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const screenWith = (content: ReactNode) => (
    <TambClientProvider client={client}>{content}</TambClientProvider>
  );
  const { render } = await mount(screenWith(<Sheet />));
  await act(async () => {
    for (const field of document.querySelectorAll('input, textarea')) {
      const { prototype } = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
      Object.getOwnPropertyDescriptor(prototype, 'value')?.set?.call(field, 'Long work');
      field.dispatchEvent(new Event('input', { bubbles: true }));
    }
  });
  return { alert: client.alert.shown, closeSheet: () => render(screenWith(null)) };
}

test('who loses the right to change a skill while they write gets their words back', async () => {
  const { alert, closeSheet } = await openEditor();
  expect(alert.get()).toBeNull();
  await closeSheet();
  expect(alert.get()?.request.title).toBe('What you wrote wasn’t saved');
});

test('a saved skill isn’t taken for lost when its sheet closes', async () => {
  const { alert } = await openEditor();
  const save = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Save');
  await act(async () => save?.click());
  expect(document.querySelector('textarea')).toBeNull();
  expect(alert.get()).toBeNull();
});
