import { expect, onTestFinished, test } from 'vitest';
import { macMailSendApprovalTarget } from '../../foundation/local-tools/approvals.ts';
import { PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { createDeviceToolsClient } from '../../foundation/mac-helper/deviceClients.ts';
import {
  type CompanionScript,
  startScriptedCompanion,
} from '../../foundation/mac-helper/testing/scriptedCompanion.ts';
import { callTool } from '../executor/testing/callTool.ts';
import { BOB, executorBench } from '../executor/testing/executorBench.ts';
import { createMacToolSet } from './macToolSet.ts';
import { TOOL } from './toolIds.ts';

const MAIL = { from: 'ada@example.test', to: ['bob@example.test'], cc: [], subject: 'Hi', body: 'Lunch?' };
const COMPOSE = 'device-tools/mail/compose-send';
const CHECK = 'device-tools/mail/sent-check';

async function mac() {
  const script: CompanionScript = {
    'device-tools/mail/accounts': () => ({ accounts: [{ name: 'Ada', addresses: [MAIL.from] }] }),
    [COMPOSE]: () => ({ state: 'pressed', pressedAt: '2026-01-01T00:00:00Z' }),
    [CHECK]: () => ({ state: 'sent', altered: [] }),
  };
  const companion = await startScriptedCompanion(script);
  onTestFinished(() => companion[Symbol.dispose]());
  const switches = { canSend: true };
  const client = createDeviceToolsClient({ installDir: '', call: companion.call });
  const mailSettings = { transport: undefined, sendEnabled: () => switches.canSend };
  const bench = executorBench({
    toolSets: [createMacToolSet({ client, helperName: 'Helper', mailSettings })],
  });
  return {
    bench,
    script,
    switches,
    asked: (method: string) => companion.requests.filter((request) => request.method === method),
    approveMail: () => ({ approvalId: bench.approve('send-mail', macMailSendApprovalTarget(MAIL)) }),
  };
}

test('a mail goes out only as approved, and once', async () => {
  const { bench, asked, approveMail } = await mac();
  const approval = approveMail();
  const send = (mail = MAIL, options: object = approval) => callTool(bench, TOOL.sendMail, mail, options);
  const refused = { error: expect.any(String) };
  const other = { ...MAIL, to: ['eve@example.test'] };
  expect([await send(MAIL, {}), await send(other), await send(MAIL, { ...approval, origin: BOB })]).toEqual([
    refused,
    refused,
    refused,
  ]);
  expect(asked(COMPOSE)).toEqual([]);

  const sent = { done: { outcome: 'sent', transport: 'accessibility', altered: [] } };
  expect(await Promise.all([send(), send()])).toContainEqual(sent);
  expect([await send(), await send(other)]).toEqual([sent, refused]);
  expect(asked(COMPOSE)).toMatchObject([{ ...MAIL, sendId: approval.approvalId, soleSender: true }]);
});

test('switching sending off at the last moment stops the mail', async () => {
  const { bench, script, switches, asked, approveMail } = await mac();
  script['device-tools/mail/accounts'] = () => {
    switches.canSend = false;
    return { accounts: [] };
  };
  expect(await callTool(bench, TOOL.sendMail, MAIL, approveMail())).toEqual({
    error: expect.stringContaining('off'),
  });
  expect(asked(COMPOSE)).toEqual([]);
});

test('once a mail is being composed, its outcome is what the Sent mailbox shows', async () => {
  const { bench, script, asked, approveMail } = await mac();
  const send = async () => (await callTool(bench, TOOL.sendMail, MAIL, approveMail())).done;
  script[COMPOSE] = async () => {
    await bench.ask({ kind: 'cancel', requestId: TOOL.sendMail });
    return { state: 'pressed', pressedAt: '2026-01-01T00:00:00Z' };
  };
  expect(await send()).toMatchObject({ outcome: 'sent', reason: 'cancel_failed (unknown_method)' });
  script[COMPOSE] = (_request, socket) => void socket.destroy();
  script[CHECK] = () => ({ state: 'elsewhere' });
  expect(await send()).toMatchObject({ outcome: 'unconfirmed', reason: 'sidecar_closed' });
  expect(asked(COMPOSE)).toHaveLength(2);
});

test('an app needs the user’s consent before and after the system’s prompt', async () => {
  const { bench, script, asked } = await mac();
  const read = (approvalId?: string) => callTool(bench, TOOL.readNotes, {}, { approvalId });
  const approvalId = bench.approve('use-app', 'com.apple.Notes');
  script['device-tools/status'] = () => ({ state: 'needs_permission' });
  script['device-tools/apple-events/run'] = () => ({ notes: [] });
  expect(await read()).toMatchObject({ ask: { name: 'Notes' } });
  script['device-tools/request-permission'] = () => ({ state: 'denied' });
  expect(await read(approvalId)).toEqual({ error: expect.stringContaining('Turn on Notes under Helper') });
  script['device-tools/request-permission'] = () => ({ state: 'ready' });
  expect(await read(approvalId)).toEqual({ done: { notes: [] } });
  script['device-tools/request-permission'] = async () => {
    await bench.ask({ kind: 'retire-approval', approvalId });
    return { state: 'ready' };
  };
  expect(await read(approvalId)).toHaveProperty('error');
  expect(asked('device-tools/apple-events/run')).toHaveLength(1);
});

test('a "never" that comes while a write is being prepared stops it', async () => {
  const { bench, script, asked } = await mac();
  script['device-tools/status'] = () => ({ state: 'ready' });
  script['device-tools/calendar/calendars'] = () => {
    bench.setSettings({ localToolPermission: 'never' });
    return { calendars: [] };
  };
  const approvalId = bench.approve('use-app', 'com.apple.iCal');
  const event = { title: 'Lunch', start: '2026-03-02' };
  expect(await callTool(bench, TOOL.writeCalendar, event, { approvalId })).toEqual({
    error: PERMISSION_REFUSAL,
  });
  expect(asked('device-tools/calendar/create')).toEqual([]);
});
