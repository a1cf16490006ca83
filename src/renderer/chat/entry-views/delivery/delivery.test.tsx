// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import type { EntrySendState } from '../../../client/send/rowSendStates.ts';
import { mount } from '../../../platform/stores/testing/mount.ts';
import { file } from '../../rows/testing/sampleEntries.ts';
import { RowDeliveryNotice } from './RowDeliveryFooter.tsx';
import { rowSendStateOf } from './rowSendState.ts';

const failed = (nonce: string, isActionOwner = true): EntrySendState => ({
  kind: 'failed',
  nonce,
  isActionOwner,
});
const undelivered: EntrySendState = { kind: 'accepted', nonce: 'u', isUndelivered: true };

function stateOf(states: EntrySendState[]) {
  const entries = states.map(({ nonce }, index) => file(`e${index}`, nonce));
  const byId = new Map(states.map((state, index) => [`e${index}`, state]));
  return rowSendStateOf({ kind: 'attachment-group', id: 'row', entries }, byId);
}

test.each<[string, EntrySendState[], string[]]>([
  ['a failure goes before an undelivered send', [undelivered, failed('f')], ['resend f', 'delete f']],
  ['only the last entry of a send offers its actions', [failed('f', false)], []],
  ['an undelivered send can be sent again', [undelivered], ['resend u', 'delete u']],
  ['unless that could double it', [{ ...undelivered, isResendWithheld: true }], ['delete u']],
])('%s', async (_, states, wanted) => {
  const calls: string[] = [];
  const sendActions = {
    resendFailed: (nonce: string) => void calls.push(`resend ${nonce}`),
    deleteFailed: (nonce: string) => void calls.push(`delete ${nonce}`),
  };
  const { container } = await mount(
    <RowDeliveryNotice sendState={stateOf(states)} role="user" sendActions={sendActions} />,
  );
  for (const button of container.querySelectorAll('button')) act(() => button.click());
  expect(calls).toEqual(wanted);
});

test('the offline notice keeps its room once the message has arrived', async () => {
  const notice = (states: EntrySendState[]) => <RowDeliveryNotice sendState={stateOf(states)} role="user" />;
  const { container, render } = await mount(
    notice([{ kind: 'accepted', nonce: 'n', sentWhileOfflineAtMs: 0 }]),
  );
  await render(notice([]));
  expect(container.querySelector('[aria-hidden]')?.textContent).toContain('Sent while offline · ');
});
