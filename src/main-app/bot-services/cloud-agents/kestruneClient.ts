import type { Client } from '@connectrpc/connect';
import { CloudAgentsMethods } from '../../../proto/duzaziru/v1/cloud_agents_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';

export const KestruneService = serviceOf('duzaziru.v1.KestruneService', CloudAgentsMethods);

/** The service in which coding runs live. */
export type KestruneClient = Client<typeof KestruneService>;

/** Within the time that the coordinator gives a read. */
export const RUN_CALL_OPTIONS = { timeoutMs: 10_000 };
