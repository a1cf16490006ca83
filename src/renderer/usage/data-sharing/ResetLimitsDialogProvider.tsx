import { type ReactNode, useEffect } from 'react';
import type { DataSharingPrompt } from '../../client/offers/dataSharing.ts';
import { useResetLimitsOffer } from '../../client/offers/useDataSharing.ts';
import { ResetLimitsOpenerContext } from '../../client/usage/openers.ts';
import { useClient } from '../../client/useClient.tsx';
import { hasBegunTyping } from '../../platform/input/textFields.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const ConsentDialog = lazyModule(() => import('./ConsentDialog.tsx')).component(
  (module) => module.ConsentDialog,
);

export interface ResetLimitsDialogProviderProps {
  /** Nothing may open by itself now. */
  isDeferred: boolean;
  children: ReactNode;
}

/** Lets whatever it holds open the offer of a reset, as long as the service makes one. */
export function ResetLimitsDialogProvider({ isDeferred, children }: ResetLimitsDialogProviderProps) {
  const { openResetLimitsDialog } = useResetLimitsOffer();
  const isOffered = useStoreSelector(
    useClient().dataSharing.snapshots,
    ({ offer }) => offer !== null && offer !== 'unavailable',
  );
  return (
    <ResetLimitsOpenerContext value={isOffered ? openResetLimitsDialog : null}>
      {children}
      <ResetLimitsPrompt isDeferred={isDeferred} isOffered={isOffered} />
    </ResetLimitsOpenerContext>
  );
}

function ResetLimitsPrompt({ isDeferred, isOffered }: { isDeferred: boolean; isOffered: boolean }) {
  const { load } = useResetLimitsOffer();
  const { allowed, isDialogRequested, isBelowLimitPromptDue } = useStore(useClient().dataSharing.snapshots);
  useEffect(() => load(hasBegunTyping), [load]);

  const due: DataSharingPrompt | null = isBelowLimitPromptDue && !isDeferred ? 'below-limit' : null;
  const prompt = allowed?.prompt ?? (isDialogRequested ? 'usage-limit' : due);
  const isShown = prompt !== null && (isOffered || isDialogRequested || allowed !== null);
  return isShown && <ConsentDialog prompt={prompt} allowed={allowed} />;
}
