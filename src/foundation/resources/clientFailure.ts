import type { EnforcingTeam } from '../model/accounts/enforcingTeam.ts';
import type { MachineRemovalRefusal } from '../model/accounts/machineRemovalRefusal.ts';
import type { TeamPickRefusal } from '../model/accounts/teamPickRefusal.ts';
import type { DelegatedAuthRefusal } from '../model/connectors/delegatedAuthRefusal.ts';

export type TransportKind =
  | 'refused'
  | 'timeout'
  | 'http_5xx'
  | 'dns'
  | 'no_storage'
  | 'access_denied'
  | 'box_blocked'
  | 'network'
  | 'pod_hibernated'
  /** A call refused because it was made before the port was ready, or while the account changed. */
  | 'pre_port_settle';

/** An expected failure, in the form in which stores and screens meet it. */
export interface ClientFailure {
  /** Area and reason, such as "send/message-too-long". */
  code: string;
  /** `host`: it came from the other side of a transport. `client`: the pages refused by themselves. */
  boundary: 'host' | 'client';
  /** Null: nobody may try again. */
  retry: { owner: string; command: string } | null;
  display?: { title: string; detail: string };
  transportKind?: TransportKind;
  tambBoxBlockReason?: string;
  cloudAgentStorageDisabled?: { enforcingTeams: readonly EnforcingTeam[] };
  retryAfterMs?: number;
  scmConnectRefusal?: string;
  tambMachineRemovalRefusal?: MachineRemovalRefusal;
  tambTeamPickRefusal?: TeamPickRefusal;
  delegatedAuthRefusal?: DelegatedAuthRefusal;
}

/** Tells an expected failure from a fault: everything else that is caught is rethrown or reported. */
export class ClientError extends Error {
  readonly failure: ClientFailure;

  constructor(failure: ClientFailure, message?: string, options?: ErrorOptions) {
    super(message ?? failure.code, options);
    this.name = 'ClientError';
    this.failure = failure;
  }
}
