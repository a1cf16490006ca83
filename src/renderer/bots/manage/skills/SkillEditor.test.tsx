import { act, type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../../foundation/page/testing/typeInto.ts';
import { SkillSheet } from './sheetParts.tsx';
import { SkillEditor } from './SkillEditor.tsx';

function Sheet({ hasSkill = true }) {
  const [isLeft, setLeft] = useState(false);
  const leave = () => setLeft(true);
  return (
    <SkillSheet onClose={() => {}}>
      {hasSkill && !isLeft && (
        <SkillEditor skill={null} save={async () => {}} onSaved={leave} onCancel={leave} />
      )}
    </SkillSheet>
  );
}

async function openEditor() {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const screenWith = (content: ReactNode) => (
    <TambClientProvider client={client}>{content}</TambClientProvider>
  );
  const { render } = await mount(screenWith(<Sheet />));
  for (const field of document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea'))
    await typeInto(field, 'Long work');
  return { alert: client.alert.shown, render: (content: ReactNode) => render(screenWith(content)) };
}

test.each([
  ['the right to change a skill', false],
  ['the skill, which a teammate removes,', true],
])('who loses %s while they write gets their words back', async (_, hasSheet) => {
  const { alert, render } = await openEditor();
  expect(alert.get()).toBeNull();
  await render(hasSheet && <Sheet hasSkill={false} />);
  expect(alert.get()?.request.title).toBe('What you wrote wasn’t saved');
});

test.each(['Save', 'Cancel'])('“%s” isn’t taken for a loss', async (name) => {
  const { alert } = await openEditor();
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name);
  await act(async () => button?.click());
  expect(document.querySelector('textarea')).toBeNull();
  expect(alert.get()).toBeNull();
});
