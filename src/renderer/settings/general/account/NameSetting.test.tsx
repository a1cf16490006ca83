import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../../foundation/page/testing/typeInto.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { NameSetting } from './NameSetting.tsx';

async function typeName() {
  const host = createTestHost();
  const answers: PromiseWithResolvers<AuthStatus>[] = [];
  host.handlers.updateMivrenAccountName = () => {
    const answer = Promise.withResolvers<AuthStatus>();
    answers.push(answer);
    return answer.promise;
  };
  const { client } = await openTestClient(host, createManualClock());
  const viewOf = (isOpen: boolean) => (
    <TambClientProvider client={client}>
      <ToastProvider>{isOpen && <NameSetting name="Ada" />}</ToastProvider>
    </TambClientProvider>
  );
  const page = await mount(viewOf(true));
  const field = page.container.querySelector('input')!;
  await typeInto(field, 'Ada Byron');
  return {
    field,
    answers,
    leaveField: () => act(async () => field.dispatchEvent(new Event('focusout', { bubbles: true }))),
    fail: () => act(async () => answers.at(-1)!.reject(new Error('No.'))),
    succeed: () => act(async () => answers.at(-1)!.resolve(client.auth.snapshots.get().status)),
    showsFailure: () => vi.waitFor(() => expect(page.container.textContent).toContain('save')),
    close: () => page.render(viewOf(false)),
    toast: () => document.querySelector('.tamb-toast-stack')?.textContent,
  };
}

test.each(['before', 'after'])(
  'if saving a name fails %s the settings close, a toast says so',
  async (when) => {
    const { leaveField, fail, showsFailure, close, toast } = await typeName();
    await leaveField();
    if (when === 'before') await fail();
    if (when === 'before') await showsFailure();
    expect(toast()).toBeUndefined();
    await close();
    if (when === 'after') await fail();
    await vi.waitFor(() => expect(toast()).toContain('Ada Byron'));
  },
);

test('no failure is reported if a retry saves the name as the settings close', async () => {
  const { leaveField, fail, succeed, showsFailure, close, toast } = await typeName();
  await leaveField();
  await fail();
  await showsFailure();
  await leaveField();
  await close();
  await succeed();
  expect(toast()).toBeUndefined();
});

test('a name still being typed is saved when the settings close', async () => {
  const { answers, close } = await typeName();
  await close();
  expect(answers).toHaveLength(1);
});

test('switching windows doesn’t save a half-typed name; leaving its field does', async () => {
  const { field, answers, leaveField } = await typeName();
  await act(async () => field.focus());
  // The field that loses the keyboard to another window is still the active element.
  await leaveField();
  expect([answers.length, field.value]).toEqual([0, 'Ada Byron']);
  await act(async () => field.blur());
  expect(answers).toHaveLength(1);
});
