import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { CONSENT_MISSING, PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { CANCELLED } from './inFlight.ts';
import { fromJsonTransportRequest, toJsonTransportResponse } from './jsonFrames.ts';
import { ALREADY_STARTED, NO_LONGER_SERVING } from './permissionGate.ts';
import { ADA, BOB, consented, type ExecutorBench, executorBench } from './testing/executorBench.ts';

const upload = (approvalId?: string, path = 'new/file', text = 'hello') =>
  ({ ...consented(approvalId), kind: 'upload', path, bytes: Buffer.from(text) }) as const;
const failure = (error: unknown) => [expect.objectContaining({ kind: 'file-error', error })];
const SERVER_DECIDES = { ...ADA, serverAuthoritative: true };

const tries: [string, string, (bench: ExecutorBench, approvalId: string) => Promise<unknown>][] = [
  ['no approval', CONSENT_MISSING, ({ ask }) => ask(upload())],
  [
    'the approval of another path',
    CONSENT_MISSING,
    ({ ask, approve }) => ask(upload(approve('write-file', 'other'))),
  ],
  [
    'an approval to read',
    CONSENT_MISSING,
    ({ ask, approve }) => ask(upload(approve('read-file', 'new/file'))),
  ],
  ["another account's approval", CONSENT_MISSING, ({ ask }, id) => ask(upload(id), BOB)],
  [
    'the word of a backend that may not decide',
    CONSENT_MISSING,
    ({ ask }) => ask({ ...upload(), authorization: 'standing' }),
  ],
  [
    `another account's "always"`,
    CONSENT_MISSING,
    ({ ask, setSettings }) => {
      setSettings({ localToolPermission: 'always' });
      return ask(upload(), BOB);
    },
  ],
  [
    'a retired approval that the backend still vouches for, after a restart',
    CONSENT_MISSING,
    async ({ ask, restart }, approvalId) => {
      await ask({ kind: 'retire-approval', approvalId });
      restart();
      return ask({ ...upload(approvalId), authorization: 'approval' }, SERVER_DECIDES);
    },
  ],
  [
    'an approval from before the retirements were damaged and rewritten',
    CONSENT_MISSING,
    async ({ ask, paths }, id) => {
      writeFileSync(paths.retirementsPath, '{');
      await ask({ kind: 'retire-approval', approvalId: 'another' });
      return ask(upload(id));
    },
  ],
  [
    "an approval under the team's ban",
    PERMISSION_REFUSAL,
    ({ ask, setSettings }, id) => {
      setSettings({ localToolPermissionCeiling: 'never' });
      return ask(upload(id));
    },
  ],
  [
    'an approval after signing out',
    NO_LONGER_SERVING,
    ({ ask, signOut }, id) => {
      signOut();
      return ask(upload(id));
    },
  ],
];
test.each(tries)('nothing is written with %s', async (_, error, attempt) => {
  const bench = executorBench();
  expect(await attempt(bench, bench.approve('write-file', 'new/file'))).toEqual(failure(error));
  expect(existsSync(join(bench.root, 'new'))).toBe(false);
});

test('an approval allows one write, even across a restart, and another account can’t retire it', async () => {
  const { ask, approve, restart, root } = executorBench();
  const approvalId = approve('write-file', 'new/file');
  await ask({ kind: 'retire-approval', approvalId }, BOB);
  expect(await ask(upload(approvalId))).toMatchObject([{ kind: 'file' }]);
  restart();
  expect(await ask(upload(approvalId, 'new/file', 'other bytes'))).toEqual(failure(ALREADY_STARTED));
  expect(readFileSync(join(root, 'new/file'), 'utf8')).toBe('hello');
});

test.each([
  ['data/app/local-tool-approvals.json', 'x', /own data folder/],
  ['state/local-exec-daemon-credential.json', 'x', /own data folder/],
  ['../outside/secret', 'x', /outside the allowed/],
  ['large', 'x'.repeat(3_000_001), /too large/],
])('even "always" does not write %s', async (path, text, error) => {
  const { ask, setSettings } = executorBench();
  setSettings({ localToolPermission: 'always' });
  expect(await ask(upload(undefined, path, text))).toEqual(failure(expect.stringMatching(error)));
});

test('an approved path that is a link can’t be used to write another file or read the app’s data', async () => {
  const { ask, approve, root } = executorBench();
  symlinkSync('.bashrc', join(root, 'todo'));
  symlinkSync('data/app/settings.json', join(root, 'readme'));
  const vouchedFor = { ...upload(undefined, 'todo'), authorization: 'approval' } as const;
  for (const answer of [
    await ask(upload(approve('write-file', 'todo'), 'todo')),
    await ask(vouchedFor, SERVER_DECIDES),
  ])
    expect(answer).toEqual(failure(expect.stringMatching(/symlink to \.bashrc/)));
  expect(existsSync(join(root, '.bashrc'))).toBe(false);
  const download = {
    ...consented(approve('read-file', 'readme')),
    kind: 'download',
    path: 'readme',
  } as const;
  expect(await ask(download)).toEqual(failure(expect.stringMatching(/own data folder/)));
  const listing = {
    ...consented(approve('list-directory', 'data/app')),
    kind: 'exec',
    serverMessageJson: JSON.stringify({ lsArgs: { path: 'data/app' } }),
  } as const;
  expect(await ask(listing)).toMatchObject([
    { message: { throw: { error: expect.stringMatching(/own data folder/) } } },
  ]);
});

test('a download comes in pieces, and only its own account can cancel it', async () => {
  const { ask, approve, root } = executorBench();
  const bytes = randomBytes(2_500_000);
  writeFileSync(join(root, 'big'), bytes);
  const request = { ...consented(approve('read-file', 'big')), kind: 'download', path: 'big' } as const;
  const cancel = { kind: 'cancel', requestId: request.requestId } as const;

  const pieces = (await ask(request, ADA, () => ask(cancel, BOB))).filter((piece) => piece.kind === 'file');
  expect(pieces.map((piece) => piece.hasMore)).toEqual([true, true, false]);
  expect(Buffer.concat(pieces.flatMap((piece) => piece.bytes ?? [])).equals(bytes)).toBe(true);
  expect((await ask(request, ADA, () => ask(cancel))).slice(1)).toEqual(failure(CANCELLED));
  expect(await ask({ ...request, approvalId: undefined })).toEqual(failure(CONSENT_MISSING));
  expect(await ask({ ...consented(), kind: 'discover-ai-tool', source: 'codex' })).toEqual(
    failure(CONSENT_MISSING),
  );
});

test('a JSON frame can’t claim authorization, and a damaged one isn’t taken for a request', () => {
  const claimed = { requestId: 'r', authorization: 'approval' };
  for (const frame of [
    { kind: 'exec', serverMessage: {} },
    { kind: 'download', path: 'a' },
    { kind: 'messages-op', op: { kind: 'send' }, draftCard: true },
    { kind: 'upload', path: 'a', bytesBase64: 'aGk=' },
  ])
    expect(fromJsonTransportRequest({ ...frame, ...claimed })).toMatchObject({
      kind: frame.kind,
      authorization: 'none',
    });
  for (const frame of [
    null,
    { kind: 'welcome' },
    { kind: 'constructor' },
    { kind: 'upload', requestId: 'r', path: 'a', bytesBase64: 'a*k=' },
    { kind: 'discover-ai-tool', requestId: 'r', source: '../x' },
    { kind: 'local-tool', requestId: 'r', call: {} },
  ])
    expect(fromJsonTransportRequest(frame)).toBeUndefined();
  expect(toJsonTransportResponse({ kind: 'file', requestId: 'r' })).toStrictEqual({
    kind: 'file',
    requestId: 'r',
  });
  expect(toJsonTransportResponse({ kind: 'file', requestId: 'r', bytes: Buffer.from('hi') })).toMatchObject({
    bytesBase64: 'aGk=',
  });
  // A send that needs the user's consent gets a final answer, instead of being waited for forever.
  expect(
    toJsonTransportResponse({ kind: 'messages-consent-result', requestId: 'r', verdict: { kind: 'ask' } }),
  ).toStrictEqual({ kind: 'messages-error', requestId: 'r', error: CONSENT_MISSING });
});
