import { useMessagesAccessStatus } from '../../client/integrations/useMessagesAccess.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { LoadingControl, MacStatusPill, RetryControl } from './pieces.tsx';

/** Shown until it is known what Messages may be used for. */
export function MessagesWait() {
  const { hasFailed, retry } = useMessagesAccessStatus();
  const { permissions } = useClient().messagesAccess;
  const isUnavailable = useStoreSelector(permissions.snapshots, ({ status }) => status === 'unavailable');
  if (isUnavailable) return <MacStatusPill status="not-available" />;
  return hasFailed ? <RetryControl onRetry={retry} /> : <LoadingControl />;
}
