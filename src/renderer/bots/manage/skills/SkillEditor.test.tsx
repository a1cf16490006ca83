import { act } from 'react';
import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { SkillSheet } from './sheetParts.tsx';
import { SkillEditor } from './SkillEditor.tsx';

test('who loses the right to change a skill while they write gets their words back', async () => {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const sheet = (
    <SkillSheet onClose={() => {}}>
      <SkillEditor skill={null} save={async () => {}} onSaved={() => {}} onCancel={() => {}} />
    </SkillSheet>
  );
  const screenWith = (content: React.ReactNode) => (
    <TambClientProvider client={client}>{content}</TambClientProvider>
  );
  const { render } = await mount(screenWith(sheet));
  await act(async () => {
    const field = document.querySelector('textarea')!;
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field, 'Long work');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  expect(client.alert.shown.get()).toBeNull();
  await render(screenWith(null));
  expect(client.alert.shown.get()?.request.title).toBe('What you wrote wasn’t saved');
});
