import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useClient } from '../../useClient.tsx';

/** 1Password hands a login to the site itself, and Bots never see it. */
export function useIsOnePasswordBrokered(): boolean {
  const { credentials } = useClient();
  useEffect(() => void credentials.load(), [credentials]);
  return useStoreSelector(
    credentials.snapshots,
    (state) => shownValue(state)?.usesPreviousIntegration !== true,
  );
}
