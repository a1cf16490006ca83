import { Code, ConnectError } from '@connectrpc/connect';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cloudAgentMethods } from '../../../contracts/coordinator/methods/cloudAgents.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import {
  CloudAgentWorkflowStatus as Workflow,
  KestruneStatus as Status,
} from '../../../proto/duzaziru/v1/cloud_agents_pb.js';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { type InfoReadOptions, readCloudAgentInfo } from './infoRead.ts';
import type { KestruneClient } from './kestruneClient.ts';
import { withMergeStatusCache } from './mergeStatusCache.ts';
import {
  PR_STATUS_PATH,
  parsePullRequestStatuses,
  pullRequestStatusLookup,
  pullRequestStatusOf,
} from './pullRequestStatuses.ts';
import { createUpdateWatcher } from './updateWatcher.ts';

const refusal = (code: Code, headers = {}) => new ConnectError('no', code, headers);

/** A service that knows one run. Calls that a test doesn't answer fail it. */
function serviceWith(
  run: { status?: Status; isProjectRoot?: boolean; prUrl?: string; prStatus?: number } | ConnectError,
  calls: Partial<Record<keyof KestruneClient, () => unknown>> = {},
) {
  const {
    status = Status.RUNNING,
    isProjectRoot = false,
    prUrl,
    prStatus,
  } = run as Exclude<typeof run, ConnectError>;
  const composer = { bcId: 'run', name: 'Tidy', status, isProjectRoot, filesChanged: 0, updatedAtMs: 5n };
  const prs = prUrl ? [{ prUrl, prStatus, pullNumber: 3, branchName: 'b' }] : [];
  const getKestruneInfo = async () => {
    if (run instanceof ConnectError) throw run;
    return { composer: { composer, prs } };
  };
  const client = { getKestruneInfo: vi.fn(getKestruneInfo), ...calls } as unknown as KestruneClient;
  return { client, read: (options: InfoReadOptions = {}) => readCloudAgentInfo(client, ' run ', options) };
}

test('a missing run is read as null, and any other failure reaches the caller', async () => {
  const { client, read } = serviceWith(refusal(Code.NotFound));
  expect([await read(), await readCloudAgentInfo(client, '  ', {})]).toEqual([null, null]);
  expect(client.getKestruneInfo).toHaveBeenCalledOnce();
  await expect(serviceWith(refusal(Code.Unavailable)).read()).rejects.toThrow();
});

test('a run without any details yet is still returned', async () => {
  const { read } = serviceWith({}, { getKestruneInfo: async () => ({}) });
  expect(await read()).toMatchObject({ bcId: 'run', status: 'unknown', name: '', filesChanged: 0 });
});

const pr = { prUrl: 'https://stellun.example/1', prStatus: 1 };
const throws = (code: Code) => async () => {
  throw refusal(code);
};
test.each([
  ['a merge is final', { ...pr, prStatus: 3 }, {}, { prState: 'merged', prStateSource: { kind: 'stored' } }],
  [
    'a pull request’s live state comes before the stored one',
    pr,
    { getPullRequestMergeStatus: async () => ({ state: 'open', isDraft: true, mergeableState: 'dirty' }) },
    { prState: 'draft', prStateSource: { kind: 'live' }, mergeableState: 'conflicting' },
  ],
  [
    'a pull request that its host calls declined is closed',
    pr,
    { getPullRequestMergeStatus: async () => ({ state: 'DECLINED', mergeableState: '' }) },
    { prState: 'closed', prStateSource: { kind: 'live' } },
  ],
  [
    'a pull request’s state stays when it can’t be read',
    pr,
    { getPullRequestMergeStatus: throws(Code.ResourceExhausted) },
    { prState: 'open', prStateSource: { kind: 'failed', reason: 'throttled' } },
  ],
  [
    'only running workers are counted',
    { isProjectRoot: true },
    {
      listWorkersForManager: async () => ({
        memberships: [Status.FINISHED, Status.RUNNING, Status.CREATING].map((status) => ({ status })),
      }),
    },
    { project: { role: 'root', workers: { kind: 'counted', active: 2 } } },
  ],
  [
    'a run shows though its workers can’t be read',
    { isProjectRoot: true },
    { listWorkersForManager: throws(Code.Internal) },
    { name: 'Tidy', project: { role: 'root', workers: { kind: 'failed', reason: 'internal' } } },
  ],
  [
    'a worker names the run that it works for',
    {},
    {
      getKestruneInfo: async () => ({
        composer: { prs: [], cloudSubagentParent: { parentAgentId: 'boss' } },
      }),
    },
    { parentProject: { bcId: 'boss' } },
  ],
  [
    'an empty summary has no artifacts',
    {},
    { getTurnSummaryKestrune: async () => ({ summary: '' }) },
    { artifacts: { kind: 'skipped' } },
  ],
])('%s', async (_name, run, calls, expected) => {
  expect(await serviceWith(run, calls).read({ includeArtifacts: true })).toMatchObject(expected);
});

test('parts of a run that are late count as failed, and the rest is returned in time', async () => {
  const clock = createManualClock();
  const { client } = serviceWith(pr, {
    getPullRequestMergeStatus: async () => ({ state: 'opened', mergeableState: 'clean' }),
    getTurnSummaryKestrune: () => new Promise(() => {}),
  });
  const read = readCloudAgentInfo(client, 'run', { includeArtifacts: true }, clock);
  await clock.advance(cloudAgentMethods.getCloudAgentInfo.timeoutMs! - 1);
  expect(await read).toMatchObject({
    name: 'Tidy',
    mergeableState: 'mergeable',
    artifacts: { kind: 'failed', reason: 'unreachable' },
  });
});

