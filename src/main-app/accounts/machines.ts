import { Code } from '@connectrpc/connect';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import {
  isTambLocalToolPermission,
  type LocalToolPermission,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../foundation/model/settings/localToolPermission.ts';
import type { MachineRemovalRefusal } from '../../foundation/model/accounts/machineRemovalRefusal.ts';
import { MachinesMethods, type TambMachine } from '../../proto/duzaziru/v1/machines_pb.js';
import { ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { Machine, MachineRoster } from '../../contracts/host/machines.ts';
import { backendAccessForSlot } from './backend/accountClients.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { createTambMivrenBackendClient } from './backend/backendClient.ts';
import { isConnectError } from './backend/connectErrors.ts';

// The computers and phones of an account. Each call goes out as the account that it was begun for, or not at all.

const MachineService = serviceOf('duzaziru.v1.OrvoBotService', MachinesMethods);
const limits = { timeoutMs: 10_000 };

interface OfAccount {
  accountSlot: string;
}

const machineService = (access: BackendAccess, { accountSlot }: OfAccount, changedText: string) =>
  createTambMivrenBackendClient(MachineService, backendAccessForSlot(access, accountSlot, changedText));

/** Makes this computer one of the account's. */
export async function registerTambMachine(
  access: BackendAccess,
  {
    label,
    localToolPermission,
    ...of
  }: OfAccount & { label: string; localToolPermission: LocalToolPermission },
): Promise<void> {
  const service = machineService(access, of, 'Machine registration account changed before dispatch.');
  await service.registerTambMachine({ label, localToolPermission }, limits);
}

export async function listTambMachines(access: BackendAccess, of: OfAccount): Promise<MachineRoster> {
  const service = machineService(access, of, 'Machine roster read account changed before dispatch.');
  const [{ machines, currentMachineRemoved }, currentId] = await Promise.all([
    service.listTambMachines({}, limits),
    access.getMachineId(),
  ]);
  return { machines: machines.map((machine) => recordOf(machine, currentId)), currentMachineRemoved };
}

export async function updateTambMachineLabel(
  access: BackendAccess,
  { machineId, label, ...of }: OfAccount & { machineId: string; label: string },
): Promise<Machine> {
  const service = machineService(access, of, 'Machine label update account changed before dispatch.');
  const { machine } = await service.updateTambMachineLabel({ machineId, label }, limits);
  return changedRecord(machine, { access, procedure: 'UpdateTambMachineLabel' });
}

export async function updateTambMachineLocalToolPermission(
  access: BackendAccess,
  {
    machineId,
    localToolPermission,
    ...of
  }: OfAccount & { machineId: string; localToolPermission: LocalToolPermission },
): Promise<Machine> {
  const service = machineService(access, of, 'updateTambMachineLocalToolPermission');
  const { machine } = await service.updateTambMachineLocalToolPermission(
    { machineId, localToolPermission },
    limits,
  );
  return changedRecord(machine, { access, procedure: 'UpdateTambMachineLocalToolPermission' });
}

export async function updateTambMachineMessagesEnabled(
  access: BackendAccess,
  { machineId, messagesEnabled, ...of }: OfAccount & { machineId: string; messagesEnabled: boolean },
): Promise<Machine> {
  const service = machineService(access, of, 'updateTambMachineMessagesEnabled');
  const { machine } = await service.updateTambMachineMessagesEnabled({ machineId, messagesEnabled }, limits);
  return changedRecord(machine, { access, procedure: 'UpdateTambMachineMessagesEnabled' });
}

async function changedRecord(
  machine: TambMachine | undefined,
  { access, procedure }: { access: BackendAccess; procedure: string },
): Promise<Machine> {
  invariant(machine, `${procedure} returned no machine.`);
  return recordOf(machine, await access.getMachineId());
}

/** Answers whether the computer that has to ask for the permission was woken. */
export async function retryTambMessagesPermission(
  access: BackendAccess,
  { retry, ...of }: OfAccount & { retry: { agentId: string; entryId: string; tryAgain: boolean } },
): Promise<boolean> {
  const service = machineService(access, of, 'retryTambMessagesPermission');
  return (await service.retryTambMessagesPermission(retry, limits)).woken;
}

export class MachineRemovalRefusedError extends TambDomainError {
  override name = 'MachineRemovalRefusedError';
  readonly refusal: MachineRemovalRefusal;

  constructor(refusal: MachineRemovalRefusal, options?: ErrorOptions) {
    super(`The machine can’t be removed: ${refusal}`, options);
    this.refusal = refusal;
  }
}

export async function removeTambMachine(
  access: BackendAccess,
  { machineId, ...of }: OfAccount & { machineId: string },
): Promise<void> {
  const service = machineService(access, of, 'Machine removal account changed before dispatch.');
  try {
    await service.removeTambMachine({ machineId }, limits);
  } catch (error) {
    const refusal = removalRefusalOf(error);
    throw refusal ? new MachineRemovalRefusedError(refusal, { cause: error }) : error;
  }
}

function removalRefusalOf(error: unknown): MachineRemovalRefusal | undefined {
  if (isConnectError(error, Code.PermissionDenied)) return 'storage_off';
  if (isConnectError(error, Code.ResourceExhausted)) return 'rate_limited';
  if (isConnectError(error, Code.NotFound)) return 'not_found';
  if (!isConnectError(error, Code.FailedPrecondition)) return undefined;
  const isRetryable = error
    .findDetails(ErrorDetailsSchema)
    .some(({ details }) => details?.isRetryable === true);
  return isRetryable ? undefined : 'not_removable';
}

/** What the box has to know of each computer, under the team's ceiling. */
export function machineLocalToolPermissions({
  machines,
  ceiling,
  currentMachineId,
}: {
  machines: readonly Pick<Machine, 'machineId' | 'localToolPermission'>[];
  ceiling: LocalToolPermission | undefined;
  currentMachineId: string;
}): { localToolPermission: LocalToolPermission; localToolPermissionMachineId: string }[] {
  const isListed = machines.some(({ machineId }) => machineId === currentMachineId);
  const all = isListed ? machines : [...machines, { machineId: currentMachineId }];
  return all.map(({ machineId, localToolPermission = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION }) => ({
    localToolPermission: resolveTambLocalToolPermission(localToolPermission, ceiling),
    localToolPermissionMachineId: machineId,
  }));
}

function recordOf(machine: TambMachine, currentId: string): Machine {
  const { machineId, label, kind, localToolPermission, messagesEnabled, connected, lastRegisteredAtMs } =
    machine;
  return {
    machineId,
    label,
    isCurrent: machineId === currentId,
    kind: kind === 'ios' || kind === 'android' ? kind : 'desktop',
    ...(isTambLocalToolPermission(localToolPermission) && { localToolPermission }),
    messagesEnabled,
    connected,
    ...(lastRegisteredAtMs > 0n && { lastRegisteredAtMs: Number(lastRegisteredAtMs) }),
  };
}
