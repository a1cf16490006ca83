import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useShowToast } from './Toasts.tsx';

/**
 * For the failures of changes that outlive their view: whoever has closed it would take them for done. While it is
 * open, it shows them itself, and this does nothing.
 */
export function useToastOnceClosed(): (text: string, subject?: string) => void {
  const isMounted = useIsMounted();
  const showToast = useShowToast();
  return (text, subject) => {
    if (!isMounted())
      showToast({ kind: 'error', text, ...withoutAbsent({ description: subject || undefined }) });
  };
}
