import { useState } from 'react';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { useGalleryTheme } from '../../platform/gallery/useGalleryTheme.ts';
import { normalizeBillingAddress, useAddressForm } from '../address/addressForm.ts';
import { AddressFields } from '../address/AddressFields.tsx';
import { Field } from '../address/Field.tsx';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { Button } from '../design/Button.tsx';
import { TextInput } from '../design/controls/TextInput.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Text } from '../design/Text.tsx';
import { GalleryShop } from '../galleryShop.tsx';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import { type BillingInfo, useBillingInfo } from './hooks.ts';
import { StackedPaymentMethodsDialog } from './StackedDialog.tsx';
import type { PaymentMethodsMode } from './state.ts';

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Payment methods',
  Content() {
    const theme = useGalleryTheme();
    return (
      <Rows>
        <Row label="everyday">
          <GalleryShop visitor="methods" theme={theme}>
            <Methods />
          </GalleryShop>
        </Row>
        <Row label="for a renewal that failed">
          <GalleryShop visitor="renewal" theme={theme}>
            <Methods mode="fix" />
          </GalleryShop>
        </Row>
        <Row label="looked after elsewhere">
          <Elsewhere theme={theme} />
        </Row>
        <Row label="what bills say">
          <GalleryShop visitor="billing" theme={theme}>
            <Billing />
          </GalleryShop>
        </Row>
      </Rows>
    );
  },
};
export default section;

function Methods({ mode = 'manage' }: { mode?: PaymentMethodsMode }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>Payment methods</Button>
      <InPlaceModalContainer>
        {(container) => (
          <StackedPaymentMethodsDialog
            {...{ mode, container }}
            open={isOpen}
            onClose={() => setIsOpen(false)}
          />
        )}
      </InPlaceModalContainer>
    </>
  );
}

function Elsewhere({ theme }: { theme: 'dark' | 'light' }) {
  const [wallet] = useState(() => {
    const { paymentMethods: _, ...edge } = createMemoryEdge().edge;
    return createPrepaidClient({ edge });
  });
  return (
    <CommerceRoot prepaidClient={wallet} themeType={theme} onOpenUrl={() => {}}>
      <Methods />
    </CommerceRoot>
  );
}

function Billing() {
  const { status, billingInfo, hasPaymentMethod, save } = useBillingInfo();
  if (status !== 'success' || !billingInfo) return <Text>{status}</Text>;
  return <BillingForm info={billingInfo} disabled={!hasPaymentMethod} save={save} />;
}

function BillingForm(props: {
  info: BillingInfo;
  disabled: boolean;
  save: ReturnType<typeof useBillingInfo>['save'];
}) {
  const { info, disabled, save } = props;
  const [name, setName] = useState(info.name);
  const [said, setSaid] = useState('');
  const form = useAddressForm({ seed: info.address, defaultCountry: 'GB' });
  const send = async () => {
    const address = form.isComplete ? normalizeBillingAddress(form.address) : undefined;
    try {
      await save({ name, ...(address && { address }) });
      setSaid(address ? 'Saved' : 'Saved without the address');
    } catch (error) {
      setSaid(String(error));
    }
  };
  return (
    <div className="zell-checkout">
      <Field label="Name" problem={undefined}>
        {(control) => (
          <TextInput {...control} value={name} onChange={({ target }) => setName(target.value)} />
        )}
      </Field>
      <AddressFields form={form} showsProblems={said !== ''} disabled={disabled} hasFixedCountry={false} />
      <Button disabled={disabled} onClick={() => void send()}>
        Save
      </Button>
      <Text color="secondary">{said}</Text>
    </div>
  );
}
