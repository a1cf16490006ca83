import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { connectionStatusOf } from '../../client/integrations/credentials/credentialsStore.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { useEmailInbox } from './useEmailInbox.ts';

type NativeEntry = Pick<CatalogEntry, 'native'>;

/** Whether a catalogue entry that is a feature of the app is connected; undefined for any other entry. */
export function useNativePluginConnected(): (entry: NativeEntry) => boolean | undefined {
  const { credentials } = useClient();
  useEffect(() => void credentials.load(), [credentials]);
  const onepassword = useStoreSelector(credentials.snapshots, (state) => {
    const known = shownValue(state);
    return known !== undefined && connectionStatusOf(known) === 'connected';
  });
  const email = useEmailInbox().current !== undefined;
  return ({ native }) => native && { onepassword, email }[native];
}

/** Some accounts can't have an inbox. */
export function useNativePluginEnablement(): (entry: NativeEntry) => 'enabled' | 'unavailable' {
  const { status } = useEmailInbox();
  return ({ native }) => (native === 'email' && status === 'unavailable' ? 'unavailable' : 'enabled');
}
