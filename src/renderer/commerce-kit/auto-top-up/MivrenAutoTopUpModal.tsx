import { useState } from 'react';
import { type CreditsDialogProps, CreditsModal, useDismissal } from '../top-up/CreditsModal.tsx';
import { SettledResult } from '../top-up/settled.tsx';
import type { TopUpSettled } from '../top-up/topUpForm.ts';
import { AutoTopUpForm } from './AutoTopUpForm.tsx';

/** Sets the rule by which credits are bought when few are left. */
export function MivrenAutoTopUpModal({ returnUrl, ...dialog }: CreditsDialogProps & { returnUrl: string }) {
  const { submitting, noteSubmitting, noteDismissed } = useDismissal(dialog.open, 'auto-top-up');
  const changeOpen = (open: boolean) => {
    if (!open) noteDismissed();
    dialog.onOpenChange(open);
  };
  return (
    <CreditsModal {...dialog} onOpenChange={changeOpen} isBusy={submitting}>
      <RuleOrResult
        returnUrl={returnUrl}
        onSubmittingChange={noteSubmitting}
        onClose={() => changeOpen(false)}
      />
    </CreditsModal>
  );
}

function RuleOrResult(props: {
  returnUrl: string;
  onSubmittingChange(isSubmitting: boolean): void;
  onClose(): void;
}) {
  const [settled, setSettled] = useState<TopUpSettled | null>(null);
  if (settled && settled.kind !== 'rule-saved')
    return <SettledResult settled={settled} onDone={props.onClose} />;
  return <AutoTopUpForm {...props} onToppedUp={setSettled} />;
}
