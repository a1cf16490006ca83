import { BOT_CONTENT_REFUSALS } from '../../../contracts/host/botContents.ts';
import { ONE_PASSWORD_REFUSED } from '../../../contracts/host/onePassword.ts';
import { ORVO_BOT_VAULT_REFUSED } from '../../../contracts/host/vault.ts';
import { EdgeCallFailure, edgeCodes } from '../../../foundation/edge/edgeCallFailure.ts';
import {
  isMachineRemovalRefusal,
  MACHINE_REMOVAL_REFUSED,
} from '../../../foundation/model/accounts/machineRemovalRefusal.ts';
import { parseTeamPickRefusal } from '../../../foundation/model/accounts/teamPickRefusal.ts';
import {
  DELEGATED_AUTH_REFUSED,
  delegatedAuthRefusalOf,
} from '../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { raceWithAbort } from '../../../foundation/timing/abort.ts';
import { failureCodes } from './failureCodes.ts';
import { cancellationFailure } from './failures.ts';

export interface BridgeCallOptions {
  /** If it aborts, the page stops waiting, but the host goes on. */
  signal?: AbortSignal | undefined;
}

/** Runs a call of the host, and turns a refusal into a failure that stores and screens know. */
export async function wrapBridgeCall<T>(
  method: string,
  { signal }: BridgeCallOptions,
  call: () => Promise<T>,
): Promise<T> {
  try {
    return await (signal ? raceWithAbort(method, signal, call) : call());
  } catch (error) {
    if (signal?.aborted) throw cancellationFailure();
    if (!(error instanceof EdgeCallFailure)) throw error;
    throw new ClientError(failureOf(method, error), error.detail, { cause: error });
  }
}

const failureOf = (method: string, { code, detail }: EdgeCallFailure): ClientFailure => ({
  code,
  boundary: 'host',
  retry: mayWorkLater.includes(code) ? { owner: 'client', command: method } : null,
  ...addedFields[code]?.(detail),
});

/** Other refusals were meant, and would come again. */
const mayWorkLater: readonly string[] = [edgeCodes.transport, edgeCodes.envelope, edgeCodes.handlerFault];

/** What screens need of some refusals beside their name. */
const addedFields: Readonly<Record<string, (detail: string) => Partial<ClientFailure>>> = {
  [failureCodes.mcpAddRefused]: (detail) => ({ display: { title: failureCodes.mcpAddRefused, detail } }),
  [BOT_CONTENT_REFUSALS.plugin]: (detail) => ({ display: { title: BOT_CONTENT_REFUSALS.plugin, detail } }),
  [BOT_CONTENT_REFUSALS.secret]: (detail) => ({ display: { title: BOT_CONTENT_REFUSALS.secret, detail } }),
  [BOT_CONTENT_REFUSALS.skill]: (detail) => ({ display: { title: BOT_CONTENT_REFUSALS.skill, detail } }),
  [ORVO_BOT_VAULT_REFUSED]: (detail) => ({ display: { title: ORVO_BOT_VAULT_REFUSED, detail } }),
  [ONE_PASSWORD_REFUSED]: (detail) => ({ display: { title: ONE_PASSWORD_REFUSED, detail } }),
  [DELEGATED_AUTH_REFUSED]: (detail) => ({ delegatedAuthRefusal: delegatedAuthRefusalOf(detail) }),
  [MACHINE_REMOVAL_REFUSED]: (detail) =>
    isMachineRemovalRefusal(detail) ? { tambMachineRemovalRefusal: detail } : {},
  [failureCodes.teamPickRefused](detail) {
    const refusal = parseTeamPickRefusal(detail);
    return refusal ? { tambTeamPickRefusal: refusal } : {};
  },
};
