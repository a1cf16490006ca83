import { expect, test, vi } from 'vitest';
import { CONSENT_MISSING } from '../../foundation/local-tools/decideUse.ts';
import { openLocalToolStandingGrants } from '../../foundation/local-tools/recipientAndAppGrants.ts';
import { MessageNotSentError, type MessagesAccess, READING_OFF, SENDING_OFF } from './messagesOps.ts';
import { ADA, BOB, consented, executorBench } from './testing/executorBench.ts';

const send = (approvalId?: string, fields: object = {}, sendKey = 'key') =>
  ({
    ...consented(approvalId),
    kind: 'messages-op',
    sendKey,
    op: { kind: 'send', to: '+155501', text: 'Hi', ...fields },
  }) as const;

function messagesBench() {
  const run = vi.fn<MessagesAccess['run']>(async ({ kind }) => ({ kind }));
  const bench = executorBench({ messages: { available: true, run, close: async () => {} }, toolSets: [] });
  bench.setSettings({ messagesEnabled: true, localToolPermission: 'always' });
  const last = async (...asked: Parameters<typeof bench.ask>) => (await bench.ask(...asked)).at(-1);
  return { ...bench, run, last, approveSend: () => bench.approve('send-imessage', '+155501\nHi') };
}

test('a send asks first, goes out once when approved, and uses its approval up', async () => {
  const { ask, last, run, approveSend, restart } = messagesBench();
  expect(await ask(send())).toMatchObject([{ kind: 'messages-accepted' }, { verdict: { kind: 'ask' } }]);
  const approvalId = approveSend();
  const again = send(approvalId);
  const answers = await Promise.all([
    last(send(approvalId)),
    last(again),
    last(send(approvalId, {}, 'other key')),
  ]);
  expect(answers).toMatchObject([
    { kind: 'messages-result' },
    { kind: 'messages-result', requestId: again.requestId },
    { error: CONSENT_MISSING },
  ]);
  expect(await last(send(undefined, { text: 'Other' }))).toMatchObject({ error: 'messages_send_key_reused' });
  expect(await last(send(), BOB)).toMatchObject({ verdict: { kind: 'ask' } });
  restart();
  await ask(send(approvalId));
  expect(run).toHaveBeenCalledOnce();
});

test.each([
  ['is tried again when it surely did not go out', new MessageNotSentError('expired'), 2],
  ['is not tried again when it may have', new Error('sidecar_closed'), 1],
])('a failed send %s', async (_, error, runs) => {
  const { ask, run, approveSend } = messagesBench();
  run.mockRejectedValueOnce(error);
  const approvalId = approveSend();
  await ask(send(approvalId));
  await ask(send(approvalId));
  expect(run).toHaveBeenCalledTimes(runs);
});

test('a standing grant covers one recipient for one account, and each message is sent once', async () => {
  const { ask, run, paths, restart } = messagesBench();
  const grant = {
    scope: 'subject',
    action: 'send-imessage',
    recipient: '+155501',
    accountScope: 'ada',
    grantedAtMs: 1,
  } as const;
  await openLocalToolStandingGrants(paths.standingGrantsPath, () => {}).grant(grant);
  await ask(send(), BOB);
  await ask(send(undefined, { chatId: 'strangers' }));
  expect(run).not.toHaveBeenCalled();
  await ask(send(undefined, { attachment: '/etc/passwd' }));
  restart();
  await ask(send());
  expect(run.mock.calls.map(([op]) => op)).toEqual([{ kind: 'send', to: '+155501', text: 'Hi' }]);
});

test('an op is refused if only the backend vouches for it, a line break was shifted, or its switch is off', async () => {
  const { last, run, approve, approveSend, setSettings } = messagesBench();
  const claimed = { ...send('made up'), draftCard: true, authorization: 'approval' } as const;
  expect(await last(claimed, { ...ADA, serverAuthoritative: true })).toMatchObject({
    error: 'messages_send_not_approved',
  });
  const shifted = send(approve('send-imessage', 'a\nb\nc'), { to: 'a\nb', text: 'c' });
  expect(await last(shifted)).toMatchObject({ error: 'invalid_messages_op' });
  expect(await last(send(undefined, { kind: 'delete' }))).toMatchObject({ error: 'unknown_messages_op' });
  setSettings({ messagesEnabled: true, messagesSendEnabled: false, messagesReadEnabled: false });
  expect(await last(send())).toMatchObject({ verdict: { kind: 'refused', reason: SENDING_OFF } });
  expect(await last(send(approveSend()))).toMatchObject({ error: SENDING_OFF });
  expect(await last(send(undefined, { kind: 'search' }))).toMatchObject({ error: READING_OFF });
  expect(run).not.toHaveBeenCalled();
});

test('a check of permissions also tells what the user has turned off', async () => {
  const { last, setSettings } = messagesBench();
  setSettings({ messagesEnabled: true, messagesReadEnabled: false });
  const op = { kind: 'check-permissions' } as const;
  expect(await last({ ...consented(), kind: 'messages-op', op })).toMatchObject({
    result: { ...op, enabled: { read: false, send: true } },
  });
});

test.each([{ messagesEnabled: false }, { messagesEnabled: true, localToolPermission: 'never' }] as const)(
  'messages aren’t handed over if the settings change to %o while they are being read',
  async (settings) => {
    const { last, run, setSettings } = messagesBench();
    run.mockImplementationOnce(async () => setSettings(settings));
    const answer = await last({ ...consented(), kind: 'messages-op', op: { kind: 'find-chats' } });
    expect([run.mock.calls.length, answer?.kind]).toEqual([1, 'messages-error']);
  },
);
