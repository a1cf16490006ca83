import { createContextValues } from '@connectrpc/connect';
import { type RebuildAnswer, RECREATE_REFUSALS } from '../../../contracts/host/boxState.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { BoxMethods, type RecreateTambBoxResponse } from '../../../proto/duzaziru/v1/box_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import {
  failureHintOf,
  getConnectRetryAfterMs,
  isRateLimitConnectError,
} from '../../accounts/backend/connectErrors.ts';
import { routeAccountScopeKey } from '../../accounts/backend/headerInterceptor.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { isBackendUnreachable } from '../../../foundation/errors/backendUnreachable.ts';
import type { BackendObservation } from '../presence/backendReturn.ts';
import { refusalOfBackend } from './backendRefusal.ts';
import type { BoxConnector, EnsureBoxRequest } from './connector.ts';
import type { DaemonCredentials } from './daemonCredentials.ts';
import { descriptorOfBox, type EnsuredBox } from './descriptorOfBox.ts';

export interface BackendConnectorDeps {
  /** For the account that is signed in now, and for no other. */
  access(): BackendAccess;
  accountGeneration(): number;
  /** What the user's presence asks of the box. */
  parkMode(): string;
  credentials: DaemonCredentials;
  noteBackendUpdateRequirement(isRequired: boolean): void;
  noteBackendObservation(observation: BackendObservation): void;
  onEnsured(ensured: EnsuredBox): void;
  clock: Clock;
}

export interface BackendConnector extends BoxConnector {
  ensureBox(request?: EnsureBoxRequest): Promise<EnsuredBox>;
}

/** A refusal that stands until the given time. Until then the backend isn't asked again. */
interface Hold {
  untilMs: number;
  refusal: unknown;
  isBlock: boolean;
  /** A refusal of one account doesn't hold for the next. */
  generation: number;
}

const BLOCK_HOLDS_MS = 60_000;
const LONGEST_RATE_LIMIT_MS = 5 * 60_000;

const OrvoBotService = serviceOf('duzaziru.v1.OrvoBotService', BoxMethods);

export const boxClient = (access: BackendAccess) => createTambMivrenBackendClient(OrvoBotService, access);
export type BoxClient = ReturnType<typeof boxClient>;

/** Asks the backend for the signed-in user's box. */
export function createBackendConnector(deps: BackendConnectorDeps): BackendConnector {
  const { clock, credentials, accountGeneration } = deps;
  let hold: Hold | null = null;
  const client = () => boxClient(deps.access());

  const noteFailure = (error: unknown, refusal: unknown, generation: number) => {
    const hint = failureHintOf(error);
    const retryAfterMs = getConnectRetryAfterMs(error, clock.now()) ?? 0;
    const isBlock = hint === 'TAMB_BOX_BLOCKED';
    const holdFor = (durationMs: number) => {
      hold = { untilMs: clock.now() + durationMs, refusal, isBlock, generation };
    };
    if (isBlock) holdFor(retryAfterMs || BLOCK_HOLDS_MS);
    else if (isRateLimitConnectError(error) && retryAfterMs > 0)
      holdFor(Math.min(retryAfterMs, LONGEST_RATE_LIMIT_MS));
    if (hint === 'TAMB_CLIENT_UPDATE_REQUIRED') deps.noteBackendUpdateRequirement(true);
    if (isBackendUnreachable(error)) deps.noteBackendObservation('down');
  };

  const ensureBox = async (request: EnsureBoxRequest = {}): Promise<EnsuredBox> => {
    const generation = accountGeneration();
    if (hold && hold.generation === generation && clock.now() < hold.untilMs) throw hold.refusal;
    const parkMode = deps.parkMode();
    let routeAccountScope: AccountScope | undefined;
    try {
      const box = await client().ensureTambBox(request, {
        headers: parkMode === 'off' ? {} : { [backendHeaders.parkMode]: parkMode },
        contextValues: createContextValues().set(routeAccountScopeKey, (scope) => {
          routeAccountScope = scope;
        }),
      });
      hold = null;
      deps.noteBackendUpdateRequirement(false);
      deps.noteBackendObservation('back');
      const ensured = { box, ...(routeAccountScope && { routeAccountScope }) };
      if (accountGeneration() === generation) deps.onEnsured(ensured);
      return ensured;
    } catch (error) {
      const refusal = refusalOfBackend(error);
      noteFailure(error, refusal, generation);
      throw refusal;
    }
  };

  return {
    ensureBox,
    connect: async (request) => descriptorOfBox(await ensureBox(request)),
    recreate: async ({ preserveData, acknowledgeTerminalUpgradeSchedule = false }) =>
      outcomeOf(
        await client().recreateTambBox({
          preserveData,
          force: false,
          ...(acknowledgeTerminalUpgradeSchedule && { acknowledgeTerminalUpgradeSchedule }),
        }),
      ),
    forceRecreate: async () => outcomeOf(await client().forceRecreateTambBox({})),
    issueLocalExecDaemonCredential: credentials.issue,
    forgetLocalExecBoxCredential: credentials.forgetBoxCredential,
    forgetBlock() {
      if (hold?.isBlock) hold = null;
    },
  };
}

/** The migration events carry the id, so it must be one that can be found again. */
const isUsableOperationId = (id: string) => /^[\w.:-]{1,128}$/.test(id);

function outcomeOf({ started, reason, operationId }: RecreateTambBoxResponse): RebuildAnswer {
  if (!started)
    return { status: 'rejected', reason: isOneOf(RECREATE_REFUSALS, reason) ? reason : 'unknown' };
  return isUsableOperationId(operationId)
    ? { status: 'started', operationId }
    : { status: 'started-untrackable' };
}
