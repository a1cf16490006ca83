import { randomBytes } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { PREPARER_CHANNEL } from '../../../contracts/bridges/imagePreparer.ts';
import { authPaths } from '../../../contracts/host/backendWire.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { installEdgeFailureLog } from '../../../foundation/errors/edgeFailures.ts';
import { frameAddressOf } from '../../../foundation/frames/contentFrames.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { STORE_ATTACHMENT_LIMITS } from '../../../foundation/model/files/attachmentLimits.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { registerAppSchemes } from '../../../main-core/windows/appSchemes.ts';
import type { PresentAccount } from '../../accounts/accountTracker.ts';
import { openBoxBench } from '../../box/testing/boxBench.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { EdgeSenderFacts } from '../../main-edge/callerFacts.ts';
import { createTelemetry } from '../../telemetry/telemetry.ts';
import { createLibraryAndMediaArea } from '../area.ts';
import { createAttachmentsArea } from './area.ts';

/** How far this computer's clock is ahead. */
let clockLeadMs = 0;

/** The host's attachments over a real coordinator and real sockets to the local cloud. */
async function openHost() {
  const bench = await openBoxBench();
  const { access, folder } = bench;
  const slot = await bench.signIn('ada@example.test');
  const box = await bench.start();
  await box.legs.whenLiveSession();
  const user: { target: string | null; onAsked?: () => void } = { target: null };
  const { runtime, page } = createRuntimeDouble({
    world: {
      pickTarget() {
        user.onAsked?.();
        return user.target;
      },
      pickFile: () => user.target,
      playHiddenPage: ({ bridge }) =>
        bridge.onTold(PREPARER_CHANNEL, (request, [port]) => {
          const { bytes, mimeHint } = request as { bytes: Uint8Array; mimeHint?: string };
          const isPicture = bytes[0] === 0x89;
          port!.postMessage(
            isPicture ? { kind: 'prepared', dataUrl: `data:,${mimeHint}` } : { kind: 'undecodable' },
          );
        }),
    },
  });
  registerAppSchemes(runtime.schemes);
  const arrivals = createListeners<[PresentAccount]>();
  const adopt = (slot: string) =>
    arrivals.tell({ slot, scope: accountScopeOfPrincipal({ principal: slot }) });
  const media = createLibraryAndMediaArea({
    core: { runtime },
    accounts: { access, tracker: { follow: arrivals.add } },
  });
  const events: unknown[] = [];
  const { handlers, isTransferring, noteAccountDeparted } = createAttachmentsArea({
    core: {
      runtime,
      clock: { ...realClock, now: () => realClock.now() + clockLeadMs },
      folders: { userData: folder, dataRoot: folder, pages: folder },
      texts: englishTexts,
      emitToPages: (_, payload) => void events.push(payload),
    },
    access,
    box: box.legs,
    media,
    telemetry: createTelemetry({ senders: null, onRefused: (what) => expect.fail(what) }),
  });
  adopt(slot);
  const all = Object.assign({}, ...handlers) as MainEdgeHandlers;
  const ask = <Method extends keyof MainEdgeHandlers>(
    method: Method,
    args: Parameters<MainEdgeHandlers[Method]>[0],
    caller: Partial<EdgeSenderFacts> = {},
  ) => all[method](args as never, caller as EdgeSenderFacts) as ReturnType<MainEdgeHandlers[Method]>;
  const window = runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
  return {
    ...bench,
    slot,
    user,
    depart() {
      media.noteAccountDeparted();
      noteAccountDeparted?.();
    },
    adopt,
    events,
    ask,
    isTransferring,
    page: page(window.page),
    control: bench.cloud.control,
  };
}

let host: Awaited<ReturnType<typeof openHost>>;
beforeAll(async () => void (host = await openHost()));
afterAll(() => host.close());

let callsBefore = 0;
beforeEach(async () => {
  await host.control.clearFaults();
  callsBefore = (await host.control.calls()).length;
  host.events.length = 0;
});
const calls = async (name: RegExp) =>
  (await host.control.calls())
    .slice(callsBefore)
    .map(({ call }) => call)
    .filter((call) => name.test(call));

