import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  type CredentialDecision,
  type CredentialsState,
  ONE_PASSWORD_REFUSED,
} from '../../../contracts/host/onePassword.ts';
import {
  type OnePasswordCredentialDecisionResponse,
  OnePasswordMethods,
  type OnePasswordState,
  OnePasswordSyncTrigger as Trigger,
  TambCredentialDecisionHarness as Harness,
} from '../../../proto/duzaziru/v1/one_password_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { withRefusalCode } from '../../bot-services/clients/refusals.ts';
import { credentialsStateOf } from './records.ts';

const OnePasswordService = serviceOf('duzaziru.v1.OrvoBotService', OnePasswordMethods);

const guarded = withRefusalCode(ONE_PASSWORD_REFUSED);
const stateIn = async (reply: Promise<OnePasswordState>): Promise<CredentialsState> =>
  credentialsStateOf(await guarded(reply));

const harnessOf = (harness: 'box' | 'temporal' | undefined): Harness =>
  harness ? { box: Harness.BOX, temporal: Harness.TEMPORAL }[harness] : Harness.UNSPECIFIED;

async function decisionIn(
  reply: Promise<OnePasswordCredentialDecisionResponse>,
): Promise<CredentialDecision> {
  const { ok, detail } = await guarded(reply);
  return { ok, ...(detail && { detail }) };
}

/** Tokens, keys and codes pass through, and no reply brings one back. */
export function createOnePasswordBackend(deps: BotClientDeps) {
  const { service, callOptions } = botClient(OnePasswordService, deps);
  return {
    getState: () => stateIn(service().getOnePasswordState({}, callOptions)),
    sync: (cause: 'user' | 'focus') =>
      stateIn(
        service().syncOnePasswordConnections(
          { trigger: cause === 'user' ? Trigger.MANUAL : Trigger.APP_FOCUS },
          callOptions,
        ),
      ),
    disconnect: (connectionId: string) =>
      stateIn(service().deleteOnePasswordConnection({ connectionId }, callOptions)),
    setPreviousIntegration: (usePreviousIntegration: boolean) =>
      stateIn(service().setOnePasswordPreviousIntegration({ usePreviousIntegration }, callOptions)),

    // Logging in at 1Password
    startOAuth: (request: { connectionId?: string | undefined; locale: string }, signal: AbortSignal) =>
      guarded(service().startOnePasswordOAuth(request, { ...callOptions, signal })),
    storeIntegrationKey: async (key: { state: string; integrationKey: string }) => {
      await guarded(service().storeOnePasswordIntegrationKey(key, callOptions));
    },
    completeOAuth: (answer: { state: string; code?: string; error?: string; errorDescription?: string }) =>
      stateIn(service().completeOnePasswordOAuth(answer, callOptions)),

    // A service account
    beginConnection: (wish: { connectionId?: string; vaultId?: string; serviceAccountToken?: string }) =>
      guarded(service().beginOnePasswordConnection(wish, callOptions)),
    completeConnection: (access: {
      mintTicket: string;
      serviceAccountToken: string;
      accountUuid?: string;
      accountEmail?: string;
      accountUrl?: string;
    }) => stateIn(service().completeOnePasswordConnection(access, callOptions)),

    // A Bot asks for a login
    approve: ({ harness, ...request }: ArgsOf<'approveCredentialRequest'>) =>
      decisionIn(
        service().approveOnePasswordCredentialRequest(
          { ...request, harness: harnessOf(harness) },
          callOptions,
        ),
      ),
    deny: ({ harness, ...request }: ArgsOf<'denyCredentialRequest'>) =>
      decisionIn(
        service().denyOnePasswordCredentialRequest({ ...request, harness: harnessOf(harness) }, callOptions),
      ),
    nudge: async (request: ArgsOf<'nudgeOnePasswordAccessRequest'>) => {
      await guarded(service().nudgeOnePasswordAccessRequest(request, callOptions));
    },
  };
}

export type OnePasswordBackend = ReturnType<typeof createOnePasswordBackend>;
