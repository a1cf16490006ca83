import { randomUUID } from 'node:crypto';
import {
  CredentialLifecycleState as Lifecycle,
  CredentialTargetRuleKind as RuleKind,
  OnePasswordBrokerConnectionState as BrokerState,
  OnePasswordConnectionKind as Kind,
  OnePasswordMethods,
} from '../../proto/duzaziru/v1/one_password_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { connectionInUse, OFFICIAL, onePasswordOf, type ServiceAccount } from './account.ts';
import type { CredentialCards } from './credentialCards.ts';
import type { LoginPages } from './loginPages.ts';

const LIFE_MS = 90 * 86_400_000;
const RENEWED_BEFORE_MS = 14 * 86_400_000;
const VAULT = { vaultId: 'vault-shared', vaultName: 'Orvo Bot' };
const FORMER_VAULT = { vaultId: 'vault-former', vaultName: 'Bots (before)' };
const ACCOUNT_UUID = 'ACCOUNT1';

const lifecycleOf = (expiresAtMs: number, nowMs: number) => {
  if (nowMs >= expiresAtMs) return Lifecycle.EXPIRED;
  return nowMs >= expiresAtMs - RENEWED_BEFORE_MS ? Lifecycle.EXPIRING : Lifecycle.ACTIVE;
};

const whatIsRead = ({ id, accountUuid, vaultId }: ServiceAccount) => ({
  connectionId: id,
  accountUuid,
  vaultId,
  // The app names the vaults that it makes.
  vaultName: (vaultId === FORMER_VAULT.vaultId ? FORMER_VAULT : VAULT).vaultName,
});

function stateOf(account: CloudAccount, nowMs: number) {
  const { usesPrevious, official, serviceAccounts, logins } = onePasswordOf(account);
  const common = {
    accountUuid: ACCOUNT_UUID,
    accountEmail: account.identity.email,
    accountUrl: 'https://harbour.1password.example',
    itemCount: logins.length,
    catalogRevision: '1',
    lifecycleState: Lifecycle.ACTIVE,
  };
  const inUse = connectionInUse(account);
  return {
    usesPreviousIntegration: usesPrevious,
    connections: [
      ...(official
        ? [
            {
              ...common,
              ...VAULT,
              connectionId: OFFICIAL,
              connectionKind: Kind.OAUTH_BROKER,
              brokerState: BrokerState.CONNECTED,
              lastSuccessfulSyncAtMs: BigInt(official.syncedAtMs),
            },
          ]
        : []),
      ...serviceAccounts.map((one) => ({
        ...common,
        ...whatIsRead(one),
        connectionKind: Kind.SERVICE_ACCOUNT,
        lastSuccessfulSyncAtMs: BigInt(one.syncedAtMs),
        credentialGeneration: one.generation,
        issuedAtMs: BigInt(one.issuedAtMs),
        expiresAtMs: BigInt(one.issuedAtMs + LIFE_MS),
        lifecycleState: lifecycleOf(one.issuedAtMs + LIFE_MS, nowMs),
      })),
    ],
    items: inUse
      ? logins.map(({ credentialId, title, site, revision }) => ({
          credentialId,
          title,
          category: 'Login',
          sites: [site],
          targetRules: [{ kind: RuleKind.REGISTRABLE_DOMAIN, registrableDomain: new URL(site).hostname }],
          vaultName: usesPrevious ? FORMER_VAULT.vaultName : VAULT.vaultName,
          connectionId: inUse,
          catalogRevision: String(revision),
        }))
      : [],
    previousVaults:
      official && !usesPrevious ? serviceAccounts.map((one) => ({ ...whatIsRead(one), itemCount: 3 })) : [],
  };
}

export function onePasswordMethods({ clock }: CloudParts, pages: LoginPages, cards: CredentialCards) {
  /** What is being connected, or renewed. */
  const tickets = new Map<string, { account: CloudAccount; made: ServiceAccount }>();
  const reply = (account: CloudAccount) => stateOf(account, clock.now());
  return backendMethods('OrvoBotService', OnePasswordMethods, {
    getOnePasswordState: (_, context) => reply(callerOf(context)),
    syncOnePasswordConnections(_, context) {
      const { official, serviceAccounts } = onePasswordOf(callerOf(context));
      for (const connection of [official, ...serviceAccounts])
        if (connection) connection.syncedAtMs = clock.now();
      return reply(callerOf(context));
    },
    deleteOnePasswordConnection({ connectionId }, context) {
      const record = onePasswordOf(callerOf(context));
      const left = record.serviceAccounts.filter(({ id }) => id !== connectionId);
      if (connectionId === OFFICIAL) record.official = null;
      else if (left.length < record.serviceAccounts.length) record.serviceAccounts = left;
      else throw new Refused('not-found', 'That connection is no longer there.');
      return reply(callerOf(context));
    },
    setOnePasswordPreviousIntegration({ usePreviousIntegration }, context) {
      onePasswordOf(callerOf(context)).usesPrevious = usePreviousIntegration;
      return reply(callerOf(context));
    },

    startOnePasswordOAuth: (_, context) => pages.start(callerOf(context)),
    storeOnePasswordIntegrationKey(key, context) {
      pages.takeKey(callerOf(context), key);
      return { connectionId: OFFICIAL };
    },
    completeOnePasswordOAuth(answer, context) {
      pages.complete(callerOf(context), answer);
      return reply(callerOf(context));
    },

    beginOnePasswordConnection({ connectionId, serviceAccountToken, vaultId }, context) {
      const account = callerOf(context);
      if (vaultId === '' && !serviceAccountToken.startsWith('ops_'))
        throw new Refused('invalid', '1Password doesn’t know this token.');
      const renewed = onePasswordOf(account).serviceAccounts.find(({ id }) => id === connectionId);
      if (connectionId !== '' && !renewed)
        throw new Refused('not-found', 'That connection is no longer there.');
      if (renewed && vaultId !== '' && vaultId !== renewed.vaultId)
        throw new Refused('invalid', 'This connection reads another vault.');
      const made = renewed ?? {
        id: randomUUID(),
        accountUuid: ACCOUNT_UUID,
        vaultId: vaultId || FORMER_VAULT.vaultId,
        generation: 0,
        issuedAtMs: 0,
        syncedAtMs: 0,
      };
      const mintTicket = randomUUID();
      tickets.set(mintTicket, { account, made });
      return { mintTicket, ...whatIsRead(made), providerExpiresInSeconds: BigInt(LIFE_MS / 1000) };
    },
    completeOnePasswordConnection({ mintTicket, accountUuid }, context) {
      const account = callerOf(context);
      const ticket = tickets.get(mintTicket);
      if (ticket?.account !== account) throw new Refused('invalid', 'Begin again.');
      tickets.delete(mintTicket);
      const { made } = ticket;
      const record = onePasswordOf(account);
      record.serviceAccounts = [
        ...record.serviceAccounts.filter(({ id }) => id !== made.id),
        {
          ...made,
          accountUuid: accountUuid || made.accountUuid,
          generation: made.generation + 1,
          issuedAtMs: clock.now(),
          syncedAtMs: clock.now(),
        },
      ];
      return reply(account);
    },

    approveOnePasswordCredentialRequest: (card, context) => cards.decide(callerOf(context), card, card),
    denyOnePasswordCredentialRequest: (card, context) => cards.decide(callerOf(context), card),
    nudgeOnePasswordAccessRequest(card, context) {
      cards.lookAgain(callerOf(context), card);
      return { nudged: true };
    },
  });
}