test('concurrent reads of a pull request are shared, and a failure is kept until its retry time', async () => {
  const clock = createManualClock();
  const answers: PromiseWithResolvers<unknown>[] = [];
  const ask = vi.fn(() => {
    const answer = Promise.withResolvers<unknown>();
    answers.push(answer);
    return answer.promise;
  });
  const held = withMergeStatusCache({ getPullRequestMergeStatus: ask } as unknown as KestruneClient, clock);
  const read = () => held.getPullRequestMergeStatus({ prUrl: 'a' }).catch(() => 'failed');

  const both = [read(), read()];
  answers[0]?.reject(refusal(Code.ResourceExhausted, { 'retry-after': '60' }));
  expect(await Promise.all(both)).toEqual(['failed', 'failed']);
  await clock.advance(59_000);
  await read();
  expect(ask).toHaveBeenCalledTimes(1);
  await clock.advance(1000);
  const later = read();
  answers[1]?.resolve({ state: 'open' });
  await later;
  void read();
  expect(ask).toHaveBeenCalledTimes(3);
});

test('updates resume where a broken stream ended, and start over for another team', async () => {
  const clock = createManualClock();
  const streams: { cursor?: string | undefined; end: () => void }[] = [];
  async function* streamKestruneUpdates(
    { resumeCursor: cursor }: { resumeCursor?: string },
    { signal }: { signal: AbortSignal },
  ) {
    const { promise, resolve: end } = Promise.withResolvers<void>();
    signal.addEventListener('abort', () => end());
    const updatedAtMs = BigInt(streams.push({ cursor, end }));
    const event = { bcId: 'run', kind: 0, workflowStatus: Workflow.IDLE, updatedAtMs };
    yield { response: { case: 'event', value: { event, resumeCursor: `after ${updatedAtMs}` } } };
    await promise;
  }
  const told: unknown[] = [];
  const watcher = createUpdateWatcher({
    getClient: () => ({ streamKestruneUpdates }) as unknown as KestruneClient,
    getTeamId: async () => undefined,
    sink: {
      update: ({ status, updatedAtMs }) => told.push(`${status} ${updatedAtMs}`),
      live: (on) => told.push(on),
    },
    clock,
  });
  watcher.start();
  watcher.start();
  await clock.advance(0);
  streams[0]?.end();
  await clock.advance(2000);
  watcher.noteTeamChanged();
  await clock.advance(0);
  watcher.dispose();
  watcher.dispose();
  await clock.advance(60_000);
  expect(streams.map(({ cursor }) => cursor)).toEqual([undefined, 'after 1', undefined]);
  expect(told).toEqual(['finished 1', true, false, 'finished 2', true, false, 'finished 3', true, false]);
});

test('a silent stream is reopened, and the next one gets a longer time limit', async () => {
  const clock = createManualClock();
  const open = vi.fn(async function* (_request: unknown, { signal }: { signal: AbortSignal }) {
    yield { response: { case: 'heartbeat', value: { resumeCursor: 'c' } } };
    await new Promise((resolve) => signal.addEventListener('abort', resolve));
  });
  const watcher = createUpdateWatcher({
    getClient: () => ({ streamKestruneUpdates: open }) as unknown as KestruneClient,
    getTeamId: async () => undefined,
    sink: { update() {}, live() {} },
    clock,
  });
  onTestFinished(watcher.dispose);
  watcher.start();
  for (let minute = 0; minute < 2; minute++) {
    await clock.advance(60_000);
    expect(open).toHaveBeenCalledTimes(2);
  }
});

const merged = { isMerged: true, state: 'SCM_PULL_REQUEST_STATE_CLOSED' };
test.each([
  [{ title: ' Tidy ', ...merged }, 'merged'],
  [{ title: 'Tidy', isDraft: true, state: 'SCM_PULL_REQUEST_STATE_CLOSED' }, 'closed'],
  [{ title: 'Tidy', isDraft: true }, 'draft'],
  [{ title: 'Tidy' }, 'open'],
  [{ title: '  ', ...merged }, undefined],
  [null, undefined],
])('a pull request %j is %s', (entry, status) => {
  expect(pullRequestStatusOf(entry)).toEqual(status ? { title: 'Tidy', status } : null);
});

test('pull requests are looked up as the signed-in user, and the last failure counts', async () => {
  const { access, signIn, cloud, sent } = await openBackendBench();
  await signIn('ada@example.test');
  const url = 'https://stellun.example/codebase/a/b/pull/1';
  const look = () => pullRequestStatusLookup(access, [url], parsePullRequestStatuses, 1);
  expect(await look()).toMatchObject({ [url]: { status: 'open' } });
  const [headers] = await sent(PR_STATUS_PATH);
  expect(headers).toMatchObject({ 'connect-protocol-version': '1', authorization: expect.any(String) });

  const fail = (status: number, body: unknown, times: number) =>
    cloud.control.setFault({ call: PR_STATUS_PATH, times, does: { kind: 'answer', status, body } });
  await fail(502, {}, 2);
  await fail(404, {}, 1);
  await expect(look()).rejects.toMatchObject({ code: 'http-404' });
  await fail(503, { code: 'unavailable', message: 'Back at noon' }, 3);
  await expect(look()).rejects.toMatchObject({ code: 'unavailable', message: 'Back at noon' });
});
