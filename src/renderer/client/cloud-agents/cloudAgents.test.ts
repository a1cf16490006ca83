import { expect, test, vi } from 'vitest';
import type { CloudAgentInfo, PublishProposal } from '../../../contracts/coordinator/cloudAgents.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { parseStoredInfos } from './infoCache.ts';
import { createPrefetches } from './prefetches.ts';
import { foldPush, noPushes, settleHold, withHeldStatus } from './runPushes.ts';
import { createArtifactStages } from './useArtifactStages.ts';
import { createInfosView, keyOfRuns } from './useCloudAgentInfos.ts';
import { matchProposal } from './usePublishProposal.ts';

const running: CloudAgentInfo = {
  bcId: 'run',
  status: 'running',
  name: 'Tidy',
  prompt: '',
  branchName: '',
  prUrl: '',
  prState: 'none',
  prStateSource: { kind: 'stored' },
  prNumber: null,
  mergeableState: 'unknown',
  lastActivityAtMs: 10,
  updatedAtMs: 10,
  filesChanged: 0,
  linesAdded: 0,
  linesRemoved: 0,
  files: { kind: 'skipped' },
  artifacts: { kind: 'skipped' },
};

/** A page with one run, which the test moves on. */
async function openRuns() {
  const host = createTestHost();
  const coordinator = host.coordinatorOf('ada');
  const service = { run: running };
  coordinator.answers.getCloudAgentInfo = ({ bcId }) => (bcId === 'run' ? service.run : null);
  const { client, clock } = await openTestClient(host, createManualClock());
  const cell = client.cloudAgents.watchInfo('run');
  const reads = () => coordinator.calls.filter((call) => call === 'getCloudAgentInfo').length;
  /** Calls cross a real port, which no clock moves but which keeps their order. An answer may lead to another call. */
  const settle = async () => {
    for (let turn = 0; turn < 3; turn++) {
      await clock.advance(0);
      await client.source.listAgents();
    }
    await clock.advance(0);
  };
  return {
    host,
    client,
    clock,
    service,
    reads,
    settle,
    calls: coordinator.calls,
    watch: () => cell.subscribe(() => {}),
    status: () => shownValue(cell.get())?.status,
    push: (status: CloudAgentInfo['status'], updatedAtMs: number) =>
      host.emit('cloud-agent-updated', { bcId: 'run', status, updatedAtMs }),
  };
}

test('news shows at once and outlasts reads that lag behind it; old news changes nothing', async () => {
  const { service, settle, watch, status, push } = await openRuns();
  watch();
  await settle();
  push('finished', 20);
  expect(status()).toBe('finished');
  await settle();
  expect(status()).toBe('finished');
  push('error', 15);
  await settle();
  expect(status()).toBe('finished');
  service.run = { ...running, updatedAtMs: 30 };
  push('unknown', 25);
  await settle();
  expect(status()).toBe('running');
});

test('while no news arrives, a run that is looked at is read again by itself', async () => {
  const { host, clock, service, reads, settle, watch, status } = await openRuns();
  const leave = watch();
  host.emit('cloud-agent-updates-live', true);
  await settle();
  const followed = reads();
  await clock.advance(30_000);
  await settle();
  expect(reads()).toBe(followed);

  service.run = { ...running, status: 'finished', updatedAtMs: 20 };
  host.emit('cloud-agent-updates-live', false);
  await clock.advance(5000);
  await settle();
  expect(status()).toBe('finished');
  leave();
  const left = reads();
  await clock.advance(60_000);
  await settle();
  expect(reads()).toBe(left);
});

test('a run without news because another team was chosen is still seen to end, and its proposals are read', async () => {
  const { host, client, clock, service, settle, watch, status, calls } = await openRuns();
  const looks = () => calls.filter((call) => call === 'getCloudAgentPublishProposals').length;
  host.coordinatorOf('ada').answers.getCloudAgentPublishProposals = () => ({ kind: 'none' });
  host.emit('cloud-agent-updates-live', true);
  watch();
  client.cloudAgents.publish.watch('run').subscribe(() => {});
  await settle();
  const before = looks();
  service.run = { ...running, status: 'finished', updatedAtMs: 20 };
  await clock.advance(60_000);
  await settle();
  expect(status()).toBe('finished');
  expect(looks()).toBe(before + 1);
});

test('a run in progress isn’t read again just to show its name in messages', async () => {
  const { host, client, clock, service, reads, settle } = await openRuns();
  service.run = { ...running, artifacts: { kind: 'failed', reason: 'rejected' } };
  host.emit('cloud-agent-updates-live', true);
  client.cloudAgents.watchName('run').subscribe(() => {});
  await settle();
  const before = reads();
  await clock.advance(60_000);
  await settle();
  expect(reads()).toBe(before);
});