async function stage(filename: string, bytes: Uint8Array = randomBytes(100)) {
  const staged = await host.ask('stageAttachmentBytes', { filename, bytes });
  if (!staged.ok) throw new Error(staged.reason);
  const { path } = staged;
  const commit = (agentId = botIds.server, more = {}) =>
    host.ask('commitStagedAttachments', {
      agentId,
      paths: [path],
      filenames: [filename],
      storeRouted: agentId === botIds.server,
      progressKey: 'key',
      ...more,
    });
  return { path, commit, send: async (agentId?: string) => (await commit(agentId))![0]! };
}

test('the first file in an account’s store shows at once, though there was no store just before', async () => {
  const read = (path: string) => host.ask('readAttachmentText', { path, viewSlot: host.slot });
  expect(await read(`/agents/${botIds.server}/attachments/none.txt`)).toBeNull();
  const file = await stage('notes.txt', Buffer.from('Peas'));
  expect(await read(await file.send())).toMatchObject({ text: 'Peas' });
});

test.each([500, 403])('of a file in parts, only the part that meets a %i is sent again', async (status) => {
  const bytes = randomBytes(10 * 64 * 1024 + 5);
  await host.control.setFault({ call: '/parts/3', times: 1, does: { kind: 'answer', status } });
  const path = await (await stage('parts-a.pdf', bytes)).send();

  const parts = await calls(/^\/parts/);
  expect([parts.length, parts.filter((part) => part === '/parts/3').length]).toEqual([12, 2]);
  const read = await host.ask('readAttachmentBytes', { path });
  expect(read?.kind === 'bytes' && bytes.equals(read.bytes)).toBe(true);
  expect([host.events[0], host.events.at(-1)]).toMatchObject([{ fraction: 0 }, { fraction: 1 }]);
});

test('files are uploaded, whole and in parts, though this computer’s clock is a day ahead', async () => {
  clockLeadMs = DAY_MS;
  onTestFinished(() => void (clockLeadMs = 0));
  const bytes = randomBytes(100_000);
  await (await stage('whole.pdf', bytes)).send();
  await (await stage('parts-whole.pdf', bytes)).send();
  expect(await calls(/^\/parts|^Presign/)).toHaveLength(1 + 1 + 2);
});

test('a file is uploaded although its upload session ended while the computer slept', async () => {
  const bytes = randomBytes(5 * 64 * 1024);
  await host.control.setFault({ call: '/parts/3', times: 1, does: { kind: 'answer', status: 500 } });
  const path = (await stage('parts-night.pdf', bytes)).send();
  onTestFinished(() => void (clockLeadMs = 0));
  await vi.waitUntil(() => host.events.length > 1, { interval: 1 });
  clockLeadMs = DAY_MS;
  const read = await host.ask('readAttachmentBytes', { path: await path });
  expect(read?.kind === 'bytes' && bytes.equals(read.bytes)).toBe(true);
  expect(await calls(/^Begin/)).toHaveLength(2);
});

test('a file is uploaded once, ahead of the send that stores it, and again for another conversation', async () => {
  const { path, commit } = await stage('once.txt');
  await host.ask('preuploadStagedAttachment', { agentId: botIds.server, path, filename: 'once.txt' });
  await vi.waitUntil(async () => (await calls(/^\/parts/)).length === 1);
  expect(await calls(/^Complete/)).toEqual([]);
  expect(await commit()).toEqual(await commit());
  expect(await calls(/^\/parts|^Complete/)).toHaveLength(2);
  await commit(botIds.server, { sessionId: 'task' });
  expect(await calls(/^\/parts/)).toHaveLength(2);
});

test('discarding a file that was uploaded ahead is reported, unless its message was sent', async () => {
  const failures: string[] = [];
  installEdgeFailureLog(({ leg, errorClass }) => void failures.push(`${leg} ${errorClass}`));
  onTestFinished(() => installEdgeFailureLog(null));
  const unsent = () => failures.filter((failure) => failure === 'store-preupload unsent-commit').length;
  const [{ path, commit }, gone] = [await stage('one.txt'), await stage('two.txt')];
  const preupload = { agentId: botIds.server, path, filename: 'one.txt' };
  await host.ask('preuploadStagedAttachment', preupload);
  await host.ask('discardStagedAttachment', { path: gone.path });
  const both = { paths: [path, gone.path], filenames: ['one.txt', 'two.txt'] };
  await expect(commit(botIds.server, both)).rejects.toMatchObject({ code: 'attachments/missing' });
  await host.ask('discardStagedAttachment', { path });
  expect(unsent()).toBe(1);

  const sent = await stage('one.txt');
  await host.ask('preuploadStagedAttachment', { ...preupload, path: sent.path });
  await sent.send();
  await host.ask('discardStagedAttachment', { path: sent.path });
  expect(unsent()).toBe(1);
});

