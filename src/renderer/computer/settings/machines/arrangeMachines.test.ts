import { expect, test } from 'vitest';
import type { Machine } from '../../../../contracts/host/machines.ts';
import { arrangeMachines, type MachineEntry } from './arrangeMachines.ts';

const texts = { locale: 'en', say: (id: string) => id };
const machine = (label: string, facts: Partial<Machine> = {}): Machine => ({
  machineId: label,
  label,
  kind: 'desktop',
  isCurrent: false,
  connected: false,
  messagesEnabled: false,
  ...facts,
});
const roster = [
  machine('never seen'),
  machine('old', { lastRegisteredAtMs: 1 }),
  machine('phone', { lastRegisteredAtMs: 2, kind: 'ios' }),
  machine('online', { connected: true }),
  machine('here', { isCurrent: true }),
];
const names = (entries: MachineEntry[]) => entries.map(({ name }) => name);

test('this computer comes first, then the connected, then the newest', () => {
  const desktops = arrangeMachines(texts, roster, { showsPhones: false });
  expect([desktops.here?.name, desktops.devices]).toEqual(['here', []]);
  expect(names(desktops.others)).toEqual(['online', 'phone', 'old', 'never seen']);

  const all = arrangeMachines(texts, roster, { showsPhones: true });
  expect([names(all.devices), all.others]).toEqual([['here', 'online', 'phone', 'old', 'never seen'], []]);
});