test('changes to a run while nobody watches are caught up on, with or without news of them', async () => {
  const { host, service, reads, settle, watch, status, push } = await openRuns();
  host.emit('cloud-agent-updates-live', true);
  watch()();
  await settle();
  const before = reads();
  service.run = { ...running, status: 'error', updatedAtMs: 20 };
  push('error', 20);
  await settle();
  expect(reads()).toBe(before);
  watch()();
  await settle();
  expect(status()).toBe('error');

  host.emit('cloud-agent-updates-live', false);
  service.run = { ...running, status: 'finished', updatedAtMs: 30 };
  host.emit('cloud-agent-updates-live', true);
  watch();
  await settle();
  expect(status()).toBe('finished');
});

test('a conversation that couldn’t be read is read again by the next prefetch, or on retry', async () => {
  const { host, client, clock } = await openRuns();
  const row = { id: 'one', kind: 'human', text: 'Tidy up', turn: 0 } as const;
  let isDown = true;
  host.coordinatorOf('ada').answers.getCloudAgentConversation = () => {
    if (isDown) throw new Error('down');
    return [row];
  };
  const { cloudAgents } = client;
  const lookAhead = (bcId: string) =>
    cloudAgents.prefetchConversation(bcId, new AbortController().signal, []);
  await Promise.all(['ahead', 'retried'].map(lookAhead));
  isDown = false;
  await clock.advance(5000);
  await Promise.all([lookAhead('ahead'), cloudAgents.retryConversation('retried')]);
  for (const bcId of ['ahead', 'retried'])
    expect(shownValue(cloudAgents.watchConversation(bcId).get())).toEqual([row]);
});

test('a run is stopped by one call, however often it is asked for', async () => {
  const { client, service, settle, watch, push, calls } = await openRuns();
  watch();
  await settle();
  const both = [client.cloudAgents.stop('run'), client.cloudAgents.stop('run')];
  await settle();
  // The run still shows as running, so another press must not count either.
  both.push(client.cloudAgents.stop('run'));
  service.run = { ...running, status: 'finished', updatedAtMs: 20 };
  push('finished', 20);
  await Promise.all(both);
  expect(calls.filter((call) => call === 'stopCloudAgent')).toHaveLength(1);
});

test('the next account sees nothing of the last one’s runs', async () => {
  const { host, client, settle, watch, status } = await openRuns();
  watch();
  await settle();
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  await settle();
  expect(status()).toBeUndefined();
});

test('after some reads that contradict the news, the reads are believed', () => {
  let { state } = foldPush(noPushes, { bcId: 'run', status: 'finished', updatedAtMs: 20 }, running);
  const seen: string[] = [];
  for (let read = 0; read < 6; read++) {
    seen.push(withHeldStatus(state, running).status);
    state = settleHold(state, running);
  }
  expect([seen[0], seen.at(-1)]).toEqual(['finished', 'running']);
});

test('infos keep their object while no run changes, whatever the order of the ids', async () => {
  const { client, settle, service, push } = await openRuns();
  const key = keyOfRuns(['run', 'gone', 'run', '']);
  expect(key).toBe('gone\0run');
  const view = createInfosView(client, key);
  view.subscribe(() => {});
  expect(view.get().isSettled).toBe(false);
  await settle();
  const infos = view.get();
  expect(infos).toMatchObject({ isSettled: true, absentIds: new Set(['gone']), infos: [{ bcId: 'run' }] });
  expect(view.get()).toBe(infos);
  service.run = { ...running, linesAdded: 1, updatedAtMs: 20 };
  push('running', 20);
  await settle();
  expect(view.get().infos[0]?.linesAdded).toBe(1);
});

test('of the stored entries, only the first valid one of each run counts', () => {
  const entry = { bcId: 'run', info: running, persistedAt: 1 };
  const entries = [
    null,
    { ...entry, persistedAt: 'now' },
    { ...entry, info: { ...running, status: 'dancing' } },
    { ...entry, bcId: 'other' },
    entry,
    { ...entry, persistedAt: 2 },
  ];
  expect(parseStoredInfos({ entries })?.entries).toEqual([entry]);
});

test('two conversations are read ahead at a time, and none that nobody wants any more', async () => {
  const begun: string[] = [];
  const ends = new Map<string, () => void>();
  const { request } = createPrefetches((key) => {
    begun.push(key);
    return new Promise((resolve) => ends.set(key, resolve));
  });
  const [kept, dropped] = [new AbortController(), new AbortController()];
  for (const key of ['a', 'b', 'c']) void request(key, kept.signal);
  const unwanted = request('d', dropped.signal);
  dropped.abort();
  await unwanted;
  expect(begun).toEqual(['a', 'b']);
  for (const key of ['a', 'b']) ends.get(key)?.();
  await vi.waitUntil(() => begun.length === 3);
  expect(begun).toEqual(['a', 'b', 'c']);
});

