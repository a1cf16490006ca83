import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import {
  DraftsAndApprovalsMethods,
  OrvoBotLocalToolPermissionCardResolution as ToolResolution,
} from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { UserFormsMethods } from '../../proto/duzaziru/v1/user_forms_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp, type SeenEntry, type TailReply, type TestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

let stateFolder: string;
let cloud: LocalCloud;
let app: TestApp;
beforeAll(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'local-cloud-'));
  cloud = await startLocalCloud({ stateFolder, clock: hastyClock });
  app = await openTestApp(cloud);
});
afterAll(() => rm(stateFolder, { recursive: true }));

interface Card {
  agentId: string;
  entryId: string;
  requestId: string;
}

const secret = 'open sesame';
const values = { street: '4 Quay Road', day: '', doorCode: secret };
const email = { from: 'ada@example.test', to: ['bo@example.test'], subject: 'Friday', body: 'Please come.' };
const server = {
  turns: () => app.client('OrvoBotService', ChatTurnsMethods),
  forms: () => app.client('OrvoBotService', UserFormsMethods),
  requests: () => app.client('OrvoBotService', DraftsAndApprovalsMethods),
};

/** The prompt; the answer to either Bot; the settled entry. */
const cards: [string, Record<'box' | 'server', (card: Card) => Promise<object>>, object][] = [
  [
    'tool',
    {
      box: (card) => app.command('resolveLocalToolPermission', { ...card, resolution: 'allow-once' }),
      server: (card) =>
        server
          .requests()
          .resolveOrvoBotLocalToolPermission({ ...card, resolution: ToolResolution.ALLOW_ONCE }),
    },
    { message: { ask: { status: 'approved' } } },
  ],
  [
    'form',
    {
      box: (card) => app.command('submitUserForm', { ...card, values }),
      server: (card) => server.forms().submitOrvoBotUserForm({ ...card, values }),
    },
    {
      formResolution: 'submitted',
      formFieldOutcomes: [
        { id: 'street', filled: false, fillFailed: true },
        { id: 'doorCode', filled: true },
      ],
    },
  ],
  [
    'secret',
    {
      box: (card) => app.command('submitSecret', { ...card, value: secret }),
      server: (card) => server.turns().submitOrvoBotSecret({ ...card, value: secret }),
    },
    { secretProvided: true },
  ],
  [
    'draft email',
    {
      box: (card) => app.command('sendDraft', { ...card, draft: { type: 'email-draft', draft: email } }),
      server: (card) =>
        server.requests().sendOrvoBotDraft({ ...card, draft: { case: 'email', value: email } }),
    },
    { draftSendState: 'sent', message: { draft: email } },
  ],
  [
    'draft slack',
    {
      box: (card) => app.command('discardDraft', card),
      server: (card) => server.requests().discardOrvoBotDraft(card),
    },
    { draftSendState: 'discarded' },
  ],
];

const rows = cards.flatMap(([prompt, answers, settled]) =>
  (['box', 'server'] as const).map((place) => ({
    prompt,
    agentId: botIds[place],
    answer: answers[place],
    settled,
  })),
);

const entriesOf = async (agentId: string): Promise<SeenEntry[]> => {
  if (agentId === botIds.box)
    return (await app.command<TailReply>('getAgentTranscriptTail', { id: agentId, limit: 9 })).entries;
  const transcripts = app.client('OrvoBotService', TranscriptsMethods);
  const { entries } = await transcripts.listOrvoBotTranscriptEntries({ agentId, limit: 9 });
  return entries.reverse().map(({ body }) => JSON.parse(new TextDecoder().decode(body)));
};

test.each(rows)(
  '$agentId waits for the answer to "$prompt"',
  async ({ prompt, agentId, answer, settled }) => {
    const clientNonce = `${agentId} ${prompt}`;
    if (agentId === botIds.box) await app.command('sendPrompt', { agentId, prompt, clientNonce });
    else await server.turns().sendOrvoBotUserMessage({ agentId, text: prompt, messageId: clientNonce });
    const [asked] = (await entriesOf(agentId)).slice(-1);
    const { requestId = '' } = asked?.message?.ask ?? {};
    const card = { agentId, entryId: asked?.id ?? '', requestId };

    const isTaken = expect.objectContaining(prompt === 'tool' ? { dispatched: true } : { accepted: true });
    expect(await answer(card)).toEqual(isTaken);
    await vi.waitFor(async () =>
      expect((await entriesOf(agentId)).slice(-2)).toMatchObject([
        { id: asked?.id, ...settled },
        { streaming: false, message: { type: 'text' } },
      ]),
    );
    const after = await entriesOf(agentId);
    expect(await answer(card)).toEqual(isTaken);
    expect(await entriesOf(agentId)).toEqual(after);
  },
);

