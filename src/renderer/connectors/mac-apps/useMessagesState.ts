import { useEffect } from 'react';
import {
  useMessagesAccessBootstrap,
  useMessagesAccessSnapshot,
} from '../../client/integrations/useMessagesAccess.ts';

/** What Bots may do with Messages, and what macOS allows. Undefined until all of it is known. */
export function useMessagesState({ isNeeded = true } = {}) {
  const { loadEnablement, loadCapabilities, loadPermissions } = useMessagesAccessBootstrap();
  useEffect(() => {
    if (!isNeeded) return;
    for (const load of [loadEnablement, loadCapabilities, loadPermissions]) void load();
  }, [isNeeded, loadEnablement, loadCapabilities, loadPermissions]);
  return useMessagesAccessSnapshot();
}
