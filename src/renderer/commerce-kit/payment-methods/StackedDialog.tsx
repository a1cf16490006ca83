import { useState } from 'react';
import { useCommerceLanguage } from '../CommerceProvider.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { PaymentMethodsManageView } from './ManageView.tsx';
import type { PaymentMethodsProviderProps } from './PaymentMethodsProvider.tsx';

export interface StackedPaymentMethodsDialogProps
  extends Pick<PaymentMethodsProviderProps, 'mode' | 'onRosterChange'> {
  open: boolean;
  onClose(): void;
}

/** Payment methods over another dialog. What is typed here goes with it. */
export function StackedPaymentMethodsDialog({ open, onClose, ...view }: StackedPaymentMethodsDialogProps) {
  const language = useCommerceLanguage();
  const [isPending, setIsPending] = useState(false);
  return (
    <InPlaceModalContainer>
      {(container) => (
        <Modal
          open={open}
          onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}
          disablePointerDismissal={isPending}
          container={container}
        >
          <Modal.Content {...language} backdropClassName="zell-commerce">
            <PaymentMethodsManageView {...view} onPendingChange={setIsPending} />
          </Modal.Content>
        </Modal>
      )}
    </InPlaceModalContainer>
  );
}
