import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  passkeyRelayPaths,
  type ProviderFrame,
  readFrameBatch,
} from '../../foundation/model/passkeyFrames.ts';
import { listenOnLoopback, readRecord } from '../../local-cloud/serving/loopback.ts';
import { parseSignerEvent } from './nativeSigner.ts';
import { createPasskeyProvider } from './passkeyProvider.ts';

const SIGNER = `#!/bin/sh
read ceremony; echo '{"kind":"presence-required"}'; echo '{"kind":"pin-required"}'
while read pin; do case "$pin" in
  *1234*) echo '{"kind":"result","credentialJson":"signed"}';;
  *) echo '{"kind":"pin-invalid","retries":2}';;
esac; done`;

test.each([
  [
    'signed after a wrong PIN',
    true,
    '{}',
    ['grant ok', 'sign ok', 'result'],
    ['presence-required', 'pin', 'pin 2', 'end'],
  ],
  ['declined', false, '{}', ['grant declined', 'error'], []],
  [
    'refused for naming two sites',
    true,
    '{"rpId":"a.test","rp":{"id":"b.test"}}',
    ['grant failed', 'error'],
    [],
  ],
])('a ceremony is %s', async (_, isApproved, optionsJson, wantedFrames, wantedPrompts) => {
  const folder = mkdtempSync(join(tmpdir(), 'tamb-signer-'));
  const helper = join(folder, 'signer');
  writeFileSync(helper, SIGNER, { mode: 0o700 });
  const frames: ProviderFrame[] = [];
  const greet = (response: ServerResponse) => {
    const ceremony = { kind: 'get', origin: 'https://a.test', optionsJson };
    for (const frame of [
      { kind: 'welcome', providerId: 'p' },
      { kind: 'ceremony', requestId: 'r', ceremony },
    ])
      response.write(`${JSON.stringify(frame)}\n`);
  };
  const box = createServer((request, response) => {
    void readRecord(request).then((body) => {
      if (request.url === passkeyRelayPaths.connect) return greet(response);
      const batch = readFrameBatch(body);
      if (batch.ok && batch.value.providerId === 'p') frames.push(...batch.value.frames);
      response.end('{}');
    });
  });
  const baseUrl = await listenOnLoopback(box, {});
  const prompts: string[] = [];
  const provider = createPasskeyProvider({
    helper,
    resolveConnection: async () => ({ baseUrl, headers: {}, accountScope: '' }),
    readMachineId: () => 'm',
    log() {},
    host: {
      requestWebAuthnConsent: async () =>
        isApproved
          ? { approved: true, promptId: 'x', windowHandle: null }
          : { approved: false, promptId: null },
      async requestWebAuthnPin({ invalid, retries }) {
        prompts.push(invalid ? `pin ${retries}` : 'pin');
        return { pin: invalid ? '1234' : '0000' };
      },
      showWebAuthnNotice: async ({ kind }) => void prompts.push(kind),
      endWebAuthnPrompt: async () => void prompts.push('end'),
    },
  }).start();
  onTestFinished(() => {
    provider.dispose();
    box.close().closeAllConnections();
    rmSync(folder, { recursive: true });
  });

  const told = () =>
    frames.map((frame) => (frame.kind === 'stage' ? `${frame.stage} ${frame.outcome}` : frame.kind));
  await vi.waitFor(() => expect(told()).toEqual(wantedFrames));
  expect(prompts).toEqual(wantedPrompts);
});

test('a batch skips unknown frames, and is spoiled by a malformed known one', () => {
  expect(readFrameBatch({ frames: [{ kind: 'telemetry' }, { kind: 'ping' }] })).toMatchObject({
    value: { frames: [{ kind: 'ping' }] },
  });
  expect(readFrameBatch({ frames: [{ kind: 'ping' }, { kind: 'result' }] })).toMatchObject({ ok: false });
});

test('unreadable signer events are reported and dropped', () => {
  const report = vi.fn<(problem: string) => void>();
  const lines = ['{', '1', '{"kind":"new"}', '{"kind":"pin-invalid","retries":"2"}'];
  expect(lines.flatMap((line) => parseSignerEvent(line, report) ?? [])).toEqual([{ kind: 'pin-invalid' }]);
  expect(report).toHaveBeenCalledTimes(3);
});
