import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { TambClientProvider } from '../useClient.tsx';
import { useDynamicConfig, useExposedGate } from './featureGates.ts';

function View() {
  useExposedGate('maps');
  return useDynamicConfig('tiles', String);
}

test('a view shown before its experiment values have come is counted once they are there', async () => {
  const host = createTestHost('ada');
  const exposed: unknown[] = [];
  const note = ({ name }: Record<string, unknown>) => void exposed.push(name);
  Object.assign(host.handlers, { exposeFeatureGate: note, exposeDynamicConfig: note });
  const snapshotOf = (accountSlot: string | null) => ({
    accountSlot,
    featureGates: {},
    dynamicConfigs: { tiles: accountSlot },
  });
  host.handlers.getExperimentsSnapshot = () => snapshotOf(null);
  const { client } = await openTestClient(host, createManualClock());

  const { container } = await mount(
    <TambClientProvider client={client}>
      <View />
    </TambClientProvider>,
  );
  expect(exposed).toEqual([]);
  await act(async () => host.emit('experiments-changed', snapshotOf('ada')));
  expect(container.textContent).toBe('ada');
  expect(exposed).toEqual(['maps', 'tiles']);
});
