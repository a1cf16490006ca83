import type { ReactNode } from 'react';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { LinkWordmark } from './marks.tsx';
import { PaymentMethodItem } from './PaymentMethodItem.tsx';

const card = { method: 'vault_card', brand: 'visa', last4: '4242' } as const;
const walletCards = [{ wallet: 'stripe_link', brand: 'mastercard', last4: '1881' } as const];

const Choices = ({ label, children }: { label: string; children: ReactNode }) => (
  <Row label={label}>
    <div className="tamb-checkout__choices" style={{ width: 420 }}>
      {children}
    </div>
  </Row>
);

const section: GallerySection = {
  group: 'App kit',
  title: 'Means of payment',
  Content: () => (
    <Rows>
      <Choices label="card">
        <PaymentMethodItem payment={card} />
      </Choices>
      <Choices label="named card">
        <PaymentMethodItem payment={card} cardName="Groceries" menu=" " />
      </Choices>
      <Choices label="another brand">
        <PaymentMethodItem payment={{ ...card, brand: 'UnionPay' }} cardName="Travel" isPaid />
      </Choices>
      <Choices label="through Link">
        <PaymentMethodItem payment={{ ...card, method: 'link' }} />
      </Choices>
      <Choices label="wallets">
        <PaymentMethodItem payment={{ method: 'stripe_link' }} />
        <PaymentMethodItem payment={{ method: 'zell_money' }} />
        <PaymentMethodItem payment={{ method: 'shop_pay' }} />
      </Choices>
      <Choices label="wallet with its card">
        <PaymentMethodItem payment={{ method: 'stripe_link' }} walletCards={walletCards} isPaid />
      </Choices>
      <Row label="on a dark surface">
        <span style={{ padding: 8, background: '#17181c' }}>
          <LinkWordmark heightPx={14} surface="dark" />
        </span>
      </Row>
    </Rows>
  ),
};

export default section;
