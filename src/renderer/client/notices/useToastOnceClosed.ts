import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useShowToast } from './Toasts.tsx';

/**
 * Tells of changes that fail after their view was closed, since the user would take them for done. While the view is
 * open, it shows failures itself, and this does nothing.
 */
export function useToastOnceClosed(): (text: string, subject?: string) => void {
  const isMounted = useIsMounted();
  const showToast = useShowToast();
  return (text, subject) => {
    if (!isMounted())
      showToast({ kind: 'error', text, ...withoutAbsent({ description: subject || undefined }) });
  };
}
