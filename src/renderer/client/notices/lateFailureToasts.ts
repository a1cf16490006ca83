import { forgetFailure, lateFailures } from '../../platform/app-kit/dialog/ask.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from './Toasts.tsx';

/** Toasts for what failed after the user had left its dialog. */
export const useLateFailureToasts = (): ToastEntry[] =>
  useStore(lateFailures).map(({ id, title, failure }) => ({
    key: `late-failure-${id}`,
    notice: { kind: 'error', text: failure, description: title },
    onDismiss: () => forgetFailure(id),
  }));