test('a second answer is refused, and submitting no values leaves a form open', async () => {
  const draft = (await entriesOf(botIds.box)).findLast((entry) => entry.draftSendState === 'discarded');
  const late = { agentId: botIds.box, entryId: draft?.id, draft: { type: 'slack-draft', draft: {} } };
  expect(await app.command('sendDraft', late)).toMatchObject({ accepted: false, refusal: {} });

  await app.command('sendPrompt', { agentId: botIds.box, prompt: 'form', clientNonce: 'open' });
  const [form] = (await entriesOf(botIds.box)).slice(-1);
  const card = { agentId: botIds.box, entryId: form?.id };
  expect(await app.command('submitUserForm', { ...card, values: {} })).toEqual({ accepted: true });
  expect(await entriesOf(botIds.box)).toContainEqual(form);
  await app.command('dismissUserForm', { ...card, mode: 'dismissed' });
  expect(await entriesOf(botIds.box)).toContainEqual({ ...form, formResolution: 'dismissed' });
});

test('neither Bot asks for permission on a computer set to "never"', async () => {
  const machineId = 'closed-to-bots';
  await app.command('setHostSettings', {
    localToolPermissionMachineId: machineId,
    localToolPermission: 'never',
  });
  const text = 'tool read';
  await app.command('sendPrompt', { agentId: botIds.box, prompt: text, machineId, clientNonce: 'read' });
  const messageId = 'read too';
  await server.turns().sendOrvoBotUserMessage({ agentId: botIds.server, text, machineId, messageId });
  for (const agentId of [botIds.box, botIds.server])
    await vi.waitFor(async () =>
      expect((await entriesOf(agentId)).at(-1)).toMatchObject({
        message: { content: expect.stringContaining(PERMISSION_REFUSAL) },
      }),
    );
});

test('the steps of a carry-over can be answered only once, and in order', async () => {
  const agentId = botIds.server;
  await server.turns().sendOrvoBotUserMessage({ agentId, text: 'setup', messageId: 'setup' });
  const eventId = (await entriesOf(agentId)).at(-2)?.id;
  const answer = async (kind: string, value: string) =>
    (
      await app
        .client('OrvoBotService', ChatTurnsMethods)
        .respondOrvoBotWidget({ agentId, entryId: `${eventId}#${kind}`, value })
    ).accepted;

  expect(await answer('files', 'picked:0/2')).toBe(false);
  expect(await answer('memories', 'carried:2')).toBe(true);
  const after = await entriesOf(agentId);
  expect(after.at(-1)?.id).toBe(`setup:${eventId}:memories`);
  expect([await answer('memories', 'carried:2'), await answer('memories', 'none')]).toEqual([true, false]);
  expect(await entriesOf(agentId)).toEqual(after);
});

test('a draft that was passed over can still be sent, and its Bot writes nothing more', async () => {
  const agentId = botIds.box;
  await app.command('sendPrompt', { agentId, prompt: 'draft', clientNonce: 'a draft' });
  const entryId = (await entriesOf(agentId)).at(-1)?.id;
  await app.command('sendPrompt', { agentId, prompt: 'Hello', clientNonce: 'something else' });
  await vi.waitFor(async () =>
    expect((await entriesOf(agentId)).at(-1)).toMatchObject({ message: { content: 'Hello' } }),
  );
  const draft = { type: 'email-draft', draft: email };
  expect(await app.command('sendDraft', { agentId, entryId, draft })).toMatchObject({ accepted: true });
  expect((await entriesOf(agentId)).at(-1)).toMatchObject({ message: { content: 'Hello' } });
});

test('values typed into a form or as a secret are stored nowhere', async () => {
  expect(JSON.stringify(await cloud.control.calls())).not.toContain(secret);
  await cloud.stop();
  const world = await readFile(join(stateFolder, 'world.json'), 'utf8');
  expect(world).toContain('secretProvided');
  expect(world).not.toContain(secret);
});