test('an artifact that never loads counts as failed once it is left', () => {
  const reports: string[] = [];
  const stages = createArtifactStages((source, stage) => reports.push(`${stage} ${source.at(-1)}`));
  stages.note('/agents/bot/a', 'ready');
  for (const status of ['pending', 'retryable', 'pending', 'retryable'] as const)
    stages.note('/cloud-agents/run/b', status);
  stages.leave('/cloud-agents/run/b');
  stages.leave('/cloud-agents/run/b');
  expect(reports).toEqual(['clicked b', 'load_failed b']);
});

test('a proposal whose review is still running is read again, until that has ended', async () => {
  const { host, client, clock, settle, calls } = await openRuns();
  const shop = { id: 'p', bcId: 'run', slug: 'shop', visibility: 'team', status: 'pending' };
  const states = ['running', 'running', 'passed'];
  host.coordinatorOf('ada').answers.getCloudAgentPublishProposals = () => ({
    kind: 'listed',
    proposals: [{ ...shop, review: { state: states.shift(), findings: [] } }],
  });
  client.cloudAgents.publish.watch('run').subscribe(() => {});
  for (let look = 0; look < 5; look++) {
    await settle();
    await clock.advance(2000);
  }
  expect(calls.filter((call) => call === 'getCloudAgentPublishProposals')).toHaveLength(3);
});

test('what a run proposes while nobody watches shows once somebody does', async () => {
  const { host, client, settle, push } = await openRuns();
  const proposals: { id: string }[] = [];
  host.coordinatorOf('ada').answers.getCloudAgentPublishProposals = () => ({
    kind: 'listed',
    proposals: proposals.map(({ id }) => ({
      id,
      bcId: 'run',
      slug: 'shop',
      visibility: 'team',
      status: 'pending',
    })),
  });
  const list = client.cloudAgents.publish.watch('run');
  const leave = list.subscribe(() => {});
  await settle();
  leave();
  proposals.push({ id: 'new' });
  push('finished', 20);
  list.subscribe(() => {});
  // The old list stays until the new one has been read.
  expect(shownValue(list.get())).toMatchObject({ proposals: [] });
  await settle();
  expect(shownValue(list.get())).toMatchObject({ proposals: [{ id: 'new' }] });
});

test('saving keys and taking an app offline count as done if only the answer was lost', async () => {
  const { host, client, settle } = await openRuns();
  const { answers } = host.coordinatorOf('ada');
  const { publish, appSecrets } = client.cloudAgents;
  const service = { hasKey: false, isOffline: false };
  const app = { id: 'app', bcId: 'run', slug: 'shop', visibility: 'team' };
  const update = { ...app, status: 'pending', isUpdate: true };
  answers.getCloudAgentPublishProposals = () => ({
    kind: 'listed',
    proposals: service.isOffline
      ? [update, { ...app, status: 'published', publish: { step: 'ready', unpublished: true } }]
      : [update],
  });
  answers.getCloudAgentAppSecrets = () => ({
    kind: 'listed',
    secrets: [
      { name: 'MAIL', isSet: true },
      { name: 'PAY', isSet: service.hasKey },
    ],
  });
  const place = { bcId: 'run', projectDir: '' };
  appSecrets.watch(place).subscribe(() => {});
  await settle();
  const write = () =>
    Promise.allSettled([
      publish.unpublish('run', 'shop'),
      appSecrets.set(place, [{ name: 'PAY', value: 'abc' }]),
    ]);
  const failing = (land: () => void) => () => {
    land();
    throw new Error('The line is down.');
  };
  answers.unpublishCloudAgentPublishApp = answers.setCloudAgentAppSecrets = failing(() => {});
  expect(await write()).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }]);
  answers.unpublishCloudAgentPublishApp = failing(() => (service.isOffline = true));
  answers.setCloudAgentAppSecrets = failing(() => (service.hasKey = true));
  expect(await write()).toMatchObject([{ value: { kind: 'accepted' } }, { value: { kind: 'saved' } }]);
});

test('an app is matched with the run’s newest proposal for it', () => {
  const proposal = (id: string, more: Partial<PublishProposal> = {}): PublishProposal => ({
    id,
    bcId: 'run',
    slug: 'shop',
    visibility: 'team',
    status: 'pending',
    ...more,
  });
  const [app, held] = [{ bcId: 'run', slug: 'shop', apex: 'apps' }, proposal('held', { isUpdate: true })];
  const listed = (...proposals: PublishProposal[]) => ({ kind: 'listed', proposals }) as const;
  const ids = (list: Parameters<typeof matchProposal>[2]) => {
    const { latest, openUpdate } = matchProposal(app, held, list);
    return [latest?.id, openUpdate?.id];
  };
  expect(ids(undefined)).toEqual(['held', 'held']);
  expect(ids({ kind: 'none' })).toEqual([undefined, undefined]);
  const other = proposal('other', { apex: 'elsewhere' });
  expect(ids(listed(other, proposal('new'), proposal('old', { isUpdate: true })))).toEqual(['new', 'old']);
  expect(ids(listed(proposal('held', { slug: 'renamed', isUpdate: true })))).toEqual([undefined, 'held']);
});
