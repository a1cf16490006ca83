import { useState } from 'react';
import { useFeedbackDialog } from '../../client/account/useFeedbackDialog.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const LazyFeedbackDialog = lazyModule(() => import('./FeedbackDialog.tsx')).component(
  (module) => module.FeedbackDialog,
);

export function FeedbackOutlet() {
  const accountSlot = useStore(useClient().accountSlot);
  return <KeptFeedback key={accountSlot} />;
}

/** Keeps what has been written, so that a slip of the hand costs nothing. */
function KeptFeedback() {
  const { isOpen } = useFeedbackDialog();
  const [message, setMessage] = useState('');
  return isOpen && <LazyFeedbackDialog message={message} onMessageChange={setMessage} />;
}
