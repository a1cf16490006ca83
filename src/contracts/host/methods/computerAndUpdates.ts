import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcNullable, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { BoxHostPhase, BoxMigration, EgressTunnelStatus, RebuildAnswer } from '../boxState.ts';
import { type ComputerUpgradeSchedule, computerUpgradePlan } from '../computerUpgrade.ts';
import type { NetworkDiagnostics } from '../networkDiagnostics.ts';
import { type PendingRestart, type UpdateRestart, type UpdateStatus, updateTrack } from '../updateStatus.ts';

interface ComputerUpgrade {
  schedule: ComputerUpgradeSchedule | null;
}

/** The user's box. */
export const computerMethods = {
  getBoxHostPhase: rpcMethod<BoxHostPhase>().noArgs,
  /** The system has told a page that there is a network again. */
  noteNetworkChange: rpcMethod().noArgs,
  getBoxMigrationStatus: rpcMethod<BoxMigration | null>().noArgs,
  /** Whether a development build works with the user's real box. */
  attachProdBoxStatus: rpcMethod<{ isRequested: boolean; isAttached: boolean }>().noArgs,
  forceReconnectGateway: rpcMethod().noArgs,
  forceRecreateComputer: rpcMethod<RebuildAnswer>().noArgs,
  updateComputer: rpcMethod<RebuildAnswer | { status: 'dev-fallback-finished' }>().args({
    id: text,
    requestId: nonEmptyText,
    acknowledgeTerminalUpgradeSchedule: rpcOptional(flag),
  }),
  getComputerUpgradeSchedule: rpcMethod<ComputerUpgrade>().noArgs,
  scheduleComputerUpgrade: rpcMethod<ComputerUpgrade>().args(computerUpgradePlan),
  rescheduleComputerUpgrade: rpcMethod<ComputerUpgrade>().args(computerUpgradePlan),
  cancelComputerUpgrade: rpcMethod<ComputerUpgrade>().args(
    payloadNamed('computer upgrade cancellation args', rpcObject({ dismissTerminalOutcome: flag })),
  ),

  // What the box may use of this computer
  getEgressTunnelEnabled: rpcMethod<boolean>().noArgs,
  setEgressTunnelEnabled: rpcMethod<boolean>().args({ enabled: flag }),
  getEgressTunnelForcedByAdmin: rpcMethod<boolean>().noArgs,
  getEgressTunnelStatus: rpcMethod<EgressTunnelStatus>().noArgs,
  claimEgressTunnel: rpcMethod().noArgs,
  getWebauthnProxyEnabled: rpcMethod<boolean>().noArgs,
  setWebauthnProxyEnabled: rpcMethod<boolean>().args({ enabled: flag }),
  /** Tries the way to the user's Bots. `network-diagnostics` tells of each step on the way. */
  runNetworkDiagnostics: rpcMethod<NetworkDiagnostics>().noArgs,
};

export const updateMethods = {
  getUpdateStatus: rpcMethod<UpdateStatus>().noArgs,
  checkForUpdates: rpcMethod<UpdateStatus>().noArgs,
  setUpdateTrack: rpcMethod<UpdateStatus>().args({ track: rpcNullable(updateTrack) }),
  setAutoUpdateWhenIdle: rpcMethod<UpdateStatus>().args({ enabled: flag }),
  quitAndInstallUpdate: rpcMethod<UpdateRestart>().args({ expectedVersion: text }),
  /** Asked for in the application's menu, and not yet confirmed by a page. */
  getPendingRestartToUpdate: rpcMethod<PendingRestart | null>().noArgs,
  confirmRestartToUpdate: rpcMethod().args({ version: text }),
  /** The answer to `restart-planned` from a page that holds something unsaved. */
  objectToRestart: rpcMethod().noArgs,
};
