import type { DescService } from '@bufbuild/protobuf';
import type { Client } from '@connectrpc/connect';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { lazy } from '../../../foundation/lazy.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import {
  type CreateBackendClient,
  createTambMivrenBackendClient,
} from '../../accounts/backend/backendClient.ts';

export interface BotClientDeps {
  access: BackendAccess;
  createService?: CreateBackendClient;
}

const CALL_TIMEOUT_MS = 20_000;

/** Gives a client its part of the backend's service for Bots, which is only made at the first call. */
export const botClient = <Service extends DescService>(
  service: Service,
  { access, createService = createTambMivrenBackendClient }: BotClientDeps,
  timeoutMs = CALL_TIMEOUT_MS,
): { service(): Client<Service>; callOptions: { timeoutMs: number } } => ({
  service: lazy(() => createService(service, access)),
  callOptions: { timeoutMs },
});

/** App and backend disagree about what a reply has to hold. */
export class BotProtocolError extends TambDomainError {
  override name = 'BotProtocolError';
}

export function requireField<T>(procedure: string, member: string, value: T | undefined | null | ''): T {
  if (value === undefined || value === null || value === '')
    throw new BotProtocolError(`${procedure} returned no ${member}`);
  return value;
}

/** Without `unspecified` or `unknown`, that case breaks the protocol. */
export function readEnum<Result>(
  { procedure, field }: { procedure: string; field: string },
  wire: number,
  table: ReadonlyMap<number, Result>,
  otherwise: { unspecified?: Result; unknown?: Result } = {},
): Result {
  const known = table.get(wire);
  if (known !== undefined) return known;
  const fallback = wire === 0 ? otherwise.unspecified : otherwise.unknown;
  if (fallback !== undefined) return fallback;
  throw new BotProtocolError(
    wire === 0 ? `${procedure} returned no ${field}` : `${procedure} returned unknown ${field} ${wire}`,
  );
}

/** Names the values of a wire enum as the pages do, for those whose names are the same but for capitals. */
export const namesOf = <Name extends string>(wire: Readonly<Record<Name, number>>) =>
  new Map(
    Object.entries(wire)
      // The enum also leads from its numbers to their names, and 0 stands for none.
      .filter(([, value]) => typeof value === 'number' && value !== 0)
      .map(([name, value]) => [value, name.toLowerCase()]),
  ) as ReadonlyMap<number, Lowercase<Exclude<Name, 'UNSPECIFIED'>>>;
