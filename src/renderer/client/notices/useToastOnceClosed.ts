import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useClient } from '../useClient.tsx';
import { useShowToast } from './Toasts.tsx';

/**
 * For the failures of changes that outlive their view: whoever has closed it would take them for done. While it is
 * open, and for the next account, this does nothing.
 */
export function useToastOnceClosed(): (text: string, subject?: string) => void {
  const account = useClient().accountScope();
  const isMounted = useIsMounted();
  const showToast = useShowToast();
  return (text, subject) => {
    if (!isMounted() && !account.aborted)
      showToast({ kind: 'error', text, ...withoutAbsent({ description: subject || undefined }) });
  };
}
