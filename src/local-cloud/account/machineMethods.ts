import { createHash } from 'node:crypto';
import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { MachinesMethods } from '../../proto/duzaziru/v1/machines_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';

interface Machine {
  /** All that a call says of the machine it comes from. */
  checksum: string;
  /** Known once a call has named it. */
  machineId?: string;
  label: string;
  localToolPermission: string;
  messagesEnabled: boolean;
  registeredAtMs: number;
}

const checksumOf = (machineId: string) => createHash('sha256').update(machineId).digest('hex');
const machinesOf = (context: HandlerContext) => callerOf(context).keep<Machine[]>('machines', () => []);
const callingMachine = (context: HandlerContext) => context.requestHeader.get(backendHeaders.checksum) ?? '';

const toMessage = (machine: Machine, context: HandlerContext) => ({
  machineId: machine.machineId ?? machine.checksum,
  label: machine.label,
  kind: 'desktop',
  localToolPermission: machine.localToolPermission,
  messagesEnabled: machine.messagesEnabled,
  connected: machine.checksum === callingMachine(context),
  lastRegisteredAtMs: BigInt(machine.registeredAtMs),
});

/** Also by the name that the list gives to a machine whose id isn't known yet. */
function machineOf(machineId: string, context: HandlerContext): Machine {
  const machine = machinesOf(context).find(
    ({ checksum }) => checksum === checksumOf(machineId) || checksum === machineId,
  );
  if (!machine) throw new ConnectError('There is no such machine.', Code.NotFound);
  if (machine.checksum !== machineId) machine.machineId = machineId;
  return machine;
}

export function noteMachineId(machineId: string, context: HandlerContext): void {
  const machine = machinesOf(context).find(({ checksum }) => checksum === checksumOf(machineId));
  if (machine) machine.machineId = machineId;
}

const change = (machineId: string, context: HandlerContext, fields: Partial<Machine>) => ({
  machine: toMessage(Object.assign(machineOf(machineId, context), fields), context),
});

export const machineMethods = ({ clock }: { clock: Clock }) => [
  backendMethods('OrvoBotService', MachinesMethods, {
    registerTambMachine({ label, localToolPermission }, context) {
      const checksum = callingMachine(context);
      const machines = machinesOf(context);
      const known = machines.find((machine) => machine.checksum === checksum);
      const registered = { label, localToolPermission, registeredAtMs: clock.now() };
      if (known) Object.assign(known, registered);
      else machines.push({ checksum, messagesEnabled: false, ...registered });
      return {};
    },
    listTambMachines: (_, context) => ({
      machines: machinesOf(context).map((machine) => toMessage(machine, context)),
    }),
    updateTambMachineLabel: ({ machineId, label }, context) => change(machineId, context, { label }),
    updateTambMachineLocalToolPermission: ({ machineId, localToolPermission }, context) =>
      change(machineId, context, { localToolPermission }),
    updateTambMachineMessagesEnabled: ({ machineId, messagesEnabled }, context) =>
      change(machineId, context, { messagesEnabled }),
    removeTambMachine({ machineId }, context) {
      const machines = machinesOf(context);
      machines.splice(machines.indexOf(machineOf(machineId, context)), 1);
      return {};
    },
  }),
];
