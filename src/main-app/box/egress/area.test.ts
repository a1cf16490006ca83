import { expect, onTestFinished, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createNetwork } from '../../../foundation/network/network.ts';
import { createDesktopReportBuffer } from '../../../main-core/desktopReports.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createLateSources } from '../../../main-core/lateSources.ts';
import { openBoxBench } from '../testing/boxBench.ts';
import { createAccountEgressMode } from './accountEgressMode.ts';
import { createEgressArea, type EgressAreaDeps } from './area.ts';
import { egressTunnelSocketUrl } from './tunnelUrl.ts';

test('the tunnel follows the team’s setting, and ends with its account', async () => {
  const bench = await openBoxBench();
  onTestFinished(bench.close);
  const { control, addresses } = bench.cloud;
  const box = await bench.start();
  const late = createLateSources();
  const mode = createAccountEgressMode(box.settings);
  const area = createEgressArea({
    core: {
      runtime: createRuntimeDouble().runtime,
      environment: { egressTunnel: null, devEgressTunnelPort: Number(new URL(addresses.gateway).port) },
      settings: box.settings,
      late,
      clock: realClock,
      connect: createNetwork({ env: {} }).connect,
      getMachineId: bench.facts.getMachineId,
      desktopReports: createDesktopReportBuffer(),
      emitToPages() {},
    } as unknown as HostCore,
    access: bench.access,
    tracker: box.tracker,
    experiments: { checkFeatureGate: () => false } as unknown as EgressAreaDeps['experiments'],
    connections: box.connections,
    onBoxStream: box.onBoxStream,
    mode,
  });
  onTestFinished(() => area.dispose?.());
  box.tracker.addKeeper(area);
  const email = 'ada@example.com';
  const seen = () =>
    expect.poll(async () => [late.egressTunnelStatus.get().state, await control.egressRoute({ email })]);

  await bench.signIn(email);
  mode.apply('always_on');
  await seen().toEqual(['connected', 'tunnel']);
  mode.apply('always_off');
  box.settings.setEgressTunnelEnabled(true);
  await seen().toEqual(['off', 'own']);
  mode.apply('member');
  await seen().toEqual(['connected', 'tunnel']);
  await bench.auth.logout();
  await seen().toEqual(['off', 'awaited']);
});

test('a team’s ban on the tunnel holds for its account even if it can’t be stored', () => {
  let scope: string | undefined = 'ada';
  const mode = createAccountEgressMode({
    getActiveAccountScope: () => scope as AccountScope | undefined,
    getLocalEgressMode: () => undefined,
    setLocalEgressMode() {
      throw new Error('disk full');
    },
  });
  expect(() => mode.apply('always_off')).toThrow('disk full');
  const modes = ['ada', undefined, 'bob'].map((active) => {
    scope = active;
    return mode.mode();
  });
  expect(modes).toEqual(['always_off', 'always_off', 'member']);
});

test.each([
  ['https://box-7-1340.boxes.example/gateway?a=1', true, 'wss://box-7-1342.boxes.example/'],
  ['http://[::1]:1340/gateway', false, 'ws://[::1]:1342/'],
  ['https://box.boxes-1.example', true, null],
  ['no address', false, null],
])('the tunnel for %s is at $2', (url, isByHostLabel, expected) =>
  expect(egressTunnelSocketUrl(url, isByHostLabel)).toBe(expected),
);
