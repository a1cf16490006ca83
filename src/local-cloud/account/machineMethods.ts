import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { machineIdOfChecksum } from '../../contracts/host/machineChecksum.ts';
import { MachinesMethods } from '../../proto/duzaziru/v1/machines_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudAccount } from '../world/accounts.ts';

interface Machine {
  machineId: string;
  label: string;
  localToolPermission: string;
  messagesEnabled: boolean;
  registeredAtMs: number;
}

const machinesOf = (context: HandlerContext) => callerOf(context).keep<Machine[]>('machines', () => []);
export const removedMachinesOf = (account: CloudAccount) =>
  account.keep<string[]>('removed machines', () => []);
const removedOf = (context: HandlerContext) => removedMachinesOf(callerOf(context));
const callingMachine = (context: HandlerContext) =>
  machineIdOfChecksum(context.requestHeader.get(backendHeaders.checksum) ?? '');

const toMessage = (machine: Machine, context: HandlerContext) => ({
  machineId: machine.machineId,
  label: machine.label,
  kind: 'desktop',
  localToolPermission: machine.localToolPermission,
  messagesEnabled: machine.messagesEnabled,
  connected: machine.machineId === callingMachine(context),
  lastRegisteredAtMs: BigInt(machine.registeredAtMs),
});

function machineOf(machineId: string, context: HandlerContext): Machine {
  const machine = machinesOf(context).find((one) => one.machineId === machineId);
  if (!machine) throw new ConnectError('There is no such machine.', Code.NotFound);
  return machine;
}

const change = (machineId: string, context: HandlerContext, fields: Partial<Machine>) => ({
  machine: toMessage(Object.assign(machineOf(machineId, context), fields), context),
});

export const machineMethods = ({ clock }: { clock: Clock }) => [
  backendMethods('OrvoBotService', MachinesMethods, {
    registerTambMachine({ label, localToolPermission }, context) {
      const machineId = callingMachine(context);
      if (machineId === null) throw new ConnectError('The call names no machine.', Code.InvalidArgument);
      const machines = machinesOf(context);
      const known = machines.find((machine) => machine.machineId === machineId);
      const registeredAtMs = clock.now();
      const removed = removedOf(context);
      if (removed.includes(machineId)) removed.splice(removed.indexOf(machineId), 1);
      // Each start of the app registers anew, and mustn't undo what was changed on another computer.
      if (known) known.registeredAtMs = registeredAtMs;
      else machines.push({ machineId, label, localToolPermission, messagesEnabled: false, registeredAtMs });
      return {};
    },
    listTambMachines: (_, context) => ({
      machines: machinesOf(context).map((machine) => toMessage(machine, context)),
      currentMachineRemoved: removedOf(context).includes(callingMachine(context) ?? ''),
    }),
    updateTambMachineLabel: ({ machineId, label }, context) => change(machineId, context, { label }),
    updateTambMachineLocalToolPermission: ({ machineId, localToolPermission }, context) =>
      change(machineId, context, { localToolPermission }),
    updateTambMachineMessagesEnabled: ({ machineId, messagesEnabled }, context) =>
      change(machineId, context, { messagesEnabled }),
    removeTambMachine({ machineId }, context) {
      const machines = machinesOf(context);
      machines.splice(machines.indexOf(machineOf(machineId, context)), 1);
      removedOf(context).push(machineId);
      return {};
    },
  }),
];