test('discarding a file aborts its upload, and touches nothing outside the staging folder', async () => {
  const { path, commit } = await stage('gone.txt');
  await host.ask('preuploadStagedAttachment', { agentId: botIds.server, path, filename: 'gone.txt' });
  await vi.waitUntil(async () => (await calls(/^\/parts/)).length === 1);
  await host.ask('discardStagedAttachment', { path });
  await vi.waitUntil(async () => (await calls(/^Abort/)).length === 1);
  await expect(commit()).rejects.toMatchObject({ code: 'attachments/missing' });

  const name = path.split('/').at(-1)!;
  writeFileSync(join(host.folder, name), 'secret');
  for (const outside of [join(host.folder, name), `${host.folder}/staged-attachments/../${name}`]) {
    await host.ask('discardStagedAttachment', { path: outside });
    expect(await commit(botIds.server, { paths: [outside] })).toBeNull();
  }
  expect(readFileSync(join(host.folder, name), 'utf8')).toBe('secret');
});

test.each([
  ['a box Bot, with the store down', 'a.txt', botIds.box, 'unavailable', 'box'],
  ['a Server Bot, with the store down', 'a.txt', botIds.server, 'unavailable', 'later'],
  ['a Server Bot, with a sign-in to be renewed', 'a.txt', botIds.server, 'unauthenticated', 'later'],
  ['a Server Bot, refused', 'a.txt', botIds.server, 'permission_denied', 'attachments/upload-failed'],
  ['a Server Bot whose backend chooses the box', 'box-a.txt', botIds.server, null, 'box'],
  ['a full store', 'full-a.txt', botIds.box, null, 'attachments/store-full'],
] as const)('where a file goes for %s', async (_, name, agentId, refusal, wanted) => {
  if (refusal)
    await host.control.setFault({ call: 'BeginOrvoBotAttachmentUpload', does: backendRefusal(refusal) });
  const text = 'é'.repeat(600_000);
  const outcome = await (await stage(name, Buffer.from(text)))
    .commit(agentId)
    .catch((error: { code: string }) => error.code);
  expect(Array.isArray(outcome) ? 'box' : (outcome ?? 'later')).toBe(wanted);
  expect(await calls(/^uploadAttachmentChunk/)).toHaveLength(wanted === 'box' ? 2 : 0);
  if (Array.isArray(outcome))
    expect(await host.ask('readAttachmentText', { path: outcome[0]!, agentId })).toMatchObject({
      truncated: true,
      bytes: 1_200_000,
    });
});

test('a file waits, as its message does, while the sign-in can’t be renewed', async () => {
  await host.signInLongAgo(host.auth, 'ada@example.test');
  await host.control.setFault({ call: authPaths.refresh, does: { kind: 'answer', status: 503 } });
  const { commit } = await stage('night.txt');
  expect(await commit()).toBeNull();
  await host.control.clearFaults();
  expect(await commit()).toHaveLength(1);
});

test.each(['film.mp4', 'box-film.mp4'])(
  'a player seeks in %s without asking the backend again',
  async (name) => {
    const bytes = randomBytes(5000);
    const source = await (await stage(name, bytes)).send(botIds.box);
    const { src } = (await host.ask('resolveAttachmentMedia', { source }))!;
    const seek = (range: string) => host.page.fetch(src, { headers: { range } });
    const part = await seek('bytes=4000-');
    expect([part.status, part.headers.get('content-type')]).toEqual([206, 'video/mp4']);
    expect(bytes.subarray(4000).equals(await part.bytes())).toBe(true);
    expect((await seek('bytes=6000-')).headers.get('content-range')).toBe('bytes */5000');
    expect(await calls(/^Resolve/)).toHaveLength(1);
  },
);

