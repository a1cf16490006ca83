import { type ReactNode, useState } from 'react';
import { useCommerce, useCommerceLanguage } from '../CommerceProvider.tsx';
import { classNames } from '../design/classNames.ts';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { useOpenCount } from '../design/useOpenCount.ts';

export interface CreditsDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** The dialog has left the screen. */
  onClosed?(): void;
}

export interface CreditsModalProps extends CreditsDialogProps {
  /** Nothing closes the dialog while money moves. */
  isBusy: boolean;
  className?: string | undefined;
  children: ReactNode;
}

/** The frame of every dialog over the credits. Each opening starts afresh. */
export function CreditsModal(props: CreditsModalProps) {
  const { open, onOpenChange, onClosed, isBusy, className, children } = props;
  const language = useCommerceLanguage();
  const openings = useOpenCount(open);
  return (
    <InPlaceModalContainer>
      {(container) => (
        <Modal
          open={open}
          onOpenChange={(next) => (next || !isBusy) && onOpenChange(next)}
          onOpenChangeComplete={(isOpen) => !isOpen && onClosed?.()}
          disablePointerDismissal={isBusy}
          container={container}
          size="md"
          mobileSize="md"
        >
          <Modal.Content
            key={openings}
            {...language}
            className={classNames('zell-commerce', className)}
            backdropClassName="zell-commerce"
            // Enter that is still held down was meant for what opened the dialog, or the question over it.
            onKeyDownCapture={(event) => event.key === 'Enter' && event.repeat && event.preventDefault()}
          >
            {children}
          </Modal.Content>
        </Modal>
      )}
    </InPlaceModalContainer>
  );
}

/** Remembers what a dialog of the form has shown since it was opened, for the report when it is dismissed. */
export function useDismissal<View extends string>(open: boolean, firstView: View) {
  const { tracker } = useCommerce();
  const fresh = { open, view: firstView, submitting: false, submitted: false };
  const [seen, setSeen] = useState(fresh);
  if (seen.open !== open) setSeen(open ? fresh : { ...seen, open });
  return {
    submitting: seen.submitting,
    noteView: (view: View) => setSeen((before) => ({ ...before, view })),
    noteSubmitting: (submitting: boolean) =>
      setSeen((before) => ({ ...before, submitting, submitted: before.submitted || submitting })),
    noteDismissed: () =>
      tracker.track({ name: 'top_up_dismissed', view: seen.view, submitted: seen.submitted }),
  };
}
