// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { sendStatesOf } from '../../../client/send/sendStatesByEntry.ts';
import { newSend, type SendState } from '../../../client/send/sendState.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { file } from '../../rows/testing/sampleEntries.ts';
import { RowDeliveryNotice } from './RowDeliveryFooter.tsx';

/** The state of each row of a send with two files. */
function rowStatesOf(state: SendState, queuedAtMs?: number) {
  const entries = [file('first', 'n'), file('last', 'n')];
  const states = sendStatesOf([{ nonce: 'n', entries, state, queuedAtMs }]);
  return entries.map(({ id }) => states.get(id) ?? null);
}

test.each<[string, SendState, string[]]>([
  ['a failed send can be sent again', { kind: 'failed', atMs: 1 }, ['resend n', 'delete n']],
  ['an undelivered send can be sent again', { ...newSend(1), kind: 'undelivered' }, ['resend n', 'delete n']],
  ['a send that might double can only be deleted', { kind: 'missing', isResendWithheld: true }, ['delete n']],
])('%s, at its last row', async (_, state, wanted) => {
  const calls: string[] = [];
  const sendActions = {
    resendFailed: (nonce: string) => void calls.push(`resend ${nonce}`),
    deleteFailed: (nonce: string) => void calls.push(`delete ${nonce}`),
  };
  const rows = rowStatesOf(state).map((sendState, index) => (
    <RowDeliveryNotice key={index} {...{ sendState, sendActions }} />
  ));
  const { container } = await mount(<>{rows}</>);
  for (const button of container.querySelectorAll('button')) act(() => button.click());
  expect(calls).toEqual(wanted);
});

test('the offline notice keeps its room once the message has arrived', async () => {
  const { container, render } = await mount(
    <RowDeliveryNotice sendState={rowStatesOf({ kind: 'accepted' }, 0)[1]!} />,
  );
  await render(<RowDeliveryNotice sendState={null} />);
  expect(container.querySelector('[aria-hidden]')?.textContent).toContain('Sent while offline · ');
});
