import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { NATIVE_PLUGIN_IDS } from '../../../foundation/model/connectors/nativePlugins.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useClient } from '../../client/useClient.tsx';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { catalogRowInstallState, serversByName } from '../../connectors/catalog/installState.ts';
import { nativeConnectorDescriptor } from '../../connectors/catalog/nativeConnectors.ts';
import { catalogIn } from '../../connectors/catalog/useCatalog.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { PaletteItem } from './paletteItem.ts';

/** What can be installed, read when the first letter is typed, and what comes with the app. */
export function usePluginItems(isWanted: boolean): PaletteItem[] {
  const say = useTranslate();
  const { mcp, emailInboxes } = useClient();
  const { catalogSnapshots } = mcp;
  const subscribe = useCallback(
    // Subscribing to the catalogue also reads it.
    (notify: () => void) => (isWanted ? catalogSnapshots.subscribe(notify) : () => {}),
    [catalogSnapshots, isWanted],
  );
  const state = useSyncExternalStore(subscribe, catalogSnapshots.get);
  const hasInbox = useStoreSelector(emailInboxes.snapshots, ({ status }) => status !== 'unavailable');
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  const listing = useStoreSelector(mcp.knownServers, shownValue);
  useEffect(() => {
    if (isWanted && isLimited) void mcp.loadServers();
  }, [isWanted, isLimited, mcp]);
  return useMemo(() => {
    if (!isWanted) return [];
    const servers = [...(listing?.servers ?? []), ...(listing?.catalogOnlyServers ?? [])];
    const byName = serversByName(servers);
    /** Served by the product, or connected already. */
    const hasServer = (plugin: CatalogEntry) =>
      catalogRowInstallState(plugin, servers, byName, new Map()).server !== undefined;
    const natives = NATIVE_PLUGIN_IDS.filter((native) => hasInbox || native !== 'email');
    return [
      ...natives.map((native) => nativeConnectorDescriptor(say, native)),
      ...(catalogIn(state)?.plugins ?? []),
    ].flatMap((plugin) => (isLimited && !hasServer(plugin) ? [] : { kind: 'plugin', plugin }));
  }, [isWanted, state, hasInbox, say, isLimited, listing]);
}
