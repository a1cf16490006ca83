import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import { promisify } from 'node:util';
import { afterAll, expect, test } from 'vitest';
import { authPaths, backendHeaders } from '../../contracts/host/backendWire.ts';
import { startLocalCloud } from '../startLocalCloud.ts';
import { beginLogin, postJson } from '../testing/testApp.ts';
import { ownerOfConnection } from '../../foundation/network/sameUser.ts';

const cloud = await startLocalCloud();
afterAll(() => cloud.stop());
const { backend, gateway, control } = cloud.addresses;

/** `fetch` wouldn't send another `Host`. */
async function statusOf(url: string, headers: OutgoingHttpHeaders) {
  const [answer] = (await once(request(url, { headers }).end(), 'response')) as [IncomingMessage];
  answer.resume();
  return answer.statusCode;
}

test.each([
  ['backend', `${backend}${authPaths.devSession}`, 200],
  ['website', beginLogin(cloud.addresses).url, 200],
  ['gateway', `${gateway}/v1/health`, 401],
  ['control', `${control}/calls`, 200],
])('the %s refuses requests from other sites and for a rebound host name', async (_, url, usual) => {
  const key = { [backendHeaders.devKey]: cloud.controlKey };
  const { port, origin } = new URL(url);
  expect(await statusOf(url, { ...key, origin })).toBe(usual);
  for (const foreign of [
    { host: `rebound.example.test:${port}` },
    { origin: 'https://example.test' },
    { origin: 'http://127.0.0.1:1' },
    { origin: 'null' },
  ])
    expect(await statusOf(url, { ...key, ...foreign })).toBe(403);
});

test('the development sign-in needs the control key', async () => {
  const url = `${backend}${authPaths.devSession}`;
  expect(await statusOf(url, {})).toBe(403);
  expect(await statusOf(url, { [backendHeaders.devKey]: 'guessed' })).toBe(403);
});

test.runIf(process.geteuid?.() === 0)('another user of the computer can’t approve a login', async () => {
  const { url, poll } = beginLogin(cloud.addresses);
  const { port, pathname, search } = new URL(url);
  const post = `POST ${pathname} HTTP/1.0\r\nHost: 127.0.0.1\r\nContent-Length: ${search.length}\r\n\r\n${search}`;
  const script = `exec 3<>/dev/tcp/127.0.0.1/${port}; printf %s "$1" >&3; head -1 <&3`;
  const { stdout } = await promisify(execFile)('bash', ['-c', script, '-', post], { uid: 65_534, cwd: '/' });
  expect(stdout).toContain('403');
  expect((await postJson(`${backend}${authPaths.poll}`, poll)).status).toBe(404);
});

test('a connection that has been closed isn’t taken for one of root’s', () => {
  const line = (state: string, userId: number) =>
    `0: 0100007F:C350 0100007F:1F90 ${state} 0:0 00:0 0 ${userId} 0 7`;
  const ports = { from: 50_000, to: 8080 };
  expect(ownerOfConnection(line('01', 1001), ports)).toBe(1001);
  expect(ownerOfConnection(line('05', 0), ports)).toBeUndefined();
});
