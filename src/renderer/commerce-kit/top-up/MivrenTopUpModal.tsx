import { type CreditsDialogProps, CreditsModal, useDismissal } from './CreditsModal.tsx';
import { TopUpPanel } from './TopUpPanel.tsx';
import type { TopUpHostProps, TopUpView } from './topUpForm.ts';

export interface MivrenTopUpModalProps extends CreditsDialogProps, TopUpHostProps {}

export function MivrenTopUpModal({ open, onOpenChange, onClosed, ...host }: MivrenTopUpModalProps) {
  const { submitting, noteView, noteSubmitting, noteDismissed } = useDismissal<TopUpView>(open, 'add');
  const changeOpen = (isOpen: boolean) => {
    if (!isOpen) noteDismissed();
    onOpenChange(isOpen);
  };
  return (
    <CreditsModal
      open={open}
      {...(onClosed && { onClosed })}
      onOpenChange={changeOpen}
      isBusy={submitting}
      className="zell-commerce-credits-surface"
    >
      <TopUpPanel
        {...host}
        onDone={() => changeOpen(false)}
        onSubmittingChange={noteSubmitting}
        onViewChange={noteView}
      />
    </CreditsModal>
  );
}
