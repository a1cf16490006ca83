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
import type { SkillDraft } from './slotEntries.ts';

interface SheetProps {
  hasSkill?: boolean;
  skill?: SkillDraft | null;
  onSaved?(saved: SkillDraft): void;
}

function Sheet({ hasSkill = true, skill = null, onSaved }: SheetProps) {
  const [isLeft, setLeft] = useState(false);
  const leave = () => setLeft(true);
  const saved = (draft: SkillDraft) => (onSaved?.(draft), leave());
  return (
    <SkillSheet onClose={() => {}}>
      {hasSkill && !isLeft && (
        <SkillEditor skill={skill} save={async () => {}} onSaved={saved} onCancel={leave} />
      )}
    </SkillSheet>
  );
}

async function openEditor(props: SheetProps = {}, typed = 'Long work') {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const screenWith = (content: ReactNode) => (
    <TambClientProvider client={client}>{content}</TambClientProvider>
  );
  const { render } = await mount(screenWith(<Sheet {...props} />));
  for (const field of document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea'))
    await typeInto(field, typed);
  return { alert: client.alert.shown, render: (content: ReactNode) => render(screenWith(content)) };
}

test.each([
  ['the right to change a skill', false],
  ['the skill, which a teammate removes,', true],
])('a user who loses %s while writing gets their words back', async (_, hasSheet) => {
  const { alert, render } = await openEditor();
  expect(alert.get()).toBeNull();
  await render(hasSheet && <Sheet hasSkill={false} />);
  expect(alert.get()?.request.title).toBe('What you wrote wasn’t saved');
});

async function press(name: string) {
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name);
  await act(async () => button?.click());
}

test.each([
  ['Client brief', 'client-brief'],
  ['First call ', 'First call'],
])('a skill shown as “Client brief” and called “%s” is saved as “%s”', async (typed, name) => {
  const names: string[] = [];
  const skill = { name: 'client-brief', description: '', body: 'x' };
  await openEditor({ skill, onSaved: (saved) => names.push(saved.name) }, typed);
  await press('Save');
  expect(names).toEqual([name]);
});

test.each(['Save', 'Cancel'])('pressing “%s” brings no alert of lost words', async (name) => {
  const { alert } = await openEditor();
  await press(name);
  expect(document.querySelector('textarea')).toBeNull();
  expect(alert.get()).toBeNull();
});
