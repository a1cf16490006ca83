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
import { connectionInUse, OFFICIAL, onePasswordOf, SERVICE_ACCOUNT } from './account.ts';
import type { CredentialCards } from './credentialCards.ts';
import type { LoginPages } from './loginPages.ts';

const LIFE_MS = 90 * 86_400_000;
const VAULT = { vaultId: 'vault-shared', vaultName: 'Orvo Bot' };
const FORMER_VAULT = { vaultId: 'vault-former', vaultName: 'Bots (before)' };

function stateOf(account: CloudAccount) {
  const { usesPrevious, official, serviceAccount, logins } = onePasswordOf(account);
  const common = {
    accountUuid: 'ACCOUNT1',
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
      ...(serviceAccount
        ? [
            {
              ...common,
              ...FORMER_VAULT,
              connectionId: SERVICE_ACCOUNT,
              connectionKind: Kind.SERVICE_ACCOUNT,
              lastSuccessfulSyncAtMs: BigInt(serviceAccount.syncedAtMs),
              credentialGeneration: serviceAccount.generation,
              issuedAtMs: BigInt(serviceAccount.connectedAtMs),
              expiresAtMs: BigInt(serviceAccount.connectedAtMs + LIFE_MS),
            },
          ]
        : []),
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
      official && serviceAccount && !usesPrevious
        ? [{ ...FORMER_VAULT, connectionId: SERVICE_ACCOUNT, accountUuid: 'ACCOUNT1', itemCount: 3 }]
        : [],
  };
}

export function onePasswordMethods({ clock }: CloudParts, pages: LoginPages, cards: CredentialCards) {
  const tickets = new Map<string, CloudAccount>();
  return backendMethods('OrvoBotService', OnePasswordMethods, {
    getOnePasswordState: (_, context) => stateOf(callerOf(context)),
    syncOnePasswordConnections(_, context) {
      const { official, serviceAccount } = onePasswordOf(callerOf(context));
      for (const connection of [official, serviceAccount])
        if (connection) connection.syncedAtMs = clock.now();
      return stateOf(callerOf(context));
    },
    deleteOnePasswordConnection({ connectionId }, context) {
      const record = onePasswordOf(callerOf(context));
      if (connectionId === OFFICIAL) record.official = null;
      else if (connectionId === SERVICE_ACCOUNT) record.serviceAccount = null;
      else throw new Refused('not-found', 'That connection is no longer there.');
      return stateOf(callerOf(context));
    },
    setOnePasswordPreviousIntegration({ usePreviousIntegration }, context) {
      onePasswordOf(callerOf(context)).usesPrevious = usePreviousIntegration;
      return stateOf(callerOf(context));
    },

    startOnePasswordOAuth: (_, context) => pages.start(callerOf(context)),
    storeOnePasswordIntegrationKey(key, context) {
      pages.takeKey(callerOf(context), key);
      return { connectionId: OFFICIAL };
    },
    completeOnePasswordOAuth(answer, context) {
      pages.complete(callerOf(context), answer);
      return stateOf(callerOf(context));
    },

    beginOnePasswordConnection({ serviceAccountToken, vaultId }, context) {
      if (vaultId === '' && !serviceAccountToken.startsWith('ops_'))
        throw new Refused('invalid', '1Password doesn’t know this token.');
      const mintTicket = `ticket-${tickets.size + 1}`;
      tickets.set(mintTicket, callerOf(context));
      return {
        mintTicket,
        connectionId: SERVICE_ACCOUNT,
        ...FORMER_VAULT,
        providerExpiresInSeconds: 7_776_000n,
      };
    },
    completeOnePasswordConnection({ mintTicket }, context) {
      const account = callerOf(context);
      if (tickets.get(mintTicket) !== account) throw new Refused('invalid', 'Begin again.');
      tickets.delete(mintTicket);
      const record = onePasswordOf(account);
      const generation = (record.serviceAccount?.generation ?? 0) + 1;
      record.serviceAccount = { connectedAtMs: clock.now(), syncedAtMs: clock.now(), generation };
      return stateOf(account);
    },

    approveOnePasswordCredentialRequest: (card, context) => cards.decide(callerOf(context), card, 'approved'),
    denyOnePasswordCredentialRequest: (card, context) => cards.decide(callerOf(context), card, 'denied'),
    nudgeOnePasswordAccessRequest(card, context) {
      cards.lookAgain(callerOf(context), card);
      return { nudged: true };
    },
  });
}
