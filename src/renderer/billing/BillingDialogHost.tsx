import { lazyModule } from '../platform/lazyModule.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import type { BillingDialogStack } from './dialogStack.ts';

const TopUpModalHost = lazyModule(() => import('./TopUpModalHost.tsx')).component(
  (module) => module.TopUpModalHost,
);

/** One in each window. The partner's kit loads with the first dialog. */
export function BillingDialogHost({ dialogs }: { dialogs: BillingDialogStack }) {
  const { request } = useStore(dialogs.state);
  return (
    request?.isMounted && (
      <TopUpModalHost view={request.view} onCover={dialogs.cover} onDismiss={dialogs.dismiss} />
    )
  );
}
