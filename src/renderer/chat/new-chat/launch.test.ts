import { expect, test, vi } from 'vitest';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { launcherStateOf } from '../../client/launcher/useLauncher.ts';
import { creationSlotKey, NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { addFiles, changeAttachments } from '../composer/intake/addFiles.ts';
import { draftOf } from '../composer/intake/fillComposer.ts';
import { sendAfterFiles } from '../composer/intake/sendAfterFiles.ts';
import { firstMessageOf } from './firstMessage.ts';
import { launchGroup } from './launchGroup.ts';
import { launchSingleRecipient } from './launchRecipient.ts';
import { launchTeamBot } from './launchTeamBot.ts';
import { launchTeammate } from './launchTeammate.ts';
import { endStaging } from './staging.ts';

async function openLauncher(prompt = 'Hello') {
  const host = createTestHost();
  const box = host.coordinatorOf('ada');
  const asked: Record<string, unknown>[] = [];
  box.answers.createAgent = (args) => {
    asked.push(args);
    return { agent: { id: `made-${String(args.name)}` } };
  };
  box.answers.kickstartAgent = () => null;
  const { client, clock } = await openTestClient(host, createManualClock());
  await expect.poll(client.selection.readCurrentAgentId).toBe(box.agentId);
  box.goLive();
  client.launcher.open();
  client.drafts.setDraftText(NEW_CHAT_SLOT_KEY, { prompt });
  return {
    host,
    box,
    client,
    clock,
    asked,
    create: (name = 'Fern') =>
      launchSingleRecipient(client, { kind: 'new', name }, firstMessageOf(client, 'send')),
    promptIn: (slotKey: string) => draftOf(client, slotKey).prompt,
    staged: () => launcherStateOf(client.launcher.snapshots.get()).staged!,
  };
}

test('a new Bot gets the first message once, and its composer what was typed meanwhile', async () => {
  const { box, client, asked, create, promptIn, staged } = await openLauncher();
  const launch = create();
  client.drafts.setDraftText(creationSlotKey(staged().clientNonce), { prompt: 'And also' });
  expect(await launch).toBe('made-Fern');
  await expect.poll(box.prompts).toEqual(['Hello']);
  expect([promptIn(NEW_CHAT_SLOT_KEY), promptIn('made-Fern')]).toEqual(['', 'And also']);
  expect(asked).toMatchObject([{ isKickstartRequested: false }]);
  expect(box.calls).not.toContain('kickstartAgent');
  expect(client.launcher.snapshots.get()).toMatchObject({ phase: 'closed', creation: null });
});

test('a file that lands while the Bot is made goes to its composer, and leaves no copy of the message', async () => {
  const { box, client, create } = await openLauncher();
  const launch = create();
  const film = { path: '/staged/film.mp4', name: 'film.mp4' };
  changeAttachments(client, NEW_CHAT_SLOT_KEY, () => [film]);
  await launch;
  await expect.poll(box.prompts).toEqual(['Hello']);
  expect(client.drafts.hasUnsentDraft(NEW_CHAT_SLOT_KEY)).toBe(false);
  expect(draftOf(client, 'made-Fern')).toEqual({ prompt: '', attachments: [film] });
});

test('a file that arrives after the launch goes to the launched chat, and a prompt there waits for it', async () => {
  const { host, box, client } = await openLauncher();
  const staging = Promise.withResolvers<void>();
  host.handlers.stageAttachmentBytes = async ({ filename }) => {
    if (filename === 'film.mp4') await staging.promise;
    return { ok: true, path: `/staged/${String(filename)}` };
  };
  const addFile = (name: string) =>
    addFiles(client, {}, { agentId: null, slotKey: NEW_CHAT_SLOT_KEY }, [new File(['x'], name)]);
  const otis = await vi.waitUntil(() => client.roster.agentNow(box.agentId));
  const film = addFile('film.mp4');
  await new Promise(setImmediate);
  await launchSingleRecipient(client, { ...otis, kind: 'agent' }, firstMessageOf(client, 'open'));
  const sent = Promise.withResolvers<unknown>();
  sendAfterFiles(client, box.agentId, () => sent.resolve(draftOf(client, box.agentId).attachments));
  client.launcher.open();
  client.drafts.setDraftText(NEW_CHAT_SLOT_KEY, { prompt: 'To another' });
  await addFile('list.txt');
  staging.resolve();
  await film;
  expect(await sent.promise).toMatchObject([{ name: 'film.mp4' }]);
  expect(draftOf(client, NEW_CHAT_SLOT_KEY)).toMatchObject({
    prompt: 'To another',
    attachments: [{ name: 'list.txt' }],
  });
});

test('a sent first message isn’t left in a new chat if its window closed before clearing it away', async () => {
  const { host, box, client } = await openLauncher();
  const otis = await vi.waitUntil(() => client.roster.agentNow(box.agentId));
  const { writeClientPersistence: write, removeClientPersistence: remove } = host.handlers;
  const lastWrite = Promise.withResolvers<void>();
  const never = () => new Promise(() => {});
  host.handlers.writeClientPersistence = (args) => {
    write?.(args);
    if (!String(args.key).includes('/send-journal/')) return null;
    Object.assign(host.handlers, { writeClientPersistence: never, removeClientPersistence: never });
    lastWrite.resolve();
    return never();
  };
  void launchSingleRecipient(client, { ...otis, kind: 'agent' }, firstMessageOf(client, 'send'));
  await lastWrite.promise;
  client.sendJournal.dispose();
  client.drafts.dispose();
  Object.assign(host.handlers, { writeClientPersistence: write, removeClientPersistence: remove });

  const { client: next } = await openTestClient(host, createManualClock());
  await expect.poll(box.prompts).toEqual(['Hello']);
  expect(next.drafts.hasUnsentDraft(NEW_CHAT_SLOT_KEY)).toBe(false);
});

test('a Bot that is given to a team lives on the server, and a name that is too long is cut', async () => {
  const { client, asked } = await openLauncher('');
  await launchTeammate(client, { name: ` ${'x'.repeat(300)}`, teamBotTeamId: 7 });
  expect(asked).toMatchObject([{ name: 'x'.repeat(255), teamBotTeamId: 7, harness: 'temporal' }]);
});

test('a name that reads as a request is the first message too', async () => {
  const { box, create } = await openLauncher('');
  await create('Rain?');
  await expect.poll(box.prompts).toEqual(['Rain?']);
});

test('an attempt that was given up sends nothing, and the next asks for the same Bot', async () => {
  const { box, client, clock, asked, create, promptIn, staged } = await openLauncher();
  const release = box.hold();
  const slow = create();
  await clock.advance(20_000);
  expect(staged().isTimedOut).toBe(true);
  endStaging(client, staged(), 'edit');
  release();
  expect(await slow).toBeNull();
  expect(promptIn(NEW_CHAT_SLOT_KEY)).toBe('Hello');

  await create();
  await expect.poll(box.prompts).toEqual(['Hello']);
  expect(asked.map(({ clientNonce }) => clientNonce)).toEqual([asked[0]?.clientNonce, asked[0]?.clientNonce]);
});

test('a user who has gone to another chat stays there, and the message still goes out', async () => {
  const { box, client, create } = await openLauncher();
  const launch = create();
  client.selection.select(box.agentId);
  await launch;
  await expect.poll(box.prompts).toEqual(['Hello']);
  expect(client.selection.readCurrentAgentId()).toBe(box.agentId);
});

test('a refused message lands in the composer of its chat', async () => {
  const { box, client, create, promptIn } = await openLauncher();
  box.nextReplies.push({ code: 'gateway-command', message: 'No.', failureCode: 'send/message-too-long' });
  await create();
  await expect.poll(() => client.drafts.snapshotsFor('made-Fern').get().recovery?.prompt).toBe('Hello');
  expect(promptIn(NEW_CHAT_SLOT_KEY)).toBe('');
});

test('after a change of account, the message and what was typed meanwhile stay with their account', async () => {
  const { host, box, client, create, promptIn, staged } = await openLauncher();
  const release = box.hold();
  const launch = create();
  client.drafts.setDraftText(creationSlotKey(staged().clientNonce), { prompt: 'And also' });
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  release();
  expect(await launch).toBeNull();
  expect([box.prompts(), host.coordinatorOf('bob').prompts()]).toEqual([[], []]);
  expect(promptIn(NEW_CHAT_SLOT_KEY)).toBe('');
  host.signIn('ada');
  await expect.poll(() => promptIn(NEW_CHAT_SLOT_KEY)).toBe('Hello\n\nAnd also');
});

test('what is typed for a Bot that is being made is stored as its window closes, and still reaches the Bot', async () => {
  const { host, client, create, promptIn, staged } = await openLauncher();
  const launch = create();
  client.drafts.setDraftText(creationSlotKey(staged().clientNonce), { prompt: 'And also' });
  client.drafts.keepForNewChat();
  await client.drafts.settled();
  expect([...host.stored.values()].join()).toContain('And also');
  await launch;
  expect([promptIn(NEW_CHAT_SLOT_KEY), promptIn('made-Fern')]).toEqual(['', 'And also']);
});

test('a refused group deletes only its new members, and keeps the message', async () => {
  const { box, client, promptIn, staged } = await openLauncher();
  const deleted: unknown[] = [];
  box.answers.deleteAgents = ({ ids }) => {
    deleted.push(ids);
    return { transcript: [] };
  };
  const old = { kind: 'agent', id: box.agentId, name: 'ada', avatarDataUrl: null } as const;
  await launchGroup(client, [old, { kind: 'new', name: 'Fern' }], firstMessageOf(client, 'send'));
  await expect.poll(() => deleted).toEqual([['made-Fern']]);
  expect(staged()).toMatchObject({ name: 'ada and Fern', outcome: 'failed' });
  expect(promptIn(NEW_CHAT_SLOT_KEY)).toBe('Hello');
});

test.for([
  ['is discarded when sharing has been turned off', false, [['made-New team bot']], NEW_CHAT_SLOT_KEY],
  ['stays when sharing only failed', true, [], 'made-New team bot'],
] as const)('a team Bot %s, and what was typed is kept', async ([, staysAllowed, discarded, keptIn]) => {
  const { host, box, client, promptIn, staged } = await openLauncher('');
  const deleted: unknown[] = [];
  box.answers.deleteAgents = ({ ids }) => {
    deleted.push(ids);
    return { transcript: [] };
  };
  let teamBotSharingAllowed = true;
  host.handlers.getTeamMemberPolicy = () => ({ teamBotSharingAllowed });
  host.handlers.setOrvoBotAgentVisibility = () => {
    teamBotSharingAllowed = staysAllowed;
    throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: 'No.' });
  };
  const launch = launchTeamBot(client);
  client.drafts.setDraftText(creationSlotKey(staged().clientNonce), { prompt: 'Meanwhile' });
  expect((await launch).kind).toBe(staysAllowed ? 'launched' : 'held');
  await expect.poll(() => deleted).toEqual(discarded);
  expect(promptIn(keptIn)).toBe('Meanwhile');
});

test('a team Bot goes to the team in which it was begun', async () => {
  const { host, client } = await openLauncher('');
  client.team.ingestChanged({ selectedTeamId: 7, fallback: null });
  host.handlers.getTeamMemberPolicy = () => {
    client.team.ingestChanged({ selectedTeamId: 8, fallback: null });
    return { teamBotSharingAllowed: true };
  };
  const share = vi.fn<(args: object) => object>(() => ({ kind: 'updated' }));
  host.handlers.setOrvoBotAgentVisibility = share;
  await launchTeamBot(client);
  expect(share.mock.calls).toMatchObject([[{ teamId: 7 }]]);
});
