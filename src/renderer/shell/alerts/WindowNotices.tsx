import type { ReactNode } from 'react';
import { useBotActionToast } from '../../client/act-in-app/botActionToast.ts';
import { useSignInToast } from '../../client/integrations/mcp/signInToast.ts';
import { useUnsavedDocumentToast } from '../../client/library/unsavedDocumentToast.ts';
import { useReactionFailureToast } from '../../client/reactions/reactionFailureToast.ts';
import { useAccessLossToast } from '../../client/notices/accessLossToast.ts';
import { useLateFailureToasts } from '../../client/notices/lateFailureToasts.ts';
import { usePinRefusalToast } from '../../client/notices/pinRefusalToast.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { AlertHost } from './AlertHost.tsx';

/** Lets the screens inside raise toasts and alerts, and shows those that the stores raise. Each window has one. */
export function WindowNotices({ children }: { children: ReactNode }) {
  const { boot, accountScope } = useClient();
  // The boot changes with each account, and so does `accountScope()`.
  useStore(boot);
  const pinned = [
    useAccessLossToast(),
    usePinRefusalToast(),
    useReactionFailureToast(),
    useBotActionToast(),
    useUnsavedDocumentToast(),
    useSignInToast(),
    ...useLateFailureToasts(),
  ].filter((toast) => toast !== null);
  return (
    <ToastProvider account={accountScope()} pinned={pinned}>
      {children}
      <AlertHost />
    </ToastProvider>
  );
}
