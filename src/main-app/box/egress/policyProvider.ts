import { Code, ConnectError } from '@connectrpc/connect';
import { DEPLOYMENT_MARKER } from '../../../contracts/host/egressTunnelWire.ts';
import { BoxMethods } from '../../../proto/duzaziru/v1/box_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import { type EgressPolicy, UNRESTRICTED_POLICY } from './destinations/egressPolicy.ts';

export type PolicyAnswer =
  | { kind: 'policy'; policy: EgressPolicy; privateRules: readonly { hosts: string[]; cidrs: string[] }[] }
  | { kind: 'turned-off'; byDeployment: boolean }
  | { kind: 'box-asleep' };

export type FetchPolicy = (signal: AbortSignal) => Promise<PolicyAnswer>;

const OrvoBotService = serviceOf('duzaziru.v1.OrvoBotService', BoxMethods);
const FETCH_TIMEOUT_MS = 10_000;

export async function fetchEgressPolicy(access: BackendAccess, signal: AbortSignal): Promise<PolicyAnswer> {
  try {
    const client = createTambMivrenBackendClient(OrvoBotService, access);
    const answer = await client.getOrvoBotEgressPolicy({}, { signal, timeoutMs: FETCH_TIMEOUT_MS });
    const { restricted, allowedDomains } = answer;
    const allowedTcpDestinations = answer.allowedTcpDestinations.map(({ cidr, port }) => ({ cidr, port }));
    return {
      kind: 'policy',
      policy: restricted ? { restricted, allowedDomains, allowedTcpDestinations } : UNRESTRICTED_POLICY,
      privateRules: answer.privateDestinationRules.map(({ hosts, cidrs }) => ({ hosts, cidrs })),
    };
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
    if (error.code === Code.NotFound) return { kind: 'box-asleep' };
    if (error.code !== Code.FailedPrecondition) throw error;
    return { kind: 'turned-off', byDeployment: error.rawMessage.endsWith(DEPLOYMENT_MARKER) };
  }
}
