import type { ClientFailure, TransportKind } from '../../../foundation/resources/clientFailure.ts';
import { failureCodes } from './failureCodes.ts';

export type TransportFailureKind = 'unreachable' | 'server-error' | 'signed-out';

const KINDS: Readonly<Record<TransportKind, TransportFailureKind | null>> = {
  network: 'unreachable',
  timeout: 'unreachable',
  dns: 'unreachable',
  refused: 'unreachable',
  pod_hibernated: 'unreachable',
  pre_port_settle: 'unreachable',
  http_5xx: 'server-error',
  access_denied: 'signed-out',
  box_blocked: null,
  no_storage: null,
};

export const transportFailureKindOf = ({
  code,
  transportKind,
}: ClientFailure): TransportFailureKind | null =>
  code === failureCodes.transport && transportKind ? KINDS[transportKind] : null;