test('simultaneous reads share a call, and an address that is refused is resolved once more', async () => {
  const paths = [
    await (await stage('a.txt', Buffer.from('A'))).send(),
    await (await stage('b.txt', Buffer.from('B'))).send(),
  ];
  const readAll = () =>
    Promise.all([...paths, ...paths].map((path) => host.ask('readAttachmentText', { path })));
  expect(await readAll()).toMatchObject(['A', 'B', 'A', 'B'].map((text) => ({ text })));
  expect(await calls(/^Resolve/)).toHaveLength(1);
  await host.control.setFault({ call: '/object', times: 1, does: { kind: 'answer', status: 403 } });
  expect(await readAll()).toMatchObject(['A', 'B', 'A', 'B'].map((text) => ({ text })));
  expect(await calls(/^Resolve/)).toHaveLength(2);
});

test('a file can be read again once the backend answers', async () => {
  const path = await (await stage('notes.txt', Buffer.from('N'))).send();
  const call = 'ResolveOrvoBotAttachmentReads';
  await host.control.setFault({ call, does: { kind: 'answer', status: 503 } });
  await expect(host.ask('readAttachmentText', { path })).rejects.toThrow();
  await host.control.clearFaults();
  expect(await host.ask('readAttachmentText', { path })).toMatchObject({ text: 'N' });
});

test('the largest picture that can be attached also shows', async () => {
  const picture = sharp({ create: { width: 8, height: 4, channels: 3, background: 'red' } });
  const bytes = Buffer.alloc(STORE_ATTACHMENT_LIMITS.forName('a.png'));
  (await picture.png().toBuffer()).copy(bytes);
  const source = await (await stage('a.png', bytes)).send();
  expect(await host.ask('resolveAttachmentMedia', { source })).toMatchObject({ width: 8, height: 4 });
});

test('a download that breaks off leaves the file that was there', async () => {
  const bytes = randomBytes(1_500_000);
  const path = await (await stage('data.xyz', bytes)).send();
  const folder = join(host.folder, 'saved');
  mkdirSync(folder);
  expect(await host.ask('downloadAttachment', { path })).toBe('cancelled');
  const target = (host.user.target = join(folder, 'data.xyz'));
  writeFileSync(target, 'mine');

  await host.control.setFault({ call: '/object', times: 1, does: { kind: 'wait', ms: 0 } });
  await host.control.setFault({ call: '/object', times: 1, does: { kind: 'answer', status: 500 } });
  expect(await host.ask('downloadAttachment', { path })).toBe('failed');
  expect([readdirSync(folder), readFileSync(target, 'utf8')]).toEqual([['data.xyz'], 'mine']);
  expect(await host.ask('downloadAttachment', { path })).toBe('saved');
  expect(readFileSync(target).equals(bytes)).toBe(true);

  writeFileSync(target, 'mine');
  host.user.onAsked = () => {
    expect(host.isTransferring?.()).toBe(true);
    host.depart();
    host.adopt('next');
  };
  expect(await host.ask('downloadAttachment', { path })).toBe('failed');
  expect([readFileSync(target, 'utf8'), host.isTransferring?.()]).toEqual(['mine', false]);
  delete host.user.onAsked;
  host.adopt(host.slot);
});

test('only a staged file can be extended', async () => {
  const { path } = await stage('pieces', Buffer.from('one, '));
  await host.ask('extendStagedAttachment', { path, bytes: Buffer.from('two') });
  expect(readFileSync(path, 'utf8')).toBe('one, two');
  const foreign = join(host.folder, 'own.txt');
  writeFileSync(foreign, 'mine');
  await expect(
    host.ask('extendStagedAttachment', { path: foreign, bytes: Buffer.from('!') }),
  ).rejects.toThrow();
  expect(readFileSync(foreign, 'utf8')).toBe('mine');
});

