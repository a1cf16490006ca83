import { expect, test, vi } from 'vitest';
import type { TakePort } from '../../../contracts/bridges/desktopBridge.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTestCoordinator } from '../testing/testCoordinator.ts';
import { createPortCoordinator } from './portCoordinator.ts';

const settled = { failure: { transportKind: 'pre_port_settle' } };

function open({ accountSlot = 'ada' as string | null } = {}) {
  const clock = createManualClock();
  const request = vi.fn(async () => {});
  let takePort: TakePort = () => {};
  const claim = (onPort: TakePort) => {
    takePort = onPort;
    return { request, release() {} };
  };
  const ada = createTestCoordinator('ada');
  const coordinator = createPortCoordinator({ ports: { claim }, accountSlot: () => accountSlot, clock });
  const states: string[] = [];
  coordinator.source.subscribeTransportState((...told) => states.push(told.join(' ')));
  return { ...coordinator, clock, request, states, ada, arrive: () => takePort(ada.attach(), 'ada') };
}

test('calls made before the port arrives wait, up to a bound, and can be made again once it is there', async () => {
  const { source, ada, arrive } = open();
  const calls = Array.from({ length: 256 }, () => source.countAgents());
  await expect(source.countAgents()).rejects.toThrow('pre-port call queue is at its bound');
  const again = calls[0]!.catch(() => source.listAgents());
  arrive();
  for (const { status, reason } of (await Promise.allSettled(calls)) as PromiseRejectedResult[])
    expect({ status, reason }).toMatchObject({ status: 'rejected', reason: settled });
  expect(await again).toHaveLength(1);
  expect(ada.calls).toEqual(['listAgents']);
});

test('listeners move along from port to port, and are told whether one was replaced', async () => {
  const { source, states, ada, arrive } = open();
  const heard = vi.fn();
  source.subscribe(heard);
  arrive();
  await source.listAgents();
  arrive();
  await source.listAgents();
  ada.say({ id: 'a', kind: 'message', content: 'Hello' });
  await vi.waitUntil(() => heard.mock.calls.length > 0);
  expect(heard).toHaveBeenCalledOnce();
  ada.die();
  await vi.waitUntil(() => states.length > 3);
  expect(states).toEqual(['down', 'connected', 'connected port-replacement', 'down']);
});

test('a port that is lost for good is asked for again', async () => {
  const { request, clock, ada, arrive, activeRoute, source } = open();
  arrive();
  await source.listAgents();
  const lost = source.listAgents();
  ada.die();
  await expect(lost).rejects.toMatchObject({ failure: { code: 'source/transport-failure' } });
  expect([request.mock.calls.length, activeRoute]).toEqual([1, 'pending']);
  await clock.advance(2_000);
  expect(request).toHaveBeenCalledTimes(2);
});

test.each([
  ['ada', 3],
  [null, 1],
])('without a port, %s asks %i times in a while', async (accountSlot, times) => {
  const { request, clock } = open({ accountSlot });
  await clock.advance(10_000);
  await clock.advance(10_000);
  expect(request).toHaveBeenCalledTimes(times);
});

test('a port that arrives while the account changes waits, and after a failed change none is used', async () => {
  const { source, states, arrive, ...coordinator } = open();
  arrive();
  coordinator.beginIdentityChange();
  const early = source.listAgents();
  arrive();
  arrive();
  expect(states.at(-1)).toBe('down');
  coordinator.completeIdentityChange({ acceptPort: true });
  await expect(early).rejects.toMatchObject(settled);
  expect(await source.listAgents()).toHaveLength(1);

  coordinator.beginIdentityChange();
  coordinator.failIdentityChange();
  arrive();
  await expect(source.listAgents()).rejects.toMatchObject(settled);
});

test('a port for another account is never used', async () => {
  const { states, arrive, source } = open({ accountSlot: 'bo' });
  arrive();
  expect(states).toEqual(['down']);
  const call = source.sendPrompt(
    { agentId: 'b', prompt: '', clientNonce: 'n' },
    { signal: AbortSignal.abort() },
  );
  await expect(call).rejects.toMatchObject({ failure: { code: 'source/cancelled' } });
});

test('a call for another account is refused before it leaves', async () => {
  const { arrive, source, ada } = open();
  arrive();
  const prompt = { agentId: 'b', prompt: '', clientNonce: 'n' };
  await expect(source.sendPrompt(prompt, { expectedAccountSlot: 'bo' })).rejects.toMatchObject({
    failure: { code: 'client/account-changed' },
  });
  expect(ada.calls).toEqual([]);
});
