import { useFeedbackDialog } from '../../client/account/useFeedbackDialog.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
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

function KeptFeedback() {
  const { isOpen } = useFeedbackDialog();
  const [message, setMessage] = useTypedForm('feedback', '');
  return isOpen && <LazyFeedbackDialog message={message} onMessageChange={setMessage} />;
}
