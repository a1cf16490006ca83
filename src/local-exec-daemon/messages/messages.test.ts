import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  type CompanionScript,
  startScriptedCompanion,
} from '../../foundation/mac-helper/testing/scriptedCompanion.ts';
import { MessageNotSentError, type MessagesOp } from '../executor/messagesOps.ts';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { normalizePhone } from './phoneNumbers.ts';
import { writeSampleDatabase } from './testing/sampleDatabase.ts';
import { MessagesWorkerPool } from './workerPool.ts';

/** The real worker, against a companion that makes snapshots in `snapshots`. */
async function mac(more: CompanionScript = {}) {
  const snapshots = scratchFolder();
  const script: CompanionScript = {
    'snapshot-messages-db'() {
      const dir = mkdtempSync(join(snapshots, 'messages-snapshot-'));
      writeSampleDatabase(dir);
      return { dir };
    },
    ...more,
  };
  const companion = await startScriptedCompanion(script);
  for (const [name, value] of Object.entries(companion.env)) vi.stubEnv(name, value);
  const pool = new MessagesWorkerPool(join(import.meta.dirname, 'worker.ts'), () => snapshots);
  onTestFinished(async () => {
    await pool.close();
    vi.unstubAllEnvs();
    companion[Symbol.dispose]();
  });
  const run = (op: MessagesOp, maxFileBytes = 100) => pool.run(op, maxFileBytes, {});
  return {
    run,
    pool,
    script,
    snapshots,
    companion,
    usersFolder: join(companion.env.HOME, 'Library', 'Messages'),
  };
}

test('reads chats, pages of items, search and activity, and leaves no snapshot', async () => {
  const people = [{ handle: 'ada@example.test', name: 'Ada' }];
  const { run, snapshots } = await mac({ 'resolve-handles': () => ({ people }) });
  expect(await run({ kind: 'find-chats', handle: 'ada@example.test', limit: 1 })).toMatchObject({
    kind: 'find-chats',
    chats: [
      { guid: 'club', handles: ['+442079460958', 'ada@example.test'], lastDate: '2026-01-07T00:00:00.000Z' },
    ],
    truncated: 'limit',
    people,
  });
  expect(await run({ kind: 'items', chatGuid: 'club', limit: 2 })).toMatchObject({
    items: [{ body: { text: 'Still here', fallback: true } }, { kind: 'event', event: 'renamed' }],
    nextBefore: 'renamed',
  });
  expect(await run({ kind: 'items', chatGuid: 'club', before: 'renamed' })).toMatchObject({
    items: [
      {
        body: { text: 'LUNCH, Ada', runs: [{}, { text: 'Ada', mention: 'ada@example.test', part: 0 }] },
        isEdited: true,
        tapbacks: [{ type: 'love', handle: '+442079460958' }],
        attachments: [{ guid: 'photo', name: 'Beach.HEIC' }],
      },
    ],
  });
  for (const [needle, guids] of [
    ['Lunch', ['rich', 'old']],
    ['üBER', ['old']],
    ['NSString', []],
    ["%' OR 1=1 --", []],
  ] as const)
    expect(await run({ kind: 'search', needle })).toMatchObject({ items: guids.map((guid) => ({ guid })) });
  expect(await run({ kind: 'activity', since: '2026-01-01' })).toMatchObject({
    items: [
      { chatGuid: 'club', count: 2, displayName: 'Club' },
      { chatGuid: 'ada', count: 1 },
    ],
  });
  expect(await run({ kind: 'activity', since: '2026-01-02', until: '2026-01-07' })).toMatchObject({
    items: [{ count: 1 }],
  });
  expect(readdirSync(snapshots)).toEqual([]);
});

test('the user’s own folder is never removed, and a damaged database fails only its op', async () => {
  const { run, script, snapshots, usersFolder } = await mac();
  const inside = join(usersFolder, 'messages-snapshot-own');
  mkdirSync(inside, { recursive: true });
  for (const folder of [usersFolder, inside]) writeSampleDatabase(folder);
  const link = join(snapshots, 'messages-snapshot-link');
  symlinkSync(usersFolder, link);

  const damaged = mkdtempSync(join(snapshots, 'messages-snapshot-'));
  writeFileSync(join(damaged, 'chat.db'), 'x'.repeat(5000));
  script['snapshot-messages-db'] = () => ({ dir: damaged });
  await expect(run({ kind: 'find-chats' })).rejects.toThrow('not a database');
  expect(existsSync(damaged)).toBe(false);

  for (const dir of [usersFolder, link, inside]) {
    script['snapshot-messages-db'] = () => ({ dir });
    expect(await run({ kind: 'find-chats', displayName: '' })).toMatchObject({ chats: [{ guid: 'ada' }] });
    expect(readdirSync(usersFolder, { recursive: true })).toEqual([
      'chat.db',
      'messages-snapshot-own',
      'messages-snapshot-own/chat.db',
    ]);
  }
});

