import { expect, test } from 'vitest';
import { DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import {
  classifyUpdateCheckFailure,
  createUpdateFeed,
  MalformedFeedError,
  parseUpdateResponse,
  UpdateHttpStatusError,
} from './updateFeed.ts';
import { compareVersions } from '../versions.ts';

test('versions are ordered from the first preview to the last release', () => {
  const ordered = [
    ...['1.2.3-1', '1.2.3-2', '1.2.3-10', '1.2.3-alpha', '1.2.3-beta', '1.2.3-beta.2', '1.2.3-beta.10'],
    ...['1.2.3', '1.2.10', '1.10.0', '2.0.0'],
  ];
  expect(ordered.toReversed().sort(compareVersions)).toEqual(ordered);
  expect(compareVersions('1.2.3', '1.2.3')).toBe(0);
  expect(() => compareVersions('abc', '1.0.0')).toThrow('Cannot compare versions "abc" and "1.0.0"');
});

const url = 'https://updates.test/file';
const sha256 = 'A'.repeat(64);

test('the feed’s answer is read in both of its formats', () => {
  expect(parseUpdateResponse(JSON.stringify({ name: '2.0.0', url }))).toEqual({
    version: '2.0.0',
    url,
    releaseName: 'Orvo Bot 2.0.0',
  });
  const read = (answer: object) => parseUpdateResponse(JSON.stringify(answer), 'iupdate');
  expect(read({ version: '2.0.0', url, sha256hash: sha256 }).sha256).toBe(sha256.toLowerCase());
  expect(read({ version: '2.0.0', url, sha256hash: null })).toEqual({ version: '2.0.0', url });
});

test.each([
  ['no JSON', '<html>', 'the body is not JSON'],
  ['nothing in it', 'null', 'must be object'],
  ['no address', '{"version":"2.0.0"}', 'url must be'],
  [
    'a version that would lead out of its folder',
    `{"version":"2.0.0/../../x","url":"${url}"}`,
    'version must be',
  ],
  ['the address of a local program', '{"version":"2.0.0","url":"file:///bin/sh"}', 'url must be'],
])('a feed’s answer with %s is refused', (_, body, message) => {
  expect(() => parseUpdateResponse(body, 'iupdate')).toThrow(message);
});

test.each([
  ['https://updates.test', 'http://updates.test/file', false],
  ['https://updates.test', 'http://127.0.0.1/file', false],
  ['http://updates.test', url, false],
  ['http://127.0.0.1:1', 'http://127.0.0.1:1/file', true],
  ['https://updates.test', url, true],
])('the feed at %s may offer %s: %s', async (feedBaseUrl, offeredUrl, isTaken) => {
  const feed = createUpdateFeed({
    fetch: async () => Response.json({ version: '2.0.0', url: offeredUrl }),
    feedBaseUrl,
    platform: 'linux',
    arch: 'x64',
    currentVersion: '1.0.0',
    getMachineId: async () => 'machine',
  });
  const answer = feed.fetchUpdate('stable', new AbortController().signal);
  if (isTaken) expect((await answer)?.url).toBe(offeredUrl);
  else await expect(answer).rejects.toThrow(MalformedFeedError);
});

const withCode = (code: string) =>
  new TypeError('fetch failed', { cause: Object.assign(new Error(), { code }) });

test.each([
  [new UpdateHttpStatusError(304, 'HTTP 304'), true, { code: 'TAMB-E0600', httpStatus: 304 }],
  [new MalformedFeedError('?'), true, { code: 'TAMB-E0601' }],
  [new DeadlineExceededError('tamb-update-check'), true, { code: 'TAMB-E0602' }],
  [withCode('ENOTFOUND'), true, { code: 'TAMB-E0603', errno: 'ENOTFOUND' }],
  [withCode('ECONNRESET'), false, { code: 'TAMB-E0603', errno: 'ECONNRESET' }],
  [withCode('UND_ERR_SOCKET'), true, { code: 'TAMB-E0604', errno: 'E_OTHER' }],
])('%s is reported under its own code', (error, isOnline, record) => {
  expect(classifyUpdateCheckFailure(error, isOnline)).toEqual(record);
});
