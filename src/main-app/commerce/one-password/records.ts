import type {
  CredentialLifecycle,
  CredentialsState,
  CredentialTargetRule,
} from '../../../contracts/host/onePassword.ts';
import {
  CredentialLifecycleState as Lifecycle,
  type CredentialTargetRule as WireTargetRule,
  CredentialTargetRuleKind as RuleKind,
  OnePasswordBrokerConnectionState as BrokerState,
  OnePasswordConnectionKind as ConnectionKind,
  type OnePasswordState,
} from '../../../proto/duzaziru/v1/one_password_pb.js';

const lifecycles = new Map<Lifecycle, CredentialLifecycle>([
  [Lifecycle.ACTIVE, 'active'],
  [Lifecycle.EXPIRING, 'expiring'],
  [Lifecycle.GRACE, 'grace'],
  [Lifecycle.EXPIRED, 'expired'],
]);

const credentialLifecycleOf = (state: Lifecycle): CredentialLifecycle =>
  lifecycles.get(state) ?? 'provider-rejected';

/** Undefined for a rule that this app doesn't know, or that lacks something: it must not match anything. */
export function credentialTargetMatches({
  kind,
  scheme,
  host,
  port,
  registrableDomain,
}: Omit<WireTargetRule, '$typeName'>): CredentialTargetRule | undefined {
  if (kind === RuleKind.REGISTRABLE_DOMAIN)
    return registrableDomain ? { kind: 'registrable-domain', registrableDomain } : undefined;
  if (kind !== RuleKind.EXACT_HOST_PORT || (scheme !== 'http' && scheme !== 'https')) return undefined;
  return host && port >= 1 && port <= 65_535 ? { kind: 'exact-host-port', scheme, host, port } : undefined;
}

/** A login for which 1Password names no address still has the sites at which it may be filled in. */
const siteOf = (rule: CredentialTargetRule): string =>
  rule.kind === 'registrable-domain'
    ? `https://${rule.registrableDomain}`
    : new URL(`${rule.scheme}://${rule.host}:${rule.port}`).origin;

/** An authorization is good as long as nothing is said against it: it may have no lifetime at all. */
const isRefused = ({ brokerState, lifecycleState }: OnePasswordState['connections'][number]): boolean =>
  brokerState !== BrokerState.CONNECTED ||
  lifecycleState === Lifecycle.EXPIRED ||
  lifecycleState === Lifecycle.PROVIDER_REJECTED;

export function credentialsStateOf(state: OnePasswordState): CredentialsState {
  const { usesPreviousIntegration } = state;
  const kindInUse = usesPreviousIntegration ? ConnectionKind.SERVICE_ACCOUNT : ConnectionKind.OAUTH_BROKER;
  const connections = state.connections
    // A connection that is still being authorized doesn't count yet.
    .filter(
      ({ connectionKind, brokerState }) =>
        connectionKind === kindInUse && brokerState !== BrokerState.PAIRING,
    )
    .map((wire) => ({
      connectionId: wire.connectionId,
      accountUuid: wire.accountUuid,
      accountEmail: wire.accountEmail,
      accountUrl: wire.accountUrl,
      vaultId: wire.vaultId,
      vaultName: wire.vaultName,
      itemCount: wire.itemCount,
      lastSyncedAtMs: Number(wire.lastSuccessfulSyncAtMs),
      syncError: wire.lastSyncErrorCode,
      lifecycle: credentialLifecycleOf(wire.lifecycleState),
      kind: usesPreviousIntegration ? ('service-account' as const) : ('official' as const),
      needsReconnect: !usesPreviousIntegration && isRefused(wire),
    }));
  const items = state.items.map((wire) => {
    const { credentialId, title, category, vaultName, connectionId, catalogRevision } = wire;
    const targetRules = wire.targetRules.flatMap((rule) => credentialTargetMatches(rule) ?? []);
    const sites = wire.sites.length > 0 ? wire.sites : targetRules.map(siteOf);
    return { credentialId, title, category, vaultName, connectionId, catalogRevision, sites, targetRules };
  });
  const previousVaults = state.previousVaults.map(
    ({ connectionId, accountUuid, vaultId, vaultName, itemCount }) => ({
      connectionId,
      accountUuid,
      vaultId,
      vaultName,
      itemCount,
    }),
  );
  return { connections, items, previousVaults, usesPreviousIntegration };
}
