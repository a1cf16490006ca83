import { usePrepaidClient } from '../CommerceRoot.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { StackedPaymentMethodsDialog } from '../payment-methods/StackedDialog.tsx';
import { useTopUpForm } from './topUpForm.ts';

/** Over a form that pays. A card that is added there pays next. */
export function PaymentMethodsDialog({ open, onClose }: { open: boolean; onClose(): void }) {
  const { client } = usePrepaidClient();
  const { actions } = useTopUpForm();
  return (
    <InPlaceModalContainer>
      {(container) => (
        <StackedPaymentMethodsDialog
          {...{ open, container, onClose }}
          onRosterChange={async ({ addedId }) => {
            await client.invalidateWallet();
            if (addedId) actions.setPaymentMethod(addedId);
            else actions.followDefaultMethod();
          }}
        />
      )}
    </InPlaceModalContainer>
  );
}
