import { useState } from 'react';
import type { BillingAddress } from '../../client/credits/prepaid.ts';
import { useCommerceLanguage } from '../CommerceProvider.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { PaymentMethodsManageView } from './ManageView.tsx';
import type { PaymentMethodsProviderProps } from './PaymentMethodsProvider.tsx';

export interface StackedPaymentMethodsDialogProps
  extends Pick<PaymentMethodsProviderProps, 'mode' | 'onRosterChange'> {
  open: boolean;
  /** The container of the dialog below. */
  container: HTMLElement | null;
  onClose(): void;
}

/** Payment methods over another dialog. A new card's typed address stays until that dialog closes, too. */
export function StackedPaymentMethodsDialog(props: StackedPaymentMethodsDialogProps) {
  const { open, container, onClose, ...view } = props;
  const language = useCommerceLanguage();
  const [isPending, setIsPending] = useState(false);
  const [typedAddress, setTypedAddress] = useState<BillingAddress>();
  if (!container) return null;
  return (
    <Modal
      size="md"
      open={open}
      onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}
      disablePointerDismissal={isPending}
      container={container}
    >
      <Modal.Content
        {...language}
        className="zell-methods-dialog"
        backdropClassName="zell-commerce zell-commerce-stacked-scrim"
      >
        <PaymentMethodsManageView
          {...view}
          onPendingChange={setIsPending}
          typedAddress={typedAddress}
          onAddressTyped={setTypedAddress}
        />
      </Modal.Content>
    </Modal>
  );
}
