import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { Client } from '../../../client/client.ts';
import { createClient } from '../../../client/root/createClient.ts';
import { createTestHost, type TestHost } from '../../../client/testing/testHost.ts';
import { assembleDesktopClient } from '../../../client/transport/desktopClient.ts';
import {
  clearReadNotice,
  composerRegistryOf,
  clearComposerNoticesWithAccount,
  showComposerNotice,
} from '../composerRegistry.ts';
import type { DictationSnapshot } from '../../../client/speech/recording/dictationTypes.ts';
import { addFiles } from './addFiles.ts';
import { deliverDictatedText, draftOf, fillComposer, seedComposer } from './fillComposer.ts';
import { sendAfterFiles } from './sendAfterFiles.ts';
import { placeRecovery, handBackPrompt, prependRecovery } from './recoveries.ts';

let client: Client;
let dispose: () => void;
let host: TestHost;
beforeEach(async () => {
  host = createTestHost('ada');
  const { bridge } = host;
  ({ client, dispose } = createClient({ desktop: assembleDesktopClient(bridge), ports: bridge.ports }));
  await vi.waitUntil(() => client.boot.get().status === 'ready');
});
afterEach(() => dispose());

const draft = (prompt: string) => ({ prompt, attachments: [] });

test('a suggested prompt or one that comes back doesn’t overwrite the user’s draft', () => {
  client.drafts.setDraftText('a', { prompt: 'Mine' });
  fillComposer(client, { agentId: 'a', prompt: 'Suggested', fillsEmptyComposerOnly: true });
  handBackPrompt(client, 'a', draft('Unsent'));
  placeRecovery(
    client,
    { agentId: 'a', parkedSlotKey: 'a/fork/1', draft: { ...draft('Fork'), isFork: true } },
    'a',
  );
  expect(client.drafts.snapshotsFor('a').get()).toEqual({ draft: draft('Mine'), recovery: draft('Unsent') });
  prependRecovery(client, 'a');
  expect(client.drafts.snapshotsFor('a').get()).toEqual({ draft: draft('Unsent\n\nMine'), recovery: null });
});

test('a seeded prompt is added once after the user’s draft, which stays a reply', () => {
  client.drafts.setDraft('a', { ...draft('Mine'), replyToId: 'entry' });
  for (const agentId of ['a', 'a', 'b']) seedComposer(client, agentId, 'Seeded');
  expect(draftOf(client, 'a')).toEqual({ ...draft('Mine\n\nSeeded'), replyToId: 'entry' });
  expect(draftOf(client, 'b')).toEqual(draft('Seeded'));
});

test('a fill isn’t reported as the user’s typing', async () => {
  const reports: unknown[] = [];
  host.handlers.setComposingAgent = ({ composing }) => void reports.push(composing);
  const { agentId } = host.coordinatorOf('ada');
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === agentId);
  fillComposer(client, { agentId, prompt: 'Suggested' });
  for (const prompt of ['', 'Mine']) client.drafts.setDraftText(agentId, { prompt });
  await vi.waitUntil(() => reports.length >= 2);
  expect(reports).toEqual([false, true]);
});

test('the prompt of a refused fork moves to the empty main composer, and is only there', () => {
  const fork = { ...draft('Fork'), isFork: true };
  client.drafts.recoverDraft('a/fork/1', fork);
  placeRecovery(client, { agentId: 'a', parkedSlotKey: 'a/fork/1', draft: fork }, 'a');
  expect(draftOf(client, 'a')).toEqual(draft('Fork'));
  expect(client.drafts.snapshotsFor('a/fork/1').get()).toEqual({ draft: null, recovery: null });
});

test('dictation that ends after a switch of chats lands where it began, once', () => {
  const take = {
    takeId: 't',
    status: 'settling',
    pendingSend: false,
    sourceSlotKey: 'a',
    intent: 'dictation',
  } as const;
  const snapshots = createCell<DictationSnapshot>({
    phase: 'idle',
    take,
    startedAtMs: null,
    stream: null,
    fault: null,
  });
  const markDelivered = () => snapshots.update((now) => ({ ...now, take: { ...take, status: 'delivered' } }));
  client.drafts.setDraftText('a', { prompt: 'Buy' });
  for (const _ of [1, 2])
    deliverDictatedText(client, { snapshots, markDelivered }, { text: 'milk', fallbackSlotKey: 'b' });
  expect([draftOf(client, 'a').prompt, draftOf(client, 'b').prompt]).toEqual(['Buy milk', '']);
});

