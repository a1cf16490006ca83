import type { Machine } from '../../../../contracts/host/machines.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { machineActivityOf } from './machineActivity.ts';

export interface MachineEntry {
  machine: Machine;
  name: string;
  activity: string;
}

export interface Arrangement {
  here: MachineEntry | null;
  others: MachineEntry[];
  devices: MachineEntry[];
}

const byRank = (a: Machine, b: Machine) =>
  Number(b.isCurrent) - Number(a.isCurrent) ||
  Number(b.connected) - Number(a.connected) ||
  (b.lastRegisteredAtMs ?? 0) - (a.lastRegisteredAtMs ?? 0);

/** With phones, every machine stands in one list of devices. */
export function arrangeMachines(
  texts: Texts,
  machines: readonly Machine[],
  { showsPhones }: { showsPhones: boolean },
): Arrangement {
  const entries = machines
    .toSorted(byRank)
    .map((machine) => ({ machine, name: machine.label, activity: machineActivityOf(texts, machine) }));
  const here =
    entries.find(({ machine }) => machine.isCurrent && (!showsPhones || machine.kind === 'desktop')) ?? null;
  return showsPhones
    ? { here, others: [], devices: entries }
    : { here, others: entries.filter((entry) => entry !== here), devices: [] };
}
