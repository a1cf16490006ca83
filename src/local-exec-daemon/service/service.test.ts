import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import os, { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { readSealedFile, sealStateFile } from '../../contracts/daemon/sealedFiles.ts';
import { createLocalFilesKey } from '../../foundation/durable/localAesGcm.ts';
import { readCurrentLocalToolSettings } from '../../foundation/local-tools/currentSettings.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { LocalExecutor } from '../executor/executorContract.ts';
import { describeCrash } from './crashReporting.ts';
import { exchangeDaemonCredential } from './credentialExchange.ts';
import { createLocalExecDaemonService } from './daemonService.ts';
import { decideDaemonKeepOrExit } from './keepOrExit.ts';
import { OWNERSHIP_CHECK_MS } from './ownership.ts';

const folder = mkdtempSync(join(tmpdir(), 'tamb-service-'));
afterAll(() => {
  rmSync(folder, { recursive: true });
  vi.unstubAllGlobals();
});

test.each([
  [{ nowMs: 30_000 }, 'keep'],
  [{ nowMs: 30_001 }, 'exit'],
  [{ nowMs: 150_000, inflightCount: 1 }, 'keep'],
  [{ nowMs: 150_001, inflightCount: 1 }, 'exit'],
  [{ nowMs: 900_000, lease: { until: 900_001 } }, 'keep'],
  [{ nowMs: 900_000, staleHeartbeatToleratedUntilMs: 900_001 }, 'keep'],
  [{ nowMs: 0, supersededForMs: 0, lease: { until: 1 } }, 'exit'],
  [{ nowMs: 0, supersededForMs: 120_000, inflightCount: 1 }, 'keep'],
])('with a heartbeat at 0 and %j, the daemon’s decision is %s', (input, decision) => {
  expect(decideDaemonKeepOrExit({ heartbeat: { at: 0 }, ...input })).toBe(decision);
});

test.each([
  [new Response('', { status: 503 }), { reason: 'status', detail: 'http_503' }],
  [new Response('<'), { reason: 'body' }],
  [Response.json([]), { reason: 'shape', detail: 'reply is not an object' }],
  [Response.json({ baseUrl: '' }), { reason: 'shape', detail: 'reply has no baseUrl' }],
  [
    Response.json({ baseUrl: 'http://box', token: '' }),
    { connection: { baseUrl: 'http://box', headers: {} } },
  ],
])('exchanges the daemon’s credential, reply %#', async (reply, outcome) => {
  vi.stubGlobal('fetch', async () => reply);
  const request = { backendUrl: 'http://backend', credential: 'c', clientHeaders: {} };
  expect(await exchangeDaemonCredential(request)).toMatchObject(outcome);
});

test('a daemon with a key reads only files that were sealed with it', () => {
  const [key, path] = [createLocalFilesKey(), join(folder, 'sealed')];
  const read = (sealedWith: string | null) => {
    writeFileSync(path, sealStateFile('1', sealedWith).contents);
    return readSealedFile(path, key);
  };
  expect([key, createLocalFilesKey(), null].map(read)).toEqual([1, undefined, undefined]);
});

test('each account has its own permission, and unreadable settings forbid everything', () => {
  const path = join(folder, 'settings.json');
  const accountScopes = { bob: { localToolPermission: 'never' } };
  writeFileSync(
    path,
    JSON.stringify({ activeAccountScope: 'ada', localToolPermission: 'always', accountScopes }),
  );
  const permissionOf = (scope: string) => readCurrentLocalToolSettings(folder, scope).permission;
  expect(['ada', 'bob', 'eve'].map(permissionOf)).toEqual(['always', 'never', 'ask']);
  writeFileSync(path, '{');
  expect(readCurrentLocalToolSettings(folder, 'ada').ceiling).toBe('never');
});

test('a crash is described without its message', () => {
  expect(describeCrash(new Error('rm secret\n    at secret'))).not.toContain('secret');
});

test('a daemon notices that its account has left, even after the network couldn’t be read', async () => {
  const clock = createManualClock();
  const onOwnershipLost = vi.fn();
  const service = createLocalExecDaemonService({
    computerId: 'm',
    stateFolder: folder,
    userData: folder,
    fileKeyBase64: null,
    clientHeaders: {},
    variant: '',
    sendsTenantBearer: false,
    generation: undefined,
    proxyFingerprint: undefined,
    appVersion: undefined,
    createExecutor: () => ({ close: async () => {} }) as LocalExecutor,
    network: { connect: () => Promise.reject(new Error('offline')) },
    reporting: undefined,
    onOwnershipLost,
    clock,
    log() {},
  });
  const read = vi.spyOn(os, 'networkInterfaces').mockImplementation(() => {
    throw new Error('EMFILE');
  });
  syncBuiltinESMExports();
  onTestFinished(async () => {
    read.mockRestore();
    syncBuiltinESMExports();
    await service.close({ withdrawPresence: false });
  });
  await clock.advance(OWNERSHIP_CHECK_MS);
  expect(read).toHaveBeenCalled();
  writeFileSync(localExecStatePaths(folder).accountRetireMarkerPath, '{}');
  await clock.advance(OWNERSHIP_CHECK_MS);
  expect(onOwnershipLost).toHaveBeenCalledWith('retired');
});
