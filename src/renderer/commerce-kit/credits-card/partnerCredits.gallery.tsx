import { type ReactNode, useState } from 'react';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { useGalleryTheme } from '../../platform/gallery/useGalleryTheme.ts';
import type { PrepaidEdge, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { moneyFromUnits } from '../money.ts';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import { MivrenCreditsCard } from './MivrenCreditsCard.tsx';

const dollars = (units: number) => moneyFromUnits(units, 'USD');

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Credits',
  Content: () => (
    <Rows>
      <Row label="everyday">
        <Wallet />
      </Row>
      <Row label="at its limit">
        <Wallet
          start={{
            monthlyUsage: dollars(60),
            monthlySpendLimit: dollars(60),
            autoTopUp: { enabled: true, threshold: dollars(5), amount: dollars(25), monthlyCap: null },
            includedUsage: { percentUsed: 42.9, resetsAt: 1_800_000_000_000 },
          }}
        />
      </Row>
      <Row label="bank is slow">
        <Wallet
          answers={{ topUp: async ({ amount }) => ({ kind: 'processing', amount, reference: 'later' }) }}
        />
      </Row>
      <Row label="paid on a page">
        <Wallet
          start={{ availability: { kind: 'available', topUpMethod: 'inline-payment-method' } }}
          answers={{ startInlineTopUp: async () => ({ kind: 'redirect', url: 'https://example.test' }) }}
        />
      </Row>
      <Row label="can’t be read">
        <Wallet
          answers={{
            async getWallet() {
              throw new Error('offline');
            },
          }}
        />
      </Row>
    </Rows>
  ),
};
export default section;

function Wallet({
  start,
  answers,
}: {
  start?: Partial<PrepaidWallet>;
  answers?: Partial<PrepaidEdge>;
}): ReactNode {
  const [client] = useState(() => createPrepaidClient(createMemoryEdge(start, answers)));
  return (
    <CommerceRoot prepaidClient={client} themeType={useGalleryTheme()} onOpenUrl={() => {}}>
      <div style={{ width: 440 }}>
        <MivrenCreditsCard returnUrl="https://example.test" />
      </div>
    </CommerceRoot>
  );
}
