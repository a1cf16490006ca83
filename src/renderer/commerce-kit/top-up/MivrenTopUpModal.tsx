import { type CreditsDialogProps, CreditsModal, useDismissal } from './CreditsModal.tsx';
import { TopUpPanel } from './TopUpPanel.tsx';
import type { TopUpView } from './topUpForm.ts';

export interface MivrenTopUpModalProps extends CreditsDialogProps {
  /** Where the checkout page leads back to. */
  returnUrl: string;
}

/** Buys credits. */
export function MivrenTopUpModal({ returnUrl, ...dialog }: MivrenTopUpModalProps) {
  const { submitting, noteView, noteSubmitting, noteDismissed } = useDismissal<TopUpView>(dialog.open, 'add');
  const changeOpen = (open: boolean) => {
    if (!open) noteDismissed();
    dialog.onOpenChange(open);
  };
  return (
    <CreditsModal
      {...dialog}
      onOpenChange={changeOpen}
      isBusy={submitting}
      className="zell-commerce-credits-surface"
    >
      <TopUpPanel
        returnUrl={returnUrl}
        onDone={() => changeOpen(false)}
        onSubmittingChange={noteSubmitting}
        onViewChange={noteView}
      />
    </CreditsModal>
  );
}