test('an unusable file is refused with the reason, and leaves nothing behind', async () => {
  const root = join(host.folder, 'staged-attachments');
  rmSync(root, { recursive: true, force: true });
  const pngOf = (edge: string) =>
    Buffer.from(`89504e470d0a1a0a0000000d49484452${edge}${edge}0806000000`, 'hex');
  const results = await Promise.all([
    host.ask('stageAttachmentBytes', { filename: 'a.txt', bytes: new Uint8Array() }),
    host.ask('stageAttachmentBytes', { filename: 'a.pdf', bytes: new Uint8Array(50 * 1024 * 1024 + 1) }),
    host.ask('stageAttachmentBytes', { filename: 'a.png', bytes: pngOf('00000010') }),
    host.ask('stageAttachmentBytes', { filename: 'a.png', bytes: pngOf('00010000') }),
    host.ask('stageAttachmentBytes', { filename: '../a.txt', bytes: new Uint8Array(1) }),
    host.ask('stageAttachmentPath', { filename: 'a.txt', sourcePath: join(host.folder, 'nowhere') }),
    host.ask('stageAttachmentPath', { filename: 'a', sourcePath: host.folder }),
  ]);
  expect(results.map((result) => !result.ok && result.reason)).toEqual([
    'empty',
    'too-large',
    'damaged',
    'too-many-pixels',
    'failed',
    'missing',
    'folder',
  ]);
  expect(readdirSync(root)).toEqual([]);
});

test('a picked picture is returned as prepared, and a refusal says why', async () => {
  host.user.target = join(host.folder, 'Small.PNG');
  writeFileSync(host.user.target, Buffer.from([0x89]));
  expect(await host.ask('pickAvatarFile', undefined)).toEqual({
    dataUrl: 'data:,image/png',
    fileName: 'Small.PNG',
  });
  // Handed on, a file of this size would crash the app.
  truncateSync(host.user.target, 250_000_000);
  await expect(host.ask('pickAvatarFile', undefined)).rejects.toThrow('can’t be used');
  writeFileSync(host.user.target, 'no picture');
  await expect(host.ask('pickAvatarFile', undefined)).rejects.toThrow('can’t be used');

  expect(await host.ask('generateAgentAvatarImage', { description: 'a fox' })).toBe('data:,undefined');
  await expect(host.ask('generateAgentAvatarImage', { description: 'blocked' })).rejects.toThrow(
    'another description',
  );
});

test('an HTML file can be previewed only by its own account, wherever it is stored', async () => {
  const html = `<p>${'é'.repeat(700_000)}</p>`;
  const staged = await stage('box-page.html', Buffer.from(html));
  const stored = await (await stage('page.html', Buffer.from(html))).send();
  const pages = await Promise.all(
    [staged.path, await staged.send(botIds.box), stored].map((path) =>
      host.ask('stageHtmlPreview', { path, viewSlot: host.slot }),
    ),
  );
  const show = () =>
    Promise.all(
      pages.map(async ({ frameUrl }) => {
        const response = await host.page.fetch(frameAddressOf(frameUrl, 'a'.repeat(24)));
        return response.ok ? (await response.text()).endsWith(html) : response.status;
      }),
    );
  expect(await show()).toEqual([true, true, true]);
  host.depart();
  host.adopt('bob');
  expect(await show()).toEqual([404, 404, 404]);
  host.adopt(host.slot);
});

test('a change of account ends uploads, and waiting reads go on only if the same account comes back', async () => {
  const path = await (await stage('mine.txt', Buffer.from('mine'))).send();
  const read = () => host.ask('readAttachmentText', { path, viewSlot: host.slot });
  await host.control.setFault({ call: '/parts/1', does: { kind: 'hold-reply' } });
  const upload = (await stage('late.txt')).commit();
  await vi.waitUntil(async () => (await calls(/^\/parts/)).length === 2);

  const overtaken = read();
  host.depart();
  expect(await upload).toBeNull();
  host.adopt(host.slot);
  expect(await overtaken).toMatchObject({ text: 'mine' });

  host.depart();
  const waiting = read();
  host.adopt('bob');
  await expect(waiting).rejects.toMatchObject({ code: 'attachments/read-abandoned' });

  const { path: late } = await stage('late.txt');
  const request = { agentId: botIds.server, paths: [late], filenames: ['late.txt'], storeRouted: true };
  const ofLastAccount = { shownAccount: host.slot };
  expect(await host.ask('commitStagedAttachments', request, ofLastAccount)).toBeNull();
});