test('files keep their order whichever is ready first, the eleventh is refused, and a card photo isn’t described', async () => {
  const files = Array.from({ length: 11 }, (_, n) => new File(['x'], `${n}.png`));
  const described: string[] = [];
  const uploaded: string[] = [];
  const second = Promise.withResolvers<void>();
  const desktop: Client['desktop'] = Object.assign(Object.create(client.desktop), {
    signalBoxIntent: async () => {},
    async stageAttachmentFile({ filename }: { filename: string }) {
      if (filename === '0.png') await second.promise.then(() => new Promise(setImmediate));
      else second.resolve();
      return { ok: true, path: `/staged/${filename}` };
    },
    preuploadStagedAttachment: async ({ path }: { path: string }) => uploaded.push(path),
    precaptionStagedAttachment: async ({ path }: { path: string }) => described.push(path),
  });
  const features = { screenCardPhotos: async () => new Set(files.slice(1)) };
  await addFiles({ ...client, desktop }, features, { agentId: 'a', slotKey: 'a' }, files);

  expect(draftOf(client, 'a').attachments.map(({ name }) => name)).toEqual(
    files.slice(0, 10).map(({ name }) => name),
  );
  expect(composerRegistryOf(client).notices.get().get('a')).toContain('10');
  expect([described, uploaded]).toEqual([['/staged/0.png'], ['/staged/0.png']]);
});

test('files still being added count toward the limit, and a thread’s are uploaded for the thread', async () => {
  const landing = Promise.withResolvers<void>();
  const uploadedFor: unknown[] = [];
  const desktop: Client['desktop'] = Object.assign(Object.create(client.desktop), {
    signalBoxIntent: async () => {},
    stageAttachmentFile: ({ filename }: { filename: string }) =>
      landing.promise.then(() => ({ ok: true, path: `/staged/${filename}` })),
    preuploadStagedAttachment: async ({ sessionId }: { sessionId?: string }) => uploadedFor.push(sessionId),
  });
  const eight = (name: string) => Array.from({ length: 8 }, (_, n) => new File(['x'], `${name}${n}.txt`));
  const destination = { agentId: 'a', sessionId: 'task:t', slotKey: 'a/task/t' };
  const adding = ['first', 'second'].map((name) =>
    addFiles({ ...client, desktop }, {}, destination, eight(name)),
  );
  landing.resolve();
  await Promise.all(adding);
  expect(draftOf(client, 'a/task/t').attachments).toHaveLength(10);
  expect(uploadedFor).toEqual(Array.from({ length: 10 }, () => 'task:t'));
});

test('a composer’s notice is cleared when the account changes', async () => {
  clearComposerNoticesWithAccount(client);
  showComposerNotice(client, 'tamb:new-chat', 'payslip.zip is too large');
  host.signIn('bob');
  await vi.waitFor(() => expect(composerRegistryOf(client).notices.get().size).toBe(0));
});

test.each([
  ['it goes out once, with its file', ['Look', 'Look'], 'Look', 'ok', [['Look', 'photo.png']]],
  ['it goes out as sent again', ['Look', 'Look here'], 'Look here', 'ok', [['Look here', 'photo.png']]],
  ['it stays, since the user writes on', ['Look'], 'Look at', 'ok', []],
  ['it stays, since the file is refused', ['Look'], 'Look', 'damaged', []],
])('a prompt is sent while its file is on its way: %s', async (_, sentAs, promptThen, outcome, expected) => {
  const landing = Promise.withResolvers<void>();
  const desktop: Client['desktop'] = Object.assign(Object.create(client.desktop), {
    signalBoxIntent: async () => {},
    stageAttachmentFile: ({ filename }: { filename: string }) =>
      landing.promise.then(() =>
        outcome === 'ok' ? { ok: true, path: `/staged/${filename}` } : { ok: false, reason: outcome },
      ),
    preuploadStagedAttachment: async () => {},
    precaptionStagedAttachment: async () => {},
  });
  const sent: string[][] = [];
  const adding = addFiles({ ...client, desktop }, {}, { agentId: 'a', slotKey: 'a' }, [
    new File(['x'], 'photo.png'),
  ]);
  for (const prompt of sentAs) {
    client.drafts.setDraftText('a', { prompt });
    sendAfterFiles(client, 'a', () =>
      sent.push([prompt, ...draftOf(client, 'a').attachments.map(({ name }) => name)]),
    );
  }
  expect(sent).toEqual([]);
  client.drafts.setDraftText('a', { prompt: promptThen });
  landing.resolve();
  await adding;
  await vi.waitUntil(() => composerRegistryOf(client).waitingPrompts.get().size === 0);
  expect(sent).toEqual(expected);
});

test('sending a prompt at once keeps the notice that its file is missing', async () => {
  const desktop: Client['desktop'] = Object.assign(Object.create(client.desktop), {
    signalBoxIntent: async () => {},
    stageAttachmentFile: async () => ({ ok: false, reason: 'damaged' }),
  });
  await addFiles({ ...client, desktop }, {}, { agentId: 'a', slotKey: 'a' }, [new File(['x'], 'photo.png')]);
  const isNoticed = () => composerRegistryOf(client).notices.get().has('a');
  clearReadNotice(client, 'a');
  expect(isNoticed()).toBe(true);
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 5000);
  clearReadNotice(client, 'a');
  expect(isNoticed()).toBe(false);
});