test('an attachment is read from a copy, which is then removed, and the original never is', async () => {
  const { run, script, snapshots, usersFolder } = await mac();
  const op = { kind: 'fetch-attachment', messageGuid: 'rich', attachmentGuid: 'photo' } as const;
  const answerWith = (path: string) => {
    writeFileSync(path, 'image');
    script['copy-attachment'] = () => ({ path });
  };
  answerWith(join(snapshots, 'copy.jpg'));
  expect(await run(op)).toEqual({
    kind: op.kind,
    filename: 'Beach.jpg',
    mime: 'image/jpeg',
    bytesBase64: btoa('image'),
  });
  answerWith(join(snapshots, 'copy.heic'));
  await expect(run(op, 4)).rejects.toThrow('attachment_too_large');
  await expect(run({ ...op, messageGuid: 'old' })).rejects.toThrow('attachment_not_found');
  expect(readdirSync(snapshots)).toEqual([]);

  mkdirSync(usersFolder);
  answerWith(join(usersFolder, 'a.heic'));
  expect(await run(op)).toMatchObject({ filename: 'Beach.HEIC', mime: 'image/heic' });
  expect(readdirSync(usersFolder)).toEqual(['a.heic']);
});

test('a send tries the next service only when it is certain that nothing went out', async () => {
  const { run, companion } = await mac({
    'send-message'({ service, textFile }, socket) {
      const text = readFileSync(String(textFile), 'utf8');
      if (text === 'hang up') return void socket.destroy();
      if (text === 'fail') throw new Error('not_permitted');
      return service === 'SMS' ? { via: 'participant' } : { error: 'service_unavailable' };
    },
  });
  const send = (text: string, service?: string) => run({ kind: 'send', to: '+1555', text, service });
  expect(await send('Hi')).toEqual({ kind: 'send', service: 'SMS', via: 'participant' });
  await expect(send('Hi', 'iMessage')).rejects.toThrow('service_unavailable');
  await expect(send('hang up')).rejects.toThrow('send_not_confirmed');
  await expect(send('fail')).rejects.not.toBeInstanceOf(MessageNotSentError);
  await expect(send('Hi', 'pigeon')).rejects.toBeInstanceOf(MessageNotSentError);
  expect(companion.requests.map(({ service }) => service)).toEqual([
    'iMessage',
    'SMS',
    'iMessage',
    'iMessage',
    'iMessage',
  ]);
  expect(companion.requests.some(({ textFile }) => existsSync(String(textFile)))).toBe(false);
});

test('a worker that ends fails its calls, and the next call gets a new one', async () => {
  const contacts = [{ name: 'Ada', phones: ['020 7946 0958'] }];
  const { run, pool } = await mac({
    'check-messages-permissions': () => undefined,
    'find-contacts': () => ({ region: 'gb', total: 2, contacts }),
  });
  const calls = [1, 2].map(() => run({ kind: 'check-permissions' }).catch(String));
  await pool.close();
  expect(await Promise.all(calls)).toEqual(Array(2).fill('Error: messages_worker_exited'));
  expect(await run({ kind: 'find-contacts', query: 'ada' })).toMatchObject({
    truncated: 'limit',
    contacts: [{ phones: [{ handle: '+442079460958' }] }],
  });
});

test.for<[string, string | undefined, string | undefined]>([
  ['\u202A＋٤٤ (0) 20–7946 0958\u202C', undefined, '+442079460958'],
  ['0044 20 7946 0958', 'US', '+442079460958'],
  ['1 (415) 555-2671', 'us', '+14155552671'],
  ['415 555 2671', undefined, undefined],
  ['+1 415 555 2671 x2', 'US', undefined],
  ['4930 123456', 'DE', '+4930123456'],
  ['00 1 415 555 2671', 'ZZ', '+14155552671'],
])('normalizePhone(%j, %j) is %j', ([raw, region, number]) =>
  expect(normalizePhone(raw, region)).toBe(number),
);
