import { shownValue } from '../../../foundation/resources/readState.ts';
import {
  createBrandIconResolver,
  type IconReference,
  type NamedIconSource,
} from '../../platform/brand-icons/resolver.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export interface NamedConnector {
  name: string;
  icon?: IconReference | undefined;
}

interface ListedConnector extends NamedIconSource {
  builtinServerIdentifier?: string;
}

export type ConnectorLookup = (service: string) => NamedConnector;

const folded = (name: string) => name.toLowerCase().replaceAll(/[^a-z0-9]/g, '');

/** The identifier as people would write it. */
const serviceNameOf = (service: string): string =>
  service
    .replaceAll(/[_-]+/g, ' ')
    .trim()
    .replace(/^./u, (first) => first.toUpperCase());

/** Finds the connector that a service's identifier names. Of two with one name, the first counts. */
export function createConnectorLookup(connectors: readonly ListedConnector[]): ConnectorLookup {
  const resolveIcon = createBrandIconResolver(connectors);
  const byName = new Map<string, ListedConnector>();
  for (const connector of connectors) {
    if (connector.builtinServerIdentifier !== undefined) continue;
    for (const name of [connector.name, connector.displayName ?? ''].map(folded))
      if (name !== '' && !byName.has(name)) byName.set(name, connector);
  }
  return (service) => {
    const name = serviceNameOf(service);
    const found = byName.get(folded(name));
    if (!found) return { name, icon: resolveIcon(name) };
    const { iconId, iconUrl } = found;
    return { name: found.displayName ?? found.name, icon: { iconId, iconUrl } };
  };
}

const lookups = new WeakMap<readonly ListedConnector[], ConnectorLookup>();
const NONE: readonly ListedConnector[] = [];

/** Uses the catalogue as far as it is known, and reads nothing. */
export function useConnectorLookup(): ConnectorLookup {
  const connectors = useStoreSelector(
    useClient().mcp.knownCatalog,
    (state) => shownValue(state)?.plugins ?? NONE,
  );
  const known = lookups.get(connectors) ?? createConnectorLookup(connectors);
  lookups.set(connectors, known);
  return known;
}
